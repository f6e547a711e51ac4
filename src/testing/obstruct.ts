import { settings } from '@/settings'

/** The next request to a path that ends so finds the server down. */
export async function obstruct(path: string) {
  const body = JSON.stringify({ obstacle: { path, status: 500 } })
  await fetch(`${settings.webHost}/sandbox/control`, { method: 'POST', body })
}
