/*
 * Serves the HTML, styles and scripts of the coin pages and answers the JSON questions they ask.
 * Day, sleep and bounty answers come from the player whom the world keeps for the caller, and the
 * money lines from the world's ledger. A bounty answer joins an entry of the shared list with that
 * player's state, so joining and proving change the state first and then build the same answer as
 * the plain view.
 */
import { serveStatic } from '@hono/node-server/serve-static'
import type { Hono } from 'hono'
import { readFile } from 'node:fs/promises'
import { bounties, type Bounty } from '../../activity/bounties'
import { taskOf } from '../../activity/tasks'
import { goals } from '../../activity/walk'
import { endpoints, type Call, type Servers } from '../../endpoint'
import type { Line } from '../../money/ledger'
import { pageOf } from '../../page-of'
import { Refusal } from '../../refusal'
import { timeText } from '../../time-text'
import { bountySteps } from './bounty-steps'

const pages = ['tree', 'meal', 'steps', 'sleep', 'coins', 'coin-rules', 'my-tasks', 'bounty']
/**
 * Address under `/h5/coins/` to file on disk. The paths are relative to the working directory, so
 * the server has to start at the repository's root.
 */
const files = {
  'coins.css': 'sandbox/web/coins/coins.css', 'coins.js': 'sandbox/web/coins/coins.js', 'vue.js': 'node_modules/vue/dist/vue.esm-browser.prod.js',
}
/**
 * Goes before each page's own file. The bridge is a classic script, so it has run before module
 * scripts, which wait until the document is parsed.
 */
const head = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=375">
<link rel="stylesheet" href="/h5/coins/coins.css">
<script src="/h5/bridge.js"></script>
`
const LINES = 20

/** The web pages behind the coin tasks, and what only they ask. */
export function coinPages({ web, world }: Servers) {
  for (const name of pages) {
    // Read anew at each request, so an edited page shows without a restart.
    web.get(`/h5/${name}`, async context => context.html(head + await readFile(new URL(`${name}.html`, import.meta.url), 'utf8')))
  }
  for (const [name, path] of Object.entries(files)) web.get(`/h5/coins/${name}`, serveStatic({ path }))

  const page = endpoints(web.basePath('/h5/coins') as unknown as Hono, world)
  const as = 'user'
  const playerIn = ({ world, me }: Call) => world.players.of(me)

  page('GET', '/meals', { as }, call => playerIn(call).day.meals.shown)
  page('GET', '/steps', { as }, () => goals)
  page('POST', '/steps', { as, body: { steps: 'int' } }, call => { playerIn(call).day.walk.steps = call.body.steps })
  page('GET', '/sleep', { as }, call => playerIn(call).sleep.shown)
  page('POST', '/sleep', { as }, call => {
    const { sleep } = playerIn(call)
    sleep.begin()
    return sleep.shown
  })

  page('GET', '/lines', { as, query: { page: 'text' } }, ({ world, me, query }) => {
    // Lines that change neither coins nor cash are left out. `filter` makes a new array, so
    // reversing it leaves the ledger's order alone.
    const lines = world.ledger.of('user', me).lines.filter(({ changes }) => changes.coin || changes.cash).reverse()
    const number = Number(query.page)
    // Pages count from 1: of 45 lines, page 2 has more behind it (40 < 45), page 3 has not (60).
    return { lines: pageOf(lines, number, LINES).map(lineShown), hasMore: number * LINES < lines.length }
  })

  // The id arrives as text, hence the comparison as text; an unknown one ends the request with
  // 404.
  const bountyIn = (id: unknown) => {
    const bounty = bounties.find(bounty => String(bounty.id) === id)
    if (!bounty) throw new Refusal(404, '这个任务已经结束')
    return bounty
  }
  const shown = ({ id, title, price, picture }: Bounty) => ({ id, title, price: price.toFixed(2), picture: `/sandbox/cover/${picture}-200x200.png` })
  // Guests get this answer too: `me` is then empty, and `isGuest` tells the page so.
  const bountyPage = (bounty: Bounty, { world, me }: Call) => ({
    ...shown(bounty), category: bounty.category, places: bounty.places, isFast: bounty.isFast, steps: bountySteps[bounty.category],
    isGuest: !me, state: world.players.of(me).work.stateOf(bounty),
  })
  page('GET', '/my-tasks', { as }, call => playerIn(call).work.all.map(({ bounty, state, time }) => ({ ...shown(bounty), state, since: timeText(time).slice(0, 16) })))
  page('GET', '/bounty', { as, guests: true, query: { id: 'text' } }, call => bountyPage(bountyIn(call.query.id), call))
  page('POST', '/bounty/join', { as, body: { id: 'text' } }, call => {
    const bounty = bountyIn(call.body.id)
    playerIn(call).work.join(bounty)
    return bountyPage(bounty, call)
  })
  page('POST', '/bounty/proof', { as, body: { id: 'text', note: 'text', picture: 'text' } }, call => {
    const { id, note, picture } = call.body
    // Either one is enough, and a note of mere spaces counts as none. This comes before the
    // lookup, so an empty proof gets 400 even for an unknown bounty.
    if (!note.trim() && !picture) throw new Refusal(400, '请写下说明，或上传一张截图')
    const bounty = bountyIn(id)
    playerIn(call).work.prove(bounty)
    return bountyPage(bounty, call)
  })
}

/**
 * Used only where the first word of `belongsTo` names no task; kinds missing here get the general
 * title in `lineShown`.
 */
const causes: Partial<Record<Line['what'], string>> = { application: '报名奖励', withdrawal: '提现', task: '赚钱任务' }

/** What has changed somebody's coins and money, in their words. */
const lineShown = ({ what, belongsTo, time, changes: { coin = 0, cash = 0 } }: Line) => ({
  id: `${what} ${belongsTo}`, title: taskOf(belongsTo.split(' ')[0]!)?.title ?? causes[what] ?? '平台调整', time: timeText(time).slice(0, 16), coin, cash: cash / 100,
})
