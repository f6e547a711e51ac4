import { execFile, execFileSync } from 'node:child_process'
import { promisify } from 'node:util'

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const SHELLS = ['chromium-headless-shell']
/** Phones update their web view by themselves, so the journeys run in a current one. */
const OLDEST = 150

export interface Chromium {
  browser: string
  /** The browser without its windows, or the browser itself: it does the same in half the time, but has no notifications. */
  shell: string
}

/** Chromium by the CHROMIUM setting, from the PATH, or from the system's packages, which also renew one that is too old. */
export async function findChromium(): Promise<Chromium> {
  const named = process.env.CHROMIUM
  if (named) return { browser: named, shell: named }
  if (!current(BROWSERS) || !current(SHELLS)) await install()
  const browser = current(BROWSERS) ?? onPath(BROWSERS)
  if (!browser) throw new Error('The browser journeys need Chromium: put it on the PATH or name it in CHROMIUM.')
  if (versionOf(browser) < OLDEST) console.warn(`The journeys expect Chromium ${OLDEST} or newer; some may fail in ${versionOf(browser)}.`)
  return { browser, shell: current(SHELLS) ?? browser }
}

async function install() {
  console.log('Installing Chromium from the system packages …')
  const run = (...args: string[]) => promisify(execFile)('apt-get', ['-qq', ...args], { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } })
  try {
    await run('update')
    await run('install', '-y', '--no-install-recommends', 'chromium', ...SHELLS)
  } catch {
    // What is there already may do.
  }
}

function current(names: string[]) {
  const path = onPath(names)
  return path && versionOf(path) >= OLDEST ? path : undefined
}

const versionOf = (path: string) => Number(/ (\d+)\./.exec(execFileSync(path, ['--version'], { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }))?.[1])

function onPath(names: string[]) {
  for (const name of names) {
    try {
      return execFileSync('which', [name], { encoding: 'utf8' }).trim()
    } catch {
      // The next name.
    }
  }
}
