import { Deed, isFresh, type Asked } from './deed'

type Ids = readonly string[]

/** What a form adds to a list: it has been done when something new stands there. What that says proves nothing, as the back end may keep words otherwise. */
export class Addition<About> extends Deed<About, Ids> {
  /** Stands in the form's way, until it is certain here what has become of it. */
  private inTheWay?: Asked<About, Ids>

  constructor(name: string, doubt: (about: About) => string, read: () => Promise<Ids>) {
    super(name, { read, wasDone: (before, now) => now.some(id => !before.includes(id)), doubt, lenient: true, risk: '继续可能会重复提交' })
  }

  /** Tells also of one that has ended on another page: the form may hold the same. */
  override async settle(read = this.rules.read) {
    const earlier = await super.settle(read)
    if (earlier || !this.inTheWay) return earlier
    const { about, time, before } = this.inTheWay
    const isDone = before !== null && await this.rules.wasDone(before, await read(about), about)
    this.inTheWay = undefined
    return { about, isDone, isFresh: isFresh(time) }
  }

  protected override async lookFor(asked: Asked<About, Ids>, read = this.rules.read) {
    const before = asked.isClaim ? await read(asked.about).catch(() => null) : asked.before          // of a claim, what stands there so far
    this.inTheWay = asked.givenUpAt ? undefined : { ...asked, before }
    const end = await super.lookFor(asked, read)
    this.inTheWay = undefined
    return end
  }
}
