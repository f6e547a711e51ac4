/**
 * How a page of the service reaches the app that shows it. On a phone the app's host gives pages `callHandler`;
 * in a browser the page and the app exchange messages.
 */
const app = new URL(document.currentScript.dataset.app ?? '/', location.href).origin

window.callHandler ??= (handler, ...args) => new Promise(resolve => {
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = ({ data }) => resolve(data)
  parent.postMessage({ handler, args }, app, [port2])
})

// The app shows its own bar over pages that don't say who they are.
parent.postMessage({ here: true }, app)
window.navigation?.addEventListener('navigate', ({ destination }) => {
  if (!destination.sameDocument) parent.postMessage({ leavesFor: destination.url }, app)
})

// The app calls functions of this page by running a script in it.
addEventListener('message', ({ source, origin, data }) => {
  if (source === parent && origin === app && typeof data?.script === 'string') (0, eval)(data.script)
})

addEventListener('click', event => {
  const link = event.target.closest?.('a[download]')
  if (!link) return
  event.preventDefault()
  parent.postMessage({ download: link.href }, app)
})
