import { locator } from '@/core/locator'
import { ApiException } from '@/core/net/api-exception'
import { HttpError, NoAnswerError } from '@/core/net/http'
import { Stopped } from '@/core/stopped'
import { log } from '@/core/utils/log'
import { AuthService } from '../account/auth-service'
import { kept, type Kept } from './kept'

/** So long the back end may still be at work on a request: twice as long as the app waits for its answer. */
const AT_WORK = 30_000

/** What was asked for, and when. Without a reading it is only claimed: the request has not gone out yet. */
export interface Asked<About, Reading> {
  id: string
  time: number
  about: About
  before?: Reading
}

export interface DeedRules<About, Reading> {
  /** Reads, as plain JSON, what tells whether it was done. */
  read: (about: About) => Promise<Reading>
  /** Compares what was read right before the request with what is read now, and can look further. Nothing when all that proves nothing. */
  wasDone: (before: Reading, now: Reading, about: About) => boolean | undefined | Promise<boolean | undefined>
  /** Outlives a sign-out, as money does. */
  lasting?: boolean
}

/** Nobody can tell yet whether something was done. */
export class Unsettled extends Stopped {
  override readonly name = 'Unsettled'

  constructor(text = '上一次的结果还不确定，请稍后再试') {
    super(text)
  }
}

/** The back end was too busy to look at the request: nothing was done, and it can be sent again at once. */
export class Postponed extends NoAnswerError {}

/** When this run of the app has asked, on a clock that nobody can set. */
const askedAt = new Map<string, number>()

/** Whether the back end has ended its work on it, or whoever has claimed it has given up. */
export const isOver = ({ id, time }: { id: string, time: number }) =>
  (askedAt.has(id) ? performance.now() - askedAt.get(id)! : Math.abs(Date.now() - time)) > AT_WORK

/** Anything else leaves open whether the request was followed. */
const isRefusal = (error: unknown) => error instanceof ApiException || error instanceof HttpError || error instanceof Stopped

/** For a request that can simply be repeated: without an answer it ends as `Unsettled`, too. */
export const answered = <Reply>(request: Promise<Reply>) => request.catch((error: unknown) => {
  throw isRefusal(error) ? error : new Unsettled('没有收到答复，可能已经生效')
})

/**
 * Something that a second request would do twice, such as a payout, or a card that is spent. One of its kind is under way at a time, in all windows.
 * A lost answer leaves it in doubt. Then only reading tells what has become of it, and until that does, nothing more is sent.
 */
export class Deed<About, Reading> {
  private readonly auth = locator.get(AuthService)

  constructor(private readonly name: string, private readonly rules: DeedRules<About, Reading>) {}

  private kept() {
    return kept<Asked<About, Reading>>(this.name, this.rules)
  }

  /** The one that is under way or in doubt. */
  async asked(from?: Kept<Asked<About, Reading>>) {
    const asked = await (from ?? await this.kept()).read()
    return asked && (asked.before !== undefined || !isOver(asked)) ? asked : undefined
  }

  /** What has become of an earlier one, if there is one. Throws `Unsettled` while nobody can tell. */
  async settle(read = this.rules.read, from?: Kept<Asked<About, Reading>>) {
    const asked = await this.asked(from)
    return asked && this.lookFor(asked, read, from)
  }

  protected async lookFor(asked: Asked<About, Reading>, read = this.rules.read, from?: Kept<Asked<About, Reading>>) {
    const { about, before } = asked
    const { login } = this.auth
    const isDone = before === undefined ? undefined : await read(about).then(now => this.rules.wasDone(before, now, about)).catch((error: unknown) => {
      log(`[Deed] ${this.name} can't be read:`, error)
    })
    if (this.auth.login !== login) throw new Stopped()
    if (isDone === undefined || !isDone && !isOver(asked)) throw new Unsettled()
    await this.forget(asked, from)
    return { about, isDone }
  }

  /** Ends the doubt; also by the person's word. */
  async forget({ id }: { id: string }, from?: Kept<Asked<About, Reading>>) {
    await (from ?? await this.kept()).change(now => now?.id === id ? undefined : now)
  }

  /**
   * Does it, and answers the reply; nothing when the reply is lost, or was lost the last time, and reading tells that all is done.
   * Was it something else that was done then, the person reads so, and decides whether they want this as well.
   * `send` gets what was read right before, for a last look. `known` is that reading, where an earlier one will do.
   */
  async do<Reply>(about: About, send: (before: Reading) => Promise<Reply>, known?: Reading): Promise<Reply | undefined> {
    const { login } = this.auth
    const kept = await this.kept()
    const earlier = await this.settle(undefined, kept)
    if (earlier?.isDone) {
      if (JSON.stringify(earlier.about) === JSON.stringify(about)) return undefined
      throw new Stopped('上一次提交的已经成功，如果还要提交这一份，请再点一次')
    }

    const mine = { id: crypto.randomUUID(), time: Date.now(), about }
    const write = async (before?: Reading) => {
      const asked = await kept.change(now => !now || now.id === mine.id || now.before === undefined && isOver(now) ? { ...mine, time: Date.now(), before } : now)
      if (asked?.id !== mine.id) throw new Unsettled()
      askedAt.set(mine.id, performance.now())
    }
    let sent: Asked<About, Reading> | undefined
    try {
      await write(known)
      const before = known ?? await this.rules.read(about)
      if (this.auth.login !== login) throw new Stopped()
      if (isOver(mine)) throw new Error('the claim has run out')
      await write(before)
      sent = { ...mine, before }
      const reply = await send(before)
      await this.forget(mine, kept)
      if (this.auth.login !== login) throw new Stopped()
      return reply
    } catch (error) {
      const isSomebodyElse = this.auth.login !== login && this.auth.isLoggedIn
      if (!sent || isRefusal(error)) await this.forget(mine, kept)
      else if (error instanceof Postponed) askedAt.set(mine.id, -Infinity)
      else if (!isSomebodyElse && (await this.lookFor(sent, undefined, kept)).isDone) return undefined          // another page may have found out first
      throw isSomebodyElse ? new Stopped() : error
    }
  }
}
