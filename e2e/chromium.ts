import { execFileSync } from 'node:child_process'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** Chromium by the CHROMIUM setting, from the PATH, or from the system's packages. */
export function findChromium(): string {
  const found = process.env.CHROMIUM || onPath()
  if (found) return found
  console.log('Installing Chromium from the system packages …')
  const options = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } } as const
  try {
    execFileSync('apt-get', ['update', '-qq'], options)
    execFileSync('apt-get', ['install', '-qq', '-y', 'chromium'], options)
  } catch {
    throw new Error('The browser journeys need Chromium: put it on the PATH or name it in CHROMIUM.')
  }
  return onPath()!
}

function onPath() {
  for (const name of NAMES) {
    try {
      return execFileSync('which', [name], { encoding: 'utf8' }).trim()
    } catch {
      // The next name.
    }
  }
}
