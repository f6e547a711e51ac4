import type { OfflinePushInfo } from './im'

let last = Promise.resolve()

/** One after the other, so that what has to go is there already. A browser without notifications does nothing. */
function inTurn(act: () => Promise<void>) {
  last = last.then(act).catch(() => {})
}

/** Tells of a message while nobody sees the app. A conversation has one notification, with its newest message. */
export const notify = (conversationID: string, { title, desc, ext }: OfflinePushInfo) => inTurn(async () => {
  if (!document.hidden || Notification.permission !== 'granted') return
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
