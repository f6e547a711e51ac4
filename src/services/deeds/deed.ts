import { isFault } from '@/core/net/api-exception'
import { NoAnswerError } from '@/core/net/http'
import { Stopped } from '@/core/stopped'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { log } from '@/core/utils/log'
import { markPerson, markPlace, stopUnless, type whileHere } from '../account/presence'
import { isRefusal, Unsettled } from './answered'
import { kept, type Kept, type KeptRules } from './kept'

/** So long the back end may still be at work on a request: twice as long as the app waits for its answer. */
const AT_WORK = 30_000
/** So long a deed stands for another one that is just the same. Later, people mean what they ask for. */
const SAME = 3_600_000
export const isFresh = (time: number) => Math.abs(Date.now() - time) < SAME
const FOUND = '上一次提交的已经成功，如果还要提交这一份，请再点一次'

/** What was asked for, and when. */
export interface Asked<About, Reading> {
  id: string
  time: number
  about: About
  /** Nothing has gone out yet. */
  isClaim?: boolean
  /** What was read right before it went out; null where that couldn't be read. */
  before: Reading | null
  /** When the person has gone on, although nobody could tell. */
  givenUpAt?: number
}

/** What has become of it. */
interface End<About> {
  about: About
  /** Nothing when nobody could tell, and the person goes on all the same. */
  isDone?: boolean
  /** Whoever asks for the same now means that one, or has just gone on without knowing of it. */
  isFresh: boolean
}

export interface DeedRules<About, Reading> extends KeptRules {
  /** Reads, as plain JSON, what tells whether it was done. */
  read: (about: About) => Promise<Reading>
  /** Compares what was read right before the request with what is read now, and can look further. Nothing when all that proves nothing. */
  wasDone: (before: Reading, now: Reading, about: About) => boolean | undefined | Promise<boolean | undefined>
  /** What is in doubt, as people say it after 还不确定. */
  doubt: (about: About) => string
  /** It is too long ago to matter. */
  isPast?: (about: About) => boolean
  /** What they should think of before they go on in spite of it. Without it, nobody can. */
  risk?: string
}

/** The back end was too busy to look at the request: nothing was done, and it can be sent again at once. */
export class Postponed extends NoAnswerError {}

/** When this run of the app has asked, on a clock that nobody can set. */
const askedAt = new Map<string, number>()

/** Whether the back end has ended its work on it, or whoever has claimed it has given up. */
export const isOver = ({ id, time }: { id: string, time: number }) =>
  (askedAt.has(id) ? performance.now() - askedAt.get(id)! : Math.abs(Date.now() - time)) > AT_WORK

/** Ends that one, or puts another in its place, if it is still there. */
const replace = <T extends { id: string }>(kept: Kept<T>, { id }: { id: string }, instead?: T) => kept.change(now => now?.id === id ? instead : now)

/**
 * Something that a second request would do twice, such as a payout, or a card that is spent. One of its kind is under way at a time, in all windows.
 * A lost answer leaves it in doubt. Then reading tells what has become of it, or in the end the person; until then, nothing more is sent.
 */
export class Deed<About, Reading> {
  constructor(private readonly name: string, protected readonly rules: DeedRules<About, Reading>) {}

  private kept() {
    return kept<Asked<About, Reading>>(this.name, this.rules)
  }

  /** The one that is under way or in doubt. */
  async asked() {
    const asked = await (await this.kept()).read()
    return asked && this.counts(asked) ? asked : undefined
  }

  private counts(asked: Asked<About, Reading>) {
    return !this.rules.isPast?.(asked.about) && (!asked.isClaim || !isOver(asked))
  }

  private unsettled(asked: Asked<About, Reading>) {
    return new Unsettled(`还不确定${this.rules.doubt(asked.about)}，请稍后再试`, asked)
  }

  /** What has become of an earlier one, if there is one. Throws `Unsettled` while nobody can tell. */
  async settle(read?: DeedRules<About, Reading>['read']): Promise<End<About> | undefined> {
    const asked = await this.asked()
    return asked && this.lookFor(asked, read)
  }

