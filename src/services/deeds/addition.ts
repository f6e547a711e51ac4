import { Deed, isFresh, type Asked } from './deed'
import type { Kept } from './kept'

/** What a form adds to a list: it has been done when more of the same content stands there than before, or whatever else `wasDone` compares. */
export class Addition<About, Reading = number> extends Deed<About, Reading> {
  /** Stands in the form's way, until it is certain here what has become of it. */
  private inTheWay?: Asked<About, Reading>

  constructor(
    name: string, doubt: (about: About) => string, private readonly read: (about: About) => Promise<Reading>,
    private readonly wasDone: (before: Reading, now: Reading) => boolean = (before, now) => now > before,
  ) {
    super(name, { read, wasDone, doubt, lenient: true, risk: '继续可能会重复提交' })
  }

  /** Tells also of one that has ended on another page: the form may hold the same. */
  override async settle(read = this.read, from?: Kept<Asked<About, Reading>>) {
    const earlier = await super.settle(read, from)
    if (earlier || !this.inTheWay) return earlier
    const { about, time, before } = this.inTheWay
    const isDone = before !== undefined && before !== null && this.wasDone(before, await read(about))
    this.inTheWay = undefined
    return { about, isDone, isFresh: isFresh(time) }
  }

  protected override async lookFor(asked: Asked<About, Reading>, read = this.read, from?: Kept<Asked<About, Reading>>) {
    const { before = await read(asked.about).catch(() => undefined) } = asked          // of one that hasn't gone out yet, what stands there so far
    if (!asked.isGivenUp) this.inTheWay = { ...asked, before }
    const end = await super.lookFor(asked, read, from)
    this.inTheWay = undefined
    return end
  }
}
