import { settings } from '@/settings'
import { Inbox } from '../inbox'

const PATIENCE = 10_000
const FIRST_GAP = 1000
const LONGEST_GAP = 30_000

interface Question {
  text: string
  settle(reply: { data?: unknown, error?: string }): void
}

/** The one connection to the sandbox. Questions wait for it, and are asked again when it broke before the answer. */
class SandboxLine {
  private socket!: WebSocket
  private gap = FIRST_GAP
  private lastId = 0
  private readonly questions = new Map<number, Question>()
  private readonly inboxes = new Map<string, Inbox<any>>()

  constructor() {
    this.connect()
  }

  ask<T>(name: string, data?: unknown): Promise<T> {
    const id = ++this.lastId
    const text = JSON.stringify({ id, name, data })
    return new Promise<T>((resolve, reject) => {
      const settle: Question['settle'] = ({ data, error }) => {
        clearTimeout(timer)
        this.questions.delete(id)
        if (error) reject(new Error(error))
        else resolve(data as T)
      }
      const timer = setTimeout(() => settle({ error: 'no answer' }), PATIENCE)
      this.questions.set(id, { text, settle })
      if (this.socket.readyState === WebSocket.OPEN) this.socket.send(text)
    })
  }

  /** What the sandbox says of its own accord. */
  told<T>(name: string): Inbox<T> {
    const inbox = this.inboxes.get(name) ?? new Inbox<T>()
    this.inboxes.set(name, inbox)
    return inbox
  }

  private connect() {
    const address = new URL(`${settings.sandbox}/phone`, location.href)
    this.socket = new WebSocket(address.href.replace('http', 'ws'))
    this.socket.onopen = () => {
      this.gap = FIRST_GAP
      for (const { text } of this.questions.values()) this.socket.send(text)
    }
    this.socket.onmessage = ({ data: text }) => {
      const { id, name, ...message } = JSON.parse(text)
      if (id) this.questions.get(id)?.settle(message)
      else this.told(name).put(message.data)
    }
    this.socket.onclose = () => {
      setTimeout(() => this.connect(), this.gap)
      this.gap = Math.min(this.gap * 2, LONGEST_GAP)
    }
  }
}

export const sandbox = new SandboxLine()