  /**
   * The same before a tap goes on. Once all requests must have ended, a doubt that reading can't end is up to the person.
   * `wait` shows that it is looked for; whoever gives that up is asked nothing.
   */
  async clearUp(wait: typeof whileHere = work => work, read?: DeedRules<About, Reading>['read']): Promise<End<About> | undefined> {
    const isStillHere = markPlace()
    try {
      return await wait(this.settle(read))
    } catch (error) {
      const asked = error instanceof Unsettled && error.asked as Asked<About, Reading>
      if (!asked) throw error
      const { about, givenUpAt } = asked
      if (givenUpAt) return { about, isFresh: false }
      const { doubt, risk } = this.rules
      if (!risk || !isOver(asked) || !isStillHere()) throw error
      if (!await showConfirmDialog('提示', `还不确定${doubt(about)}，${risk}`, '继续', { cancelText: '稍后再试' })) throw new Stopped()
      const now = await replace(await this.kept(), asked, { ...asked, givenUpAt: Date.now() })
      return now?.id === asked.id ? this.clearUp(wait, read) : wait(this.lookFor(asked, read))            // it may be found by now, here or on another page
    }
  }

  /** Whether it was done, as far as reading tells. Throws `Unsettled` while nothing can be read. */
  private async look(asked: Asked<About, Reading>, read = this.rules.read) {
    const { about, before } = asked
    try {
      if (before !== null) return await this.rules.wasDone(before, await read(about), about)
    } catch (error) {
      log(`[Deed] ${this.name} can't be read:`, error)
    }
    throw this.unsettled(asked)
  }

  protected async lookFor(asked: Asked<About, Reading>, read?: DeedRules<About, Reading>['read']): Promise<End<About>> {
    const { about, time, givenUpAt = time } = asked
    const isDone = await stopUnless(markPerson(), this.look(asked, read))
    if (isDone === undefined || !isDone && !isOver(asked)) throw this.unsettled(asked)
    await replace(await this.kept(), asked)
    return { about, isDone, isFresh: isFresh(givenUpAt) }
  }

  /**
   * Does it, and answers the reply; nothing when the reply is lost, or was lost the last time, and reading tells that all is done.
   * Was it something else that was done then, the person reads so, and decides whether they want this as well.
   * `send` gets what was read right before, for a last look. `known` is that reading, where an earlier one will do.
   */
  async do<Reply>(about: About, send: (before: Reading) => Promise<Reply>, known?: Reading): Promise<Reply | undefined> {
    const isSamePerson = markPerson()
    const kept = await this.kept()
    const earlier = await this.clearUp()
    if (earlier?.isDone && earlier.isFresh) {
      if (JSON.stringify(earlier.about) === JSON.stringify(about)) return undefined
      throw new Stopped(FOUND)
    }

    const mine = { id: crypto.randomUUID(), time: Date.now(), about }
    let givenUp: Asked<About, Reading> | undefined
    const write = async (state: Pick<Asked<About, Reading>, 'isClaim' | 'before'>) => {
      const asked = await kept.change(now => {
        if (now?.givenUpAt) givenUp = now
        else if (now && now.id !== mine.id && this.counts(now)) return now
        return { ...mine, time: Date.now(), ...state }
      })
      if (asked!.id !== mine.id) throw this.unsettled(asked!)
      askedAt.set(mine.id, performance.now())
    }
    let sent: Asked<About, Reading> | undefined
    try {
      await write({ isClaim: true, before: null })
      const before = known ?? await this.rules.read(about).catch((error: unknown) => {
        if (this.rules.lenient && !(error instanceof NoAnswerError)) return null
        throw error
      })
      if (!isSamePerson()) throw new Stopped()
      if (givenUp && before !== null && await this.look(givenUp, async () => before).catch(() => false)) {
        givenUp = undefined                              // it is found after all
        throw new Stopped(FOUND)
      }
      if (isOver(mine)) throw new Error('the claim has run out')
      await write({ before })
      if (!isSamePerson()) throw new Stopped()
      sent = { ...mine, before }
      const reply = await send(before as Reading)
      await replace(kept, mine)
      if (!isSamePerson()) throw new Stopped()
      return reply
    } catch (error) {
      if (!sent || isRefusal(error) && !isFault(error)) await replace(kept, mine, givenUp)
      else if (error instanceof Postponed) askedAt.set(mine.id, -Infinity)
      else if (isSamePerson()) {                             // whoever has gone finds it in doubt when they are back
        // A back end that has failed may have done it before, but is no longer at work on it. Without an answer it still can be.
        const isDone = isFault(error) ? await stopUnless(isSamePerson, this.look(sent)) : (await this.lookFor(sent)).isDone
        await replace(kept, mine, isDone ? undefined : givenUp)
        if (isDone) return undefined
      }
      throw isSamePerson() ? error : new Stopped()
    }
  }
}
