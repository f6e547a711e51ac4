import type { Hono } from 'hono'
import { readFile } from 'node:fs/promises'
import { Status, Writer } from '../complaints/complaints'
import { summaryOf } from '../complaints/endpoints'
import { endpoints, type Kind } from '../endpoint'
import { sendCrowd, sendFlood, sendTalk } from '../im/crowd'
import { fillWallet } from '../money/wallet'
import { Status as ProjectStatus } from '../projects/project'
import { recommendNow } from '../projects/recommendations'
import { publishMany } from '../publishing/many-projects'
import { Refusal } from '../refusal'
import type { Identity, World } from '../world'
import { Obstacles } from './obstacles'
import { Phones } from './phones'
import { updateFile } from './update-file'

const SHOWN = 50

/** The phone's own services and the clouds behind them, with a page of switches at /sandbox/. */
export function phoneServices(app: Hono, world: World) {
  const obstacles = new Obstacles()
  app.use(obstacles.middleware)

  const events: { time: number, name: string, parameters: object }[] = []
  let sim = world.people[0]!.phone
  let steps = 1000
  let payApps = ['wechat', 'alipay']
  const phones = new Phones({
    'hello': () => true,
    'sim': () => sim,
    'steps': () => steps += 7,
    'payApps': () => payApps,
    'bill': ({ orderNo }) => {
      const { title, amount, status } = world.orders.find(orderNo)
      return { title, amount, isOpen: !status }
    },
    /** Some money arrives `after` a while, also when the phone is off by then. */
    'pay': ({ orderNo, after }) => {
      const order = world.orders.find(orderNo)
      if (order.status === 1) return                                       // a phone asks again when the answer was lost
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
    if (!await phones.tell(name, data)) throw new Refusal(404, '没有打开的应用')
  }

  const personBy = (phone: string) => {
    const person = world.personByPhone(phone)
    if (!person) throw new Refusal(404, '没有这个手机号')
    return person
  }
  const accountOf = (side: Identity, phone: string) => world.ledger.of(side, personBy(phone))

  /** Each with the kind of value that it takes. */
  const switches: Record<string, [Kind, (value: any) => unknown]> = {
    shortcut: ['text', shortcut => tell('launch', { shortcut })],
    link: ['text', link => tell('launch', { link })],
    push: ['object', tap => tell('push', tap)],                            // { ext, userID?, groupID? }
    install: ['object', parameters => tell('install', parameters)],        // { uri, … }
    vendorId: ['text', id => tell('vendorId', id)],
    imSignatureExpired: ['bool', () => world.im.expireLogins()],
    say: ['object', ({ from, to, text }) => {
      const { code, desc } = world.im.send(from, to, text)
      if (code) throw new Refusal(code, desc)
    }],
    imCrowd: ['text', account => sendCrowd(world.im, account)],
    imFlood: ['text', account => sendFlood(world.im, account)],
    imTalk: ['object', ({ from, to }) => sendTalk(world.im, from, to)],
    applicants: ['text', phone => {                                        // of the merchant who has that phone
      const { projects } = world
      const [project] = projects.of(world.personByPhone(phone)!.id)
      for (let count = 0; count < 5000; count++) {
        const person = world.addPerson(`199${String(count).padStart(8, '0')}`)
        projects.applications.push({ id: 60_000 + projects.applications.length, person, project: project!, time: Date.now() - count * 60_000 })
      }
    }],
    notice: ['object', ({ side, ...text }) => world.notices.publish(side, text)],          // { side, title, content }
    complaint: ['object', ({ id, act, reply }) => {                        // act: "reply", "stepIn" or "finish"
      const complaint = world.complaints.byId(id)
      if (act === 'reply') world.complaints.reply(complaint, Writer.platform, reply)
      else complaint.status = act === 'stepIn' ? Status.atPlatform : Status.finished
    }],
    hold: ['object', ({ phone, side, holding, amount }) => {
      if (!Number.isSafeInteger(amount) || amount < 0) throw new Refusal(400, '数量不正确')
      const account = accountOf(side, phone)
      account.move({ what: 'adjustment', belongsTo: `control page ${account.lines.length + 1}`, changes: { [holding]: amount - account.holds(holding) } })
    }],
    coins: ['object', ({ phone, act }) => {                                // act: "ready", "newDay" or "fillBank"
      const player = world.players.of(personBy(phone))
      const acts = { ready: () => player.endRests(), newDay: () => player.startDay(), fillBank: () => player.bank.fill() }
      if (!Object.hasOwn(acts, act)) throw new Refusal(400, '没有这个操作')
      acts[act as keyof typeof acts]()
    }],
    topCardEnds: ['object', ({ phone, time }) => world.endingTopCards.set(phone, time)],           // "2026-02-01 08:00:00"
    moneyHistory: ['text', phone => fillWallet(accountOf('merchant', phone))],
    payApps: ['list', installed => { payApps = installed }],               // those on the phone: "wechat", "alipay"
    order: ['object', ({ orderNo, status }) => world.orders.end(world.orders.find(orderNo), status)],      // 1 pays it, 2 refuses, 4 closes
    merchantInfo: ['object', values => Object.assign(world.merchantInfo, values)],
    review: ['object', ({ id, ...outcome }) => Object.assign(world.projects.all.find(project => String(project.id) === id)!, outcome)],   // { id, status, auditRemark? }
    manyProjects: ['bool', () => publishMany(world)],
    recommend: ['bool', () => recommendNow(world)],
    sim: ['text', phone => { sim = phone }],
    steps: ['int', more => { steps += more }],
    expireTokens: ['bool', () => world.expireAccessTokens()],
    endSessions: ['bool', () => world.endSessions()],
    obstacle: ['object', obstacle => obstacles.add(obstacle)],             // { path, body?, times?, ms?, status?, lost?, reply? }
    clearObstacles: ['bool', () => obstacles.clear()],
    version: ['object', answer => { world.version = answer }],
    config: ['object', values => Object.assign(world.config, values)],
  }
  const shape = Object.fromEntries(Object.entries(switches).map(([name, [kind]]) => [name, `${kind}?` as const]))

  const control = endpoints(app.basePath('/sandbox') as unknown as Hono, world)
  control('POST', '/control', { body: shape }, async ({ body }) => {
    for (const [name, value] of Object.entries(body)) await switches[name]![1](value)
  })
  control('GET', '/state', {}, () => ({
    phones: phones.count, accounts: world.im.online, sim, version: world.version, config: world.config, events: events.slice(-SHOWN).reverse(),
    complaints: world.complaints.all.map(summaryOf), payApps, merchantInfo: world.merchantInfo,
    toReview: world.projects.all.filter(({ status }) => status < ProjectStatus.active).map(({ id, title, publisher }) => ({ id: String(id), text: `${publisher.nickname} · ${title}` })),
    orders: world.orders.all.filter(({ status }) => !status).slice(-SHOWN).reverse()
      .map(({ orderNo, title, amount, person }) => ({ orderNo, text: `${person.nickname} · ${title} · ${amount / 100} 元` })),
  }))

  const page = new URL('./control.html', import.meta.url)
  app.get('/sandbox/', async context => context.html(await readFile(page, 'utf8')))
  app.get('/sandbox/update.apk', updateFile)
  return phones
}
