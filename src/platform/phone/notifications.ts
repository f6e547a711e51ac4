import type { OfflinePushInfo } from '../sdks/im'

let last = Promise.resolve()

/** One after the other, so that what has to go is there already. A browser without notifications does nothing. */
function inTurn(act: () => Promise<void>) {
  last = last.then(act).catch(() => {})
}

/** Somebody sees this window, until it is hidden: a lock that it holds meanwhile tells the account's other windows. */
export function holdInView(account: string) {
  const untilHidden = () => document.hidden || new Promise(resolve => {
    document.addEventListener('visibilitychange', resolve, { once: true })
  })
  void navigator.locks?.request(account, { mode: 'shared' }, untilHidden)
}

const isInView = async (account: string) => (await navigator.locks.query()).held?.some(({ name }) => name === account)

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

/** The notifications of these conversations go, or all. */
export const takeBack = (conversationIDs?: string[]) => inTurn(async () => {
  const registration = await navigator.serviceWorker.getRegistration()
  for (const notification of await registration?.getNotifications() ?? []) {
    if (conversationIDs?.includes(notification.tag) ?? true) notification.close()
  }
})
