import { locks } from '../files/disk'
import type { ImMessage } from '../sdks/im'

let last = Promise.resolve()

/** Shows and removes notifications one after the other, in all windows, so that each finds what the last one has left. Does nothing in a browser without notifications. */
function inTurn(act: () => Promise<void>) {
  last = last.then(() => locks ? locks.request('notifications', act) : act()).catch(() => {})
}

/** Ends when this window can no longer be seen and its lock has gone. */
let inView: Promise<unknown> | undefined

/** Holds a lock while this window can be seen, which tells the account's other windows that somebody is looking. */
export function holdInView(account: string) {
  const untilHidden = () => document.hidden || new Promise(resolve => {
    document.addEventListener('visibilitychange', resolve, { once: true })
  })
  inView = locks?.request(account, { mode: 'shared' }, untilHidden)
}

async function isInView(account: string) {
  await inView
  return (await locks?.query())?.held?.some(({ name }) => name === account)
}

/** Tells of a message while nobody sees the account, once for all its windows. A conversation has one notification, with its newest message. */
export const notify = (account: string, { timestamp, seq, userID, push }: Pick<ImMessage, 'timestamp' | 'seq' | 'userID' | 'push'>) => inTurn(async () => {
  if (!push || !document.hidden || Notification.permission !== 'granted' || await isInView(account)) return
  await navigator.serviceWorker.register('/sw.js')
  const registration = await navigator.serviceWorker.ready
  const tag = `c2c_${userID}`
  const isTold = ({ data }: Notification) => data.timestamp > timestamp || data.timestamp === timestamp && data.seq >= seq
  if ((await registration.getNotifications({ tag })).some(isTold)) return
  const options = {
    tag,
    renotify: true,
    body: push.desc,
    icon: '/icon-192.png',
    data: { timestamp, seq, ext: push.ext, window: performance.getEntriesByType('navigation')[0]!.name },      // by this address the worker finds the window again
  }
  await registration.showNotification(push.title, options)
})

/** Removes the notifications of these conversations, or all. */
export const takeBack = (conversationIDs?: string[]) => inTurn(async () => {
  const registration = await navigator.serviceWorker.getRegistration()
  for (const notification of await registration?.getNotifications() ?? []) {
    if (conversationIDs?.includes(notification.tag) ?? true) notification.close()
  }
})
