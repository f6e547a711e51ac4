import { execFileSync } from 'node:child_process'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
/** Phones update their web view by themselves, so the journeys run in a current one. */
const OLDEST = 150

/** Chromium by the CHROMIUM setting, from the PATH, or from the system's packages, which also renew one that is too old. */
export function findChromium(): string {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const found = onPath()
  if (found && versionOf(found) >= OLDEST) return found
  console.log('Installing Chromium from the system packages …')
  const options = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } } as const
  try {
    execFileSync('apt-get', ['update', '-qq'], options)
    execFileSync('apt-get', ['install', '-qq', '-y', 'chromium'], options)
  } catch {
    if (!found) throw new Error('The browser journeys need Chromium: put it on the PATH or name it in CHROMIUM.')
  }
  const installed = onPath()!
  if (versionOf(installed) < OLDEST) console.warn(`The journeys expect Chromium ${OLDEST} or newer; some may fail in ${versionOf(installed)}.`)
  return installed
}

const versionOf = (path: string) => Number(/ (\d+)\./.exec(execFileSync(path, ['--version'], { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }))?.[1])

function onPath() {
  for (const name of NAMES) {
    try {
      return execFileSync('which', [name], { encoding: 'utf8' }).trim()
    } catch {
      // The next name.
    }
  }
}
