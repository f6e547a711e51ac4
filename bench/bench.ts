/*
 * Loads the built app in a slowed browser RUNS times, each with a profile of its own, and collects
 * samples under the names that `limits` gives them. A run measures three starts first and then the
 * parts, which tap, scroll and go back while the probe in the page, the browser's trace or its
 * heap supplies the numbers. The parts share one page, its slowdown and the sandbox's world, so
 * their order counts. At the end the median of each figure is held against its limit, and one that
 * is over makes the process exit with 1.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { chromium, type BrowserContext, type CDPSession, type Page } from 'playwright-core'
import { findChromium } from '../e2e/chromium'
import { sendCrowd, sendFlood, sendTalk } from '../sandbox/im/crowd'
import { serveApp } from '../sandbox/serve'
import type { Person } from '../sandbox/world'
import { probe } from './probe'

/** The built app on a phone of a few years ago: a processor slowed four times. Prints medians beside what they may be at most, and the best run: where the two are far apart, the machine was busy. */
const RUNS = Number(process.env.RUNS ?? 3)
/** The parts that run after the start; all, unless one is named, as in `npx tsx bench/bench.ts coins`. */
const parts = { lists: measureLists, coins: measureCoins, chats: measureChats, pages: measurePages }
const [only] = process.argv.slice(2)
const SLOWDOWN = 4
/** What opens and closes often: the side of the app, the tab, what is tapped there, and what then shows that the page is complete. */
const visits = {
  'a project': ['user', '项目', '.project-card h3', '/job/detail', 'h2'],
  'the search': ['user', '项目', '.header button', '/job/search', 'input'],
  'the reward page': ['user', '项目', '[aria-label=福利]', '/activity/taskCenter', '.daily'],
  'a web page': ['user', '活动', 'header button', '/webView', 'iframe'],
  'a chat': ['user', '聊天', '.swipe-row', '/chat/detail', '.row'],
  "a merchant's project": ['merchant', '项目', 'article h3', '/merchant/project/detail', 'h2'],
} as const
const VISITS = 20
/**
 * The limit holds for all twenty visits together, not for each: 0.5 MB is 25 KB a visit.
 */
const leftBy = (page: string) => `${VISITS} times ${page}: MB left behind`
/**
 * The keys are also the names under which samples are pushed, so a figure needs its line here,
 * spelt the same, or the push finds no list and throws.
 */
const limits: Record<string, number> = {
  'first visit: JavaScript KB': 100,
  'first visit: usable ms': 1100,
  'first visit: blocked ms': 300,
  'later visit: usable ms': 900,
  'first tap until the project is painted ms': 200,
  'later tap until the project is painted ms': 200,
  'back until the list is painted ms': 100,
  'list scrolled steadily: frames dropped %': 1,
  'list scrolled steadily: late scripts %': 5,
  '2,000 entries scrolled: heap grown MB': 15,
  'tap until a chat of 20 is painted ms': 250,
  'tap until a chat of 10000 is painted ms': 250,
  'chat scrolled steadily: frames dropped %': 1,
  '2,000 messages scrolled: heap grown MB': 5,
  'key until the letter is painted ms': 50,
  'task centre scrolled: frames dropped %': 1,
  'red packets caught: frames dropped %': 5,
  '100 messages a second: frames dropped %': 10,
  ...Object.fromEntries(Object.keys(visits).map(page => [leftBy(page), 0.5])),
}
/** px in a second. */
const STEADY = 1500
const HURRIED = 6000
const nameOf = (size: number) => `${size}条消息`

const { browser: executablePath } = await findChromium()
const { url, world, close } = await serveApp(0, { build: process.env.BUILD })
const figures: Record<string, number[]> = Object.fromEntries(Object.keys(limits).map(name => [name, []]))

