/*
 * Keeps the announcements to users and to merchants, and serves them over matching routes for each
 * side. `Notices` fills both lists at the start and puts later ones in front; who has read what is
 * kept on each notice. The routes ask `of` for one person's view, and marking as read adds that
 * person to the readers, which changes the next answer.
 */
import type { Api } from './endpoint'
import { monthly, occasional, type NoticeText } from './notice-texts'
import { Refusal } from './refusal'
import type { Identity, Person } from './world'

interface Notice extends NoticeText {
  id: number
  time: Date
  /** Has been read by everybody long ago. */
  isOld?: boolean
  /** Has come while the sandbox runs, and deserves a banner. */
  isNews?: boolean
  /**
   * Compared by object, so the same `Person` must be passed each time. For old notices it isn't
   * consulted.
   */
  readers: Set<Person>
}

/**
 * Of these, 16 take an occasional text, the first two in each five. Each side must have at least
 * that many, or the rest would come out without a title.
 */
const SEEDED = 40
const STILL_UNREAD = 3
const DAY = 86_400_000

/** The service's announcements to its users and to its merchants, the newest first. */
export class Notices {
  /**
   * Must stand before `lists`, whose initialiser reads it. Seeded ids run from 1000 down to 961 on
   * both sides; published ones go on from 1001, counted across the two.
   */
  private lastId = 1000
  private readonly lists = { user: this.seeded('user'), merchant: this.seeded('merchant') }

  /** One every six days, at ten: in each month two of their own, and the three that always come. */
  private seeded(side: Identity): Notice[] {
    const others = occasional[side].values()
    return Array.from({ length: SEEDED }, (_, index) => {
      // Index 0 is yesterday at ten local time, index 1 seven days ago.
      const time = new Date(new Date(Date.now() - (index * 6 + 1) * DAY).setHours(10, 0, 0, 0))
      const text = index % 5 < 2 ? others.next().value! : monthly[side][index % 5 - 2]!(time)
      return { ...text, id: this.lastId - index, time, isOld: index >= STILL_UNREAD, readers: new Set() }
    })
  }

  publish(side: Identity, text: NoticeText) {
    this.lists[side].unshift({ ...text, id: ++this.lastId, time: new Date(), isNews: true, readers: new Set() })
  }

  /** As one person sees them. */
  of(side: Identity, person: Person) {
    // The list is newest first, so `find` gives the newest unread one that was published while
    // running; seeded ones never qualify.
    const all = this.lists[side]
    const unread = all.filter(({ isOld, readers }) => !isOld && !readers.has(person))
    return { all, unread, latestNews: unread.find(({ isNews }) => isNews) }
  }
}

export function notices(user: Api, merchant: Api) {
  for (const [side, api, path] of [['user', user, '/app/notice'], ['merchant', merchant, '/merchant/notice']] as const) {
    const shown = ({ id, title, content, article, time }: Notice, isUnread: boolean, origin: string) => ({
      id, title, content,
      noticeType: article ? 2 : 1,
      articleUrl: article ? origin + article : '',
      startTime: timeText(time),
      endTime: timeText(new Date(time.getTime() + 365 * DAY)),
      createTime: timeText(time),
      targetType: side === 'user' ? 1 : 2,
      status: isUnread ? 1 : 2,
    })

    api('GET', `${path}/push`, { as: side }, ({ world, me, origin }) => {
      const { latestNews } = world.notices.of(side, me)
      return latestNews && shown(latestNews, true, origin)
    })
    api('GET', `${path}/list`, { as: side, query: { current: 'text', size: 'text' } }, ({ world, me, query, origin }) => {
      const [current, size] = [wholeNumber(query, 'current'), wholeNumber(query, 'size')]
      const { all, unread } = world.notices.of(side, me)
      const items = all.slice((current - 1) * size, current * size).map(notice => shown(notice, unread.includes(notice), origin))
      return {
        page: { items, total: all.length, page: current, size, hasMore: current * size < all.length },
        unreadCount: unread.length,
        timestamp: Date.now(),
      }
    })
    api('GET', `${path}/unread-count`, { as: side }, ({ world, me }) => ({ unreadCount: world.notices.of(side, me).unread.length }))
    api('POST', `${path}/read`, { as: side, body: { ids: 'list', readAll: 'bool' } }, ({ world, me, body: { ids, readAll } }) => {
      if (!ids.every(Number.isInteger)) throw new Refusal(400, 'body.ids must be a list of int')
      // `unread` is a list of its own, so adding readers doesn't disturb the loop. Ids that are
      // unknown or already read are passed over.
      for (const { id, readers } of world.notices.of(side, me).unread) if (readAll || ids.includes(id)) readers.add(me)
    })
  }
}

const timeText = (time: Date) => time.toLocaleString('sv')                // the Swedish way: 2026-01-31 08:05:09

/**
 * A missing value is refused too, since the pattern then sees the text "undefined". Zero must not
 * pass, because pages count from 1.
 */
function wholeNumber(query: Record<string, string>, key: string) {
  if (!/^[1-9]\d*$/.test(query[key]!)) throw new Refusal(400, `query.${key} must be int from 1`)
  return Number(query[key])
}
