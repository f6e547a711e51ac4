import { Inbox } from '../inbox'
import type { Links, Shortcuts } from './links'

interface Launch {
  link?: string
  shortcut?: string
}

/** What an address of the app asks for: "/?shortcut=HOT_JOBS", or a page of its own as in "/job/detail?id=42". */
export function launchOf(address: string): Launch {
  const { pathname, search, searchParams } = new URL(address)
  const shortcut = searchParams.get('shortcut')
  if (shortcut) return { shortcut }
  return pathname === '/' ? {} : { link: `app://${pathname}${search}` }
}

const start = 'location' in globalThis ? takeStart() : {}

/** Leaves the plain address behind, so that a reload starts anew. */
function takeStart() {
  const launch = launchOf(location.href)
  if (launch.link || launch.shortcut) history.replaceState(history.state, '', '/')
  return launch
}

function take(kind: keyof Launch) {
  const value = start[kind]
  delete start[kind]
  return value
}

const links = new Inbox<string>()
const shortcuts = new Inbox<string>()

/** The app was opened again while it runs. */
export function relaunch({ link, shortcut }: Launch) {
  if (link) links.put(link)
  if (shortcut) shortcuts.put(shortcut)
}

let following = false

function followLaunches() {
  if (following || !('launchQueue' in globalThis)) return
  following = true
  // The launch that loaded this page waits in the queue too; its address has told it already.
  let loading = true
  launchQueue.setConsumer(({ targetURL }) => {
    if (!loading && targetURL) relaunch(launchOf(targetURL))
    loading = false
  })
  loading = false
}

declare const launchQueue: { setConsumer(consumer: (launch: { targetURL?: string }) => void): void }

export const browserLinks: Links = {
  async initial() { return take('link') },
  onLink(listener) {
    followLaunches()
    return links.listen(listener)
  },
}

export const browserShortcuts: Shortcuts = {
  async pending() { return take('shortcut') },
  async markReady() {},
  onShortcut(listener) {
    followLaunches()
    return shortcuts.listen(listener)
  },
}