for (let run = 0; run < RUNS; run++) {
  const profile = await mkdtemp(path.join(os.tmpdir(), 'bench-'))
  // A persistent context keeps its cache on disk like an ordinary browser; the new, empty profile
  // makes the first visit of every run a cold one.
  const phone = await chromium.launchPersistentContext(profile, {
    executablePath, viewport: { width: 375, height: 812 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true,
  })
  try {
    await measure(phone)
  } finally {
    // The browser goes before its profile is removed, as it may still write there.
    await phone.close()
    await rm(profile, { recursive: true, force: true, maxRetries: 5 })
  }
}
close()

let over = false
for (const [name, values] of Object.entries(figures)) {
  if (!values.length) continue
  // In ascending order the first is the best, since less is better for all figures. The middle is
  // at length >> 1: the second of three, and of four the third.
  values.sort((a, b) => a - b)
  // The median is rounded before it is compared: 100.4 ms counts as 100 and keeps a limit of 100,
  // while 0.56 MB becomes 0.6 and breaks one of 0.5.
  const rounded = (value: number) => limits[name]! > 1 ? Math.round(value) : Math.round(value * 10) / 10
  const median = rounded(values[values.length >> 1]!)
  over ||= median > limits[name]!
  console.log(`${name.padEnd(48)}${String(median).padStart(6)}   at most ${String(limits[name]).padEnd(5)} best ${rounded(values[0]!)}${median > limits[name]! ? '   ← over' : ''}`)
}
process.exitCode = over ? 1 : 0

async function measure(phone: BrowserContext) {
  const page = phone.pages()[0]!
  const cdp = await phone.newCDPSession(page)
  await phone.addInitScript('window.__name = code => code')      // the compiler marks the probe's functions with it
  await phone.addInitScript(probe)
  // Runs at each navigation, so the consent is back after signIn has emptied the storage.
  await phone.addInitScript(() => { localStorage['com.norvek.quorrima_xj_agreement_accepted'] = 'true' })
  await cdp.send('Network.enable')

  const first = await visit(page, cdp)
  figures['first visit: JavaScript KB']!.push(first.scriptKB)
  figures['first visit: usable ms']!.push(first.usable)
  figures['first visit: blocked ms']!.push(first.blocked)
  await visit(page, cdp)                            // lets the browser keep the compiled code
  figures['later visit: usable ms']!.push((await visit(page, cdp)).usable)

  // measureLists needs the home page that the last visit leaves open, and measurePages lifts the
  // slowdown, so one stands first and the other last.
  for (const [name, measurePart] of Object.entries(parts)) if (!only || name === only) await measurePart(page, cdp)
}

async function measureLists(page: Page, cdp: CDPSession) {
  for (let tap = 0; tap < 3; tap++) {
    // The promise is taken before the tap and awaited after it, since the probe must be listening
    // when the event comes.
    const opened = painted(page, '[data-route="/job/detail"] h2', 'pointerup')
    await page.locator('.project-card h3').nth(tap).tap()
    figures[`${tap ? 'later' : 'first'} tap until the project is painted ms`]!.push(await opened)
    await page.waitForTimeout(600)
    figures['back until the list is painted ms']!.push(await back(page))
    await page.waitForTimeout(600)
  }
  const before = await heapSize(cdp)
  // This runs in the page until the mark is set on the body, so awaiting it here would never end.
  // Late frames are counted without a trace, dropped ones in a second scroll with one.
  const late = page.evaluate(() => window.bench.lateFrames(() => !document.body.dataset.scrolled))
  await scroll(cdp, STEADY, 10)
  await page.evaluate(() => { document.body.dataset.scrolled = 'yes' })
  figures['list scrolled steadily: late scripts %']!.push(await late)
  figures['list scrolled steadily: frames dropped %']!.push(await droppedFrames(cdp, () => scroll(cdp, STEADY, 5)))

  if (!figures['2,000 entries scrolled: heap grown MB']!.length) {              // it takes a while, and one long way is proof enough
    const end = page.getByText('没有更多了')
    while (!await end.isVisible()) await scroll(cdp, HURRIED, 2)
    figures['2,000 entries scrolled: heap grown MB']!.push(await heapSize(cdp) - before)
  }
}

async function measureCoins(page: Page, cdp: CDPSession) {
  await signIn(page, world.people[0]!)
  await page.locator('nav').getByText('活动').tap()
  await page.getByText('日常任务').waitFor()
  await page.waitForTimeout(2000)
  figures['task centre scrolled: frames dropped %']!.push(await droppedFrames(cdp, async () => {
    for (const speed of [STEADY, -STEADY, STEADY, -STEADY]) await scroll(cdp, speed, 1.2)
  }))

  // Whoever plays taps eight times a second.
  await page.getByText('红包雨', { exact: true }).first().tap()
  await page.getByText('剩余时间').waitFor()
  await page.waitForTimeout(3000)                   // until the first have reached the ground
  figures['red packets caught: frames dropped %']!.push(await droppedFrames(cdp, async () => {
    for (let tap = 0; tap < 40; tap++) {
      // The remainders spread the taps in the same way in each run: x stays within 40 to 339 and y
      // within 250 to 599. With tap at 4 they give 128 and 462.
      await page.touchscreen.tap(40 + tap * 97 % 300, 250 + tap * 53 % 350)
      await page.waitForTimeout(125)
    }
  }))
}

async function measureChats(page: Page, cdp: CDPSession) {
  const account = await openConversations(page)
  const open = async (size: number) => {
    const opened = painted(page, '[data-route="/chat/detail"] .row', 'pointerup')
    await page.getByText(nameOf(size)).tap()
    figures[`tap until a chat of ${size} is painted ms`]!.push(await opened)
    await page.waitForTimeout(600)
  }
  // Short and long take turns, so that each is also opened after the other. With the chat opened
  // below, both sizes have three samples a run.
  for (const size of [20, 10_000, 20, 10_000, 20]) {
    await open(size)
    await back(page)
    await page.waitForTimeout(600)
  }
  await open(10_000)

  const before = await heapSize(cdp)
  figures['chat scrolled steadily: frames dropped %']!.push(await droppedFrames(cdp, () => scroll(cdp, -STEADY, 5)))
  if (!figures['2,000 messages scrolled: heap grown MB']!.length) {
    while (await page.locator('.list .piece').count() < 100) await scroll(cdp, -HURRIED, 2)
    figures['2,000 messages scrolled: heap grown MB']!.push(await heapSize(cdp) - before)
  }

  const field = page.locator('.composer textarea')
  await field.tap()
  for (const text of ['g', 'go', 'goo', 'good']) {
    await page.waitForTimeout(100)
    // The space before the closing quote belongs to the value: after the second key the selector
    // looks for `go` and a space. Each letter makes a new text, so what is already shown can't end
    // the wait early.
    const shown = painted(page, `.composer [data-text="${text} "]`, 'keydown')
    await field.press(text.at(-1)!)
    figures['key until the letter is painted ms']!.push(await shown)
  }
  await back(page)
  // Not awaited, since the messages have to arrive while the conversations scroll.
  sendFlood(world.im, account)
  figures['100 messages a second: frames dropped %']!.push(await droppedFrames(cdp, () => scroll(cdp, STEADY, 5)))
}

/** Whoever looks at a hundred projects a day needs a phone that still has room for them. */
async function measurePages(page: Page, cdp: CDPSession) {
  // Memory is measured here and not time, so the processor may run at full speed for the rest of
  // the run.
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  let signedIn = ''
  for (const [name, [side, tab, way, route, content]] of Object.entries(visits)) {
    // Ends the whole part and not just this page: the first run has filled all the lists.
    if (figures[leftBy(name)]!.length) return          // once is proof enough
    if (side !== signedIn) {
      await signIn(page, world.people[side === 'user' ? 0 : 1]!, signedIn = side)
      await page.waitForTimeout(10_000)              // until the code of all pages is there
    }
    await page.locator('nav').getByText(tab, { exact: true }).tap()
    const opened = page.locator(`[data-route="${route}"].settled`)
    const visit = async () => {
      await page.locator(way).and(page.locator(':not([inert] *)')).first().tap()
      await opened.locator(content).first().waitFor()
      await page.evaluate(() => history.back())
      // A visit ends once its page is out of the document; otherwise the next could take the old
      // one for its own.
      await opened.waitFor({ state: 'detached' })
    }
    const heapAfterVisits = async () => {
      for (let time = 0; time < VISITS; time++) await visit()
      // The browser holds the page that closed last until its motion has ended, which this one outlasts.
      await page.evaluate(async () => { await document.body.animate(null, 500).finished })
      return await heapSize(cdp)
    }
    // Twenty visits go uncounted, then twenty more are measured: from 30.1 MB to 30.4 the figure
    // is 0.3, which is within 0.5.
    const before = await heapAfterVisits()           // until most of what runs often is compiled
    figures[leftBy(name)]!.push(await heapAfterVisits() - before)
  }
}

async function signIn(page: Page, person: Person, side: 'user' | 'merchant' = 'user') {
  world.config.homeRecPopupSize = 0                 // no popup over the home page
  const token = (side: 'user' | 'merchant') => world.signIn(person, side).accessToken
  const stored = { access_token: token('user'), ...side === 'merchant' && { merchant_access_token: token(side), current_identity: side } }
  // The storage belongs to the address that is open, so the app must have been loaded before; the
  // goto afterwards starts it anew with what is stored.
  await page.evaluate(stored => {
    localStorage.clear()                            // somebody else may have been signed in
    for (const [key, value] of Object.entries(stored)) localStorage[`com.norvek.quorrima_xj_${key}`] = JSON.stringify(value)
  }, stored)
  await page.goto(url)
}

/** Those of somebody whom two thousand people have written to, and with two of whom they have talked. */
async function openConversations(page: Page) {
  const person = world.addPerson('13700000000')
  const account = `app_${person.id}`
  sendCrowd(world.im, account)
  for (const size of [20, 10_000]) {
    world.im.setProfile(`mch_${size}`, { nickName: nameOf(size) })
    sendTalk(world.im, `mch_${size}`, account, size)
  }
  await signIn(page, person)
  await page.locator('nav').getByText('聊天').tap()
  await page.locator('.swipe-row').first().waitFor()
  return account
}

function painted(page: Page, selector: string, event: string) {
  return page.evaluate(([selector, event]) => window.bench.painted(selector, event), [selector, event] as const)
}

function back(page: Page) {
  return page.evaluate(() => window.bench.back('/main'))
}

/** Down, or up with a speed below 0. */
async function scroll(cdp: CDPSession, speed: number, seconds: number) {
  // The protocol counts a positive distance as up and takes the speed without a sign: 1,500 for 5
  // seconds is a yDistance of -7500, and -1,500 for 1.2 seconds one of 1800.
  await cdp.send('Input.synthesizeScrollGesture', { x: 180, y: 600, yDistance: -speed * seconds, speed: Math.abs(speed), gestureSourceType: 'mouse' })
}

interface TraceEvent {
  name: string
  ph: string
  args: { frame_reporter?: { state: string, has_missing_content: boolean } }
}

/** The share of frames, in percent, that the screen missed or showed with gaps, as the browser itself reports it. */
async function droppedFrames(cdp: CDPSession, scrolling: () => Promise<void>) {
  const events: TraceEvent[] = []
  cdp.on('Tracing.dataCollected', ({ value }) => events.push(...value as unknown as TraceEvent[]))
  await cdp.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig: { includedCategories: ['disabled-by-default-devtools.timeline.frame'] } })
  await scrolling()
  // Listened for before the end is asked for, or the event could slip by.
  const complete = new Promise(resolve => cdp.once('Tracing.tracingComplete', resolve))
  await cdp.send('Tracing.end')
  await complete
  // Begin events alone are taken, so that a frame with a begin and an end counts once. Frames for
  // which nothing had to be drawn would make the share look smaller.
  const frames = events.flatMap(({ name, ph, args }) => name === 'PipelineReporter' && ph === 'b' ? args.frame_reporter ?? [] : [])
    .filter(({ state }) => state !== 'STATE_NO_UPDATE_DESIRED')
  // Otherwise 0 / 0 would give NaN, which is above no limit and would pass.
  if (!frames.length) throw new Error('the browser reports no frames')
  return 100 * frames.filter(frame => frame.state === 'STATE_DROPPED' || frame.has_missing_content).length / frames.length
}

