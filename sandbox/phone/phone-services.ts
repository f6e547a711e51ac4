/*
 * Wires up the simulated phone: what connected phones may ask, what they can be told, and the
 * switches that change both. Phone questions, switches and the state page share the variables of
 * one call, so a switch thrown through /control shows in the next answer and in /state. The
 * returned control lets other code add switches to the same two tables, and phones is handed out
 * for the connections.
 */
import type { Hono } from 'hono'
import { readFile } from 'node:fs/promises'
import { summaryOf } from '../complaints/endpoints'
import { endpoints, type Control, type Shape } from '../endpoint'
import { Status } from '../projects/project'
import { Refusal } from '../refusal'
import type { World } from '../world'
import { Obstacles } from './obstacles'
import { Phones } from './phones'
import { updateFile } from './update-file'

const SHOWN = 50

/** The phone's own services and the clouds behind them, with a page of switches at /sandbox/, to which every subject adds its own. */
export function phoneServices(app: Hono, world: World) {
  const obstacles = new Obstacles()
  // Hono runs handlers in the order of their registration, so this has to come before the routes
  // whose requests it should hold up.
  app.use(obstacles.middleware)

  const events: { time: number, name: string, parameters: object }[] = []
  let sim = world.people[0]!.phone
  // Grows by 7 with each question: the first answer is 1007, the next 1014, plus whatever the
  // switch has added.
  let steps = 1000
  let payApps = ['wechat', 'alipay']
  const phones = new Phones({
    'hello': () => true,
    'sim': () => sim,
    'steps': () => steps += 7,
    'payApps': () => payApps,
    'bill': ({ orderNo }) => {
      // Status 0 means that the order is still open; the list of orders in /state relies on the
      // same.
      const { title, amount, status } = world.orders.find(orderNo)
      return { title, amount, isOpen: !status }
    },
    /** Some money arrives `after` a while, also when the phone is off by then. */
    'pay': ({ orderNo, after }) => {
      const order = world.orders.find(orderNo)
      if (order.status === 1) return                                       // a phone asks again when the answer was lost
      // An open order with a delay ends later, and the timer looks at the status again because the
      // order may have ended in the meantime. Without a delay it ends at once.
      if (order.status || !after) world.orders.end(order, 1)
      else setTimeout(() => order.status || world.orders.end(order, 1), after)
    },
    /** WeChat tells the back end only when that asks. */
    'allowTransfers': ({ packageInfo }) => {
      const account = world.payAccounts.find(({ transfers }) => transfers?.packageInfo === packageInfo)
      if (account) account.transfers!.areAllowed = true
    },
    'event': ({ name, parameters }) => void events.push({ time: Date.now(), name, parameters }),
  }, world.im)
  const tell = async (name: string, data?: unknown) => {
    // phones.tell waits up to ten seconds for a first phone and answers how many were told; zero
    // becomes a refusal, so the caller learns that nothing happened.
    if (!await phones.tell(name, data)) throw new Refusal(404, '没有打开的应用')
  }

  // Both tables are filled by the same call and must keep the same names, since /control looks up
  // an act for each name in the body. The control for "sim" adds 'text?' here and its function
  // below; the question mark lets a request throw some switches and leave out others.
  const shape: Shape = {}
  const acts: Record<string, (value: any) => unknown> = {}
  const control: Control = (name, kind, act) => {
    shape[name] = `${kind}?`
    acts[name] = act
  }
  control('shortcut', 'text', shortcut => tell('launch', { shortcut }))
  control('link', 'text', link => tell('launch', { link }))
  control('push', 'object', tap => tell('push', tap))                    // { ext, userID?, groupID? }
  control('install', 'object', parameters => tell('install', parameters))        // { uri, … }
  control('vendorId', 'text', id => tell('vendorId', id))
  control('payApps', 'list', installed => { payApps = installed })       // those on the phone: "wechat", "alipay"
  control('sim', 'text', phone => { sim = phone })
  control('steps', 'int', more => { steps += more })
  control('obstacle', 'object', obstacle => obstacles.add(obstacle))     // { path, body?, times?, ms?, status?, lost?, reply? }
  control('clearObstacles', 'bool', () => obstacles.clear())

  const api = endpoints(app.basePath('/sandbox') as unknown as Hono, world)
  api('POST', '/control', { body: shape }, async ({ body }) => {
    // Switches are thrown one after another. If one fails, those before it stay in force and the
    // rest are not reached.
    for (const [name, value] of Object.entries(body)) await acts[name]!(value)
  })
  // Lists of events, messages and open orders hold the latest 50, newest first. Message timestamps
  // are multiplied by 1000 to match the milliseconds of the events, and an amount of 1250 is shown
  // as 12.5 元.
  api('GET', '/state', {}, () => ({
    phones: phones.count, accounts: world.im.online, sim, version: world.version, config: world.config, events: events.slice(-SHOWN).reverse(),
    messages: [...world.im.messages.values()].filter(({ push, needReadReceipt }) => push || needReadReceipt).slice(-SHOWN).reverse()
      .map(({ msgID, timestamp, sender, receiver, text, needReadReceipt, push }) =>
        ({ time: timestamp * 1000, sender, receiver, details: { text, push, receipt: needReadReceipt && (world.im.receipts.has(msgID) ? 'sent' : 'awaited') } })),
    complaints: world.complaints.all.map(summaryOf), payApps, merchantInfo: world.merchantInfo,
    toReview: world.projects.all.filter(({ status }) => status < Status.active).map(({ id, title, publisher }) => ({ id: String(id), text: `${publisher.nickname} · ${title}` })),
    orders: world.orders.all.filter(({ status }) => !status).slice(-SHOWN).reverse()
      .map(({ orderNo, title, amount, person }) => ({ orderNo, text: `${person.nickname} · ${title} · ${amount / 100} 元` })),
  }))

  const page = new URL('./control.html', import.meta.url)
  // The page is read anew for each request, so an edit to it shows without a restart.
  app.get('/sandbox/', async context => context.html(await readFile(page, 'utf8')))
  app.get('/sandbox/update.apk', updateFile)
  return { phones, control }
}
