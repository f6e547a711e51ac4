import { Inbox } from '../inbox'
import type { Stop } from '../stop'

const PATIENCE = 10_000
/** The sandbox answers at once. A line that keeps silent for so long is dead, whatever it says of itself. */
const SILENCE = 4000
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
  private wire?: Wire
  private gap = FIRST_GAP
  private waiting?: ReturnType<typeof setTimeout>
  private silence?: ReturnType<typeof setTimeout>
  /** Doubled for the line that follows a silent one: perhaps the network is only slow. */
  private longestSilence = SILENCE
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
      const timer = setTimeout(() => settle({ error: 'no answer' }), PATIENCE)
      this.questions.set(id, { text, settle })
      if (this.state === 'connected') this.say(text)
      else this.connect()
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
    this.expectNews(PATIENCE)
    const isCurrent = () => this.wire === wire
    const wire: Wire = this.wire = this.dial({
      opened: () => {
        if (!isCurrent()) return
        this.gap = FIRST_GAP
        this.endSilence()
        const unanswered = [...this.questions.values()]
        this.become('connected')
        for (const { text } of unanswered) this.say(text)
      },
      heard: text => {
        if (isCurrent()) this.hear(text)
      },
      closed: () => {
        if (isCurrent()) this.breakOff()
      },
    })
  }

  /** For when the network has changed or the app comes to the front: a line may have died meanwhile, and an attempt may lead nowhere. */
  readonly check = () => {
    this.longestSilence = SILENCE
    if (this.state === 'connected') return void this.ask('hello').catch(() => {})
    if (this.state === 'connecting') this.breakOff()
    this.connect()
  }

  private say(text: string) {
    this.wire!.send(text)
    this.expectNews(this.longestSilence)
  }

  private expectNews(within: number) {
    this.silence ??= setTimeout(() => {
      this.longestSilence = Math.min(this.longestSilence * 2, PATIENCE)
      this.breakOff()
      this.connect()
    }, within)
  }

  private endSilence() {
    clearTimeout(this.silence)
    this.silence = undefined
  }

  private hear(text: string) {
    this.endSilence()
    const { id, name, ...message } = JSON.parse(text)
    if (id) this.questions.get(id)?.settle(message)
    else this.told(name).put(message.data)
  }

  /** Without waiting for the wire's own end: a dead one takes a minute to notice. */
  private breakOff() {
    const { wire } = this
    this.wire = undefined
    this.endSilence()
    wire?.close()
    this.waiting = setTimeout(this.connect, this.gap)
    this.gap = Math.min(this.gap * 2, LONGEST_GAP)
    this.become('broken')
  }

  private become(state: LineState) {
    this.state = state
    for (const follower of this.followers) follower(state)
  }
}