async function heapSize(cdp: CDPSession) {
  // Garbage that merely waits to be collected would look like growth.
  await cdp.send('HeapProfiler.collectGarbage')
  return (await cdp.send('Runtime.getHeapUsage')).usedSize / 1e6
}

/**
 * Opens the app anew. Scripts are noted as they are requested and get their bytes, as sent over
 * the network, when they have arrived.
 */
async function visit(page: Page, cdp: CDPSession) {
  const scripts = new Map<string, { at: number, bytes: number }>()
  let start = 0
  const onRequest = (event: { requestId: string, timestamp: number, type?: string }) => {
    start ||= event.timestamp
    if (event.type === 'Script') scripts.set(event.requestId, { at: event.timestamp, bytes: 0 })
  }
  const onFinish = (event: { requestId: string, encodedDataLength: number }) => {
    const script = scripts.get(event.requestId)
    if (script) script.bytes = event.encodedDataLength
  }
  await page.goto(`${url}/icon.svg`)                  // from elsewhere the browser would begin a process for the app, which takes it half a second
  cdp.on('Network.requestWillBeSent', onRequest)
  cdp.on('Network.loadingFinished', onFinish)
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  await page.goto(url)
  // The order counts: `blocked` is read after `usable` has waited, so it has the long tasks of the
  // whole start.
  const { usable, blocked } = await page.evaluate(async () => ({ usable: await window.bench.usable('.project-card'), blocked: window.bench.blocked() }))
  cdp.off('Network.requestWillBeSent', onRequest)
  cdp.off('Network.loadingFinished', onFinish)
  // Timestamps are in seconds, `usable` in ms. With usable at 900, a script asked for 0.4 seconds
  // after the start counts (400), one after 1.2 seconds doesn't (1200).
  const needed = [...scripts.values()].filter(script => (script.at - start) * 1000 < usable)
  return { usable, blocked, scriptKB: needed.reduce((sum, script) => sum + script.bytes, 0) / 1000 }
}
