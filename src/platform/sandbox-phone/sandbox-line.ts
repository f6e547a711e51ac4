/*
 * Opens the phone's WebSocket to the sandbox, and checks it when the network returns or the window
 * is shown again.
 */
import { Line } from './line'

/** The phone's one connection to the sandbox. */
export const sandbox = new Line(({ opened, heard, closed }) => {
  const address = new URL('/sandbox/phone', location.href)
  // Replaces the scheme's "http" only: https becomes wss.
  const socket = new WebSocket(address.href.replace('http', 'ws'))
  socket.onopen = opened
  socket.onmessage = ({ data }) => heard(data)
  socket.onclose = closed
  return socket
})
addEventListener('online', sandbox.check)
document.addEventListener('visibilitychange', () => {
  if (!document.hidden) sandbox.check()
})
