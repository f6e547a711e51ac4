import { Deed, type Asked } from './deed'
import type { Kept } from './kept'

/** What a form adds to a list: it has been done when more of the same content stands there than before. */
export class Addition<About> extends Deed<About, number> {
  /** Stands in the form's way, until it is certain here what has become of it. */
  private inTheWay?: Asked<About, number>

  constructor(name: string, private readonly countAlike: (about: About) => Promise<number>) {
    super(name, { read: countAlike, wasDone: (before, now) => now > before })
  }

  /** Tells also of one that has ended on another page: the form may hold the same. */
  override async settle(read = this.countAlike, from?: Kept<Asked<About, number>>) {
    const earlier = await super.settle(read, from)
    if (earlier || !this.inTheWay) return earlier
    const { about, before = Infinity } = this.inTheWay
    const isDone = await read(about) > before
    this.inTheWay = undefined
    return { about, isDone }
  }

  protected override async lookFor(asked: Asked<About, number>, read = this.countAlike, from?: Kept<Asked<About, number>>) {
    const { about, before = await read(about).catch(() => undefined) } = asked          // of one that hasn't gone out yet, what stands there so far
    this.inTheWay = { ...asked, before }
    const end = await super.lookFor(asked, read, from)
    this.inTheWay = undefined
    return end
  }
}
