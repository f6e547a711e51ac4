/*
 * Serves the notices to users and merchants over the same four routes, and lets the sandbox's
 * control publish new ones. Each request asks `world.notices.of` for the person's own view, so
 * lists, totals and unread counts leave out what is addressed to somebody else. Marking as read
 * changes the notices themselves, and later requests see it.
 */
import type { Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { Refusal } from '../refusal'
import { timeText } from '../time-text'
import { DAY, type Notice } from './notices'

export function notices({ user, merchant, control, world }: Servers) {
  // No person is passed on, so such a notice reaches everybody on its side.
  control('notice', 'object', ({ side, ...text }) => world.notices.publish(side, text))      // { side, title, content }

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
    api('GET', `${path}/list`, { as: side, query: { current: 'text', size: 20 } }, ({ world, me, query, origin }) => {
      const [current, size] = [wholeNumber(query, 'current'), wholeNumber(query, 'size')]
      const { all, unread } = world.notices.of(side, me)
      // `includes` compares objects, which works because `unread` is filtered from the very
      // notices in `all`.
      const items = pageOf(all, current, size).map(notice => shown(notice, unread.includes(notice), origin))
      return {
        page: { items, total: all.length, page: current, size, hasMore: current * size < all.length },
        unreadCount: unread.length,
        timestamp: Date.now(),
      }
    })
    api('GET', `${path}/unread-count`, { as: side }, ({ world, me }) => ({ unreadCount: world.notices.of(side, me).unread.length }))
    api('POST', `${path}/read`, { as: side, body: { ids: 'list', readAll: 'bool' } }, ({ world, me, body: { ids, readAll } }) => {
      // Checked before the loop, so one bad id refuses the whole request and nothing is marked.
      if (!ids.every(Number.isInteger)) throw new Refusal(400, 'body.ids must be a list of int')
      for (const { id, readers } of world.notices.of(side, me).unread) if (readAll || ids.includes(id)) readers.add(me)
    })
  }
}

/**
 * Refuses "0", "-1", "1.5" and "01" with 400, so that the page arithmetic only gets whole numbers
 * from 1.
 */
function wholeNumber(query: Record<string, string>, key: string) {
  if (!/^[1-9]\d*$/.test(query[key]!)) throw new Refusal(400, `query.${key} must be int from 1`)
  return Number(query[key])
}
