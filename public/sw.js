/** Takes a tap on a notification to the window that has shown it, or to a new one. It does nothing else. */
addEventListener('notificationclick', event => {
  const { notification } = event
  notification.close()
  event.waitUntil(lead(notification.data))
})

async function lead({ window, ext }) {
  const windows = await clients.matchAll({ type: 'window', includeUncontrolled: true })
  const app = windows.find(({ url }) => url === window)
  if (!app) return (await clients.openWindow('/'))?.postMessage({ ext })
  app.postMessage({ ext })
  await app.focus()
}
