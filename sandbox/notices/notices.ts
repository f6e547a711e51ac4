import type { Identity, Person } from '../people/people'
import { monthly, occasional, type NoticeText } from './notice-texts'

export interface Notice extends NoticeText {
  id: number
  time: Date
  /** Has been read by everybody long ago. */
  isOld?: boolean
  /** Has come while the sandbox runs, and deserves a banner. */
  isNews?: boolean
  readers: Set<Person>
  /** Concerns nobody else. */
  to?: Person
}

const SEEDED = 40
const STILL_UNREAD = 3
export const DAY = 86_400_000

/** The service's announcements to its users and to its merchants, the newest first. */
export class Notices {
  private lastId = 1000
  private readonly lists = { user: this.seeded('user'), merchant: this.seeded('merchant') }

  /** One every six days, at ten: in each month two of their own, and the three that always come. */
  private seeded(side: Identity): Notice[] {
    const others = occasional[side].values()
    return Array.from({ length: SEEDED }, (_, index) => {
      const time = new Date(new Date(Date.now() - (index * 6 + 1) * DAY).setHours(10, 0, 0, 0))
      const text = index % 5 < 2 ? others.next().value! : monthly[side][index % 5 - 2]!(time)
      return { ...text, id: this.lastId - index, time, isOld: index >= STILL_UNREAD, readers: new Set() }
    })
  }

  publish(side: Identity, text: NoticeText, to?: Person) {
    this.lists[side].unshift({ ...text, to, id: ++this.lastId, time: new Date(), isNews: true, readers: new Set() })
  }

  /** As one person sees them. */
  of(side: Identity, person: Person) {
    const all = this.lists[side].filter(({ to = person }) => to === person)
    const unread = all.filter(({ isOld, readers }) => !isOld && !readers.has(person))
    return { all, unread, latestNews: unread.find(({ isNews }) => isNews) }
  }
}
