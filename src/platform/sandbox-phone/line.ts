import { Inbox } from '../inbox'
import type { Stop } from '../stop'

const PATIENCE = 10_000
const FIRST_GAP = 1000
const LONGEST_GAP = 30_000

/** One connection, a WebSocket or the like of it. */
export interface Wire {
  send(text: string): void
  close(): void
}

export interface WireEvents {
  opened(): void
  heard(text: string): void
  closed(): void
}

export type LineState = 'connecting' | 'connected' | 'broken'

interface Question {
  text: string
  settle(reply: { data?: unknown, error?: string }): void
}

/** Questions to the sandbox and what it says by itself. It connects again when it broke, and then repeats what has no answer yet. */
export class Line {
  state: LineState = 'broken'
  private wire!: Wire
  private gap = FIRST_GAP
  private waiting?: ReturnType<typeof setTimeout>
  private lastId = 0
  private readonly questions = new Map<number, Question>()
  private readonly inboxes = new Map<string, Inbox<any>>()
  private readonly followers = new Set<(state: LineState) => void>()

  constructor(private readonly dial: (events: WireEvents) => Wire) {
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
      const timer = setTimeout(() => {
        settle({ error: 'no answer' })
        if (this.state === 'connected') this.wire.close()     // it is dead, whatever it says of itself
      }, PATIENCE)
      this.questions.set(id, { text, settle })
      if (this.state === 'connected') this.wire.send(text)
    })
  }

  /** What the sandbox says of its own accord. */
  told<T>(name: string): Inbox<T> {
    const inbox = this.inboxes.get(name) ?? new Inbox<T>()
    this.inboxes.set(name, inbox)
    return inbox
  }

  /** What a follower asks when it hears "connected" goes ahead of the questions that are repeated. */
  follow(follower: (state: LineState) => void): Stop {
    this.followers.add(follower)
    return () => void this.followers.delete(follower)
  }

  /** At once, instead of after the pause that follows a break. */
  readonly connect = () => {
    if (this.state !== 'broken') return
    clearTimeout(this.waiting)
    this.become('connecting')
    this.wire = this.dial({
      opened: () => {
        this.gap = FIRST_GAP
        const unanswered = [...this.questions.values()]
        this.become('connected')
        for (const { text } of unanswered) this.wire.send(text)
      },
      heard: text => {
        const { id, name, ...message } = JSON.parse(text)
        if (id) this.questions.get(id)?.settle(message)
        else this.told(name).put(message.data)
      },
      closed: () => {
        this.waiting = setTimeout(this.connect, this.gap)
        this.gap = Math.min(this.gap * 2, LONGEST_GAP)
        this.become('broken')
      },
    })
  }

  private become(state: LineState) {
    this.state = state
    for (const follower of this.followers) follower(state)
  }
}
