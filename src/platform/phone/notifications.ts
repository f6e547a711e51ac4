import { locks } from '../files/disk'
import type { OfflinePushInfo } from '../sdks/im'

let last = Promise.resolve()

/** Shows and removes notifications one after the other, so that what has to go is there already. Does nothing in a browser without notifications. */
function inTurn(act: () => Promise<void>) {
  last = last.then(act).catch(() => {})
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

/** Tells of a message while nobody sees the account. A conversation has one notification, with its newest message. */
export const notify = (account: string, conversationID: string, { title, desc, ext }: OfflinePushInfo) => inTurn(async () => {
  if (!document.hidden || Notification.permission !== 'granted' || await isInView(account)) return
  await navigator.serviceWorker.register('/sw.js')
  const registration = await navigator.serviceWorker.ready
  const options = {
    tag: conversationID,
    renotify: true,
    body: desc,
    icon: '/icon-192.png',
    data: { ext, window: performance.getEntriesByType('navigation')[0]!.name },      // by this address the worker finds the window again
  }
  await registration.showNotification(title, options)
})

/** Removes the notifications of these conversations, or all. */
export const takeBack = (conversationIDs?: string[]) => inTurn(async () => {
  const registration = await navigator.serviceWorker.getRegistration()
  for (const notification of await registration?.getNotifications() ?? []) {
    if (conversationIDs?.includes(notification.tag) ?? true) notification.close()
  }
})
