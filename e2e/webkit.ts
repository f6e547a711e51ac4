import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, writeFile } from 'node:fs/promises'
import { promisify } from 'node:util'
import { expect, onTestFinished } from 'vitest'

const run = promisify(execFile)
const PORT = 20_000 + process.pid % 10_000
const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf'

/** Finds WebKit and a screen for it, or installs them from the system's packages; answers whether they are there. */
export async function hasWebKit() {
  const isThere = () => run('which', ['WebKitWebDriver', 'Xvfb']).then(() => true, () => false)
  if (await isThere()) return true
  console.log('Installing WebKit from the system packages …')
  const install = 'apt-get install -qq -y --no-install-recommends webkit2gtk-driver xvfb'
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  await run('sh', ['-c', `${install} || { apt-get update -qq && ${install}; }`], { env, maxBuffer: Infinity }).catch(() => {})
  return isThere()
}

/** A page in WebKit, the engine of all iPhones, driven by the W3C's WebDriver protocol. */
export async function openInWebKit(url: string) {
  const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '450x900x24', '-nolisten', 'tcp'], { stdio: ['ignore', 'pipe', 'ignore'] })
  onTestFinished(() => void screen.kill())
  const [display] = await once(screen.stdout, 'data')
  const driver = spawn('WebKitWebDriver', [`--port=${PORT}`], { stdio: 'ignore', env: { ...process.env, DISPLAY: `:${String(display).trim()}` } })
  onTestFinished(() => void driver.kill())

  async function ask(method: 'GET' | 'POST' | 'DELETE', path: string, body?: object) {
    const reply = await fetch(`http://127.0.0.1:${PORT}/${path}`, { method, body: body && JSON.stringify(body) })
    const { value } = await reply.json()
    if (!reply.ok) throw new Error(`${path}: ${value.error} ${value.message}`)
    return value
  }
  await expect.poll(() => ask('GET', 'status').catch(() => {})).toBeTruthy()
  const { sessionId } = await ask('POST', 'session', { capabilities: {} })
  const tell = (path: string, body = {}) => ask('POST', `session/${sessionId}/${path}`, body)
  onTestFinished(() => ask('DELETE', `session/${sessionId}`))
  onTestFinished(async ({ task }) => {
    if (task.result?.state !== 'fail') return
    await mkdir('e2e/shots', { recursive: true })
    await writeFile(`e2e/shots/${task.name}.png`, await ask('GET', `session/${sessionId}/screenshot`), 'base64')
  })
  await tell('timeouts', { implicit: 30_000 })
  await tell('url', { url })

  /** Waits for a text or a field's hint on the layer on top. Bars that lie over a page come last in it. */
  const see = async (text: string): Promise<string> => {
    const top = '//*[contains(@class, "layer") and contains(@class, "settled") and not(@inert) and not(following-sibling::*)]'
    const value = `(${top}//*[text()[normalize-space() = "${text}"] or @placeholder = "${text}" or @aria-label = "${text}"])[last()]`
    return (await tell('element', { using: 'xpath', value }))[ELEMENT]
  }
  /** Again, while it moves or something lies over it. */
  const tap = (text: string) => expect.poll(async () => tell(`element/${await see(text)}/click`).then(() => 'tapped', String)).toBe('tapped')
  const type = async (hint: string, text: string) => tell(`element/${await see(hint)}/value`, { text })
  const run = (script: string) => tell('execute/sync', { script, args: [] })
  return { see, tap, type, run, back: () => tell('back') }
}
