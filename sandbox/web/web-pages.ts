/*
 * Serves the web pages that lie as files beside this code, advice pages drawn from data, and the
 * JSON behind top cards and held items. The card routes find their merchant by the `merchant` in
 * the query. An order is opened with a callback that sells the card, and the two card queries read
 * what the ledger then holds.
 */
import type { Context } from 'hono'
import { readFile } from 'node:fs/promises'
import type { Servers } from '../endpoint'
import { offersFor, sellCard } from '../money/card-shop'
import { cards, type Holding } from '../money/ledger'
import { payForm } from '../money/orders'
import { fraudAdvice, hiringAdvice, startAdvice } from '../pictures/drawings/advice'
import { projectAdvice } from '../projects/cards'
import { advicePage } from './advice-page'

const pages: Record<string, string> = {
  'commands': 'commands.html', 'service': 'service.html', 'invite': 'invite.html', 'myItems': 'items.html', 'face-auth': 'face-auth.html', 'top-cards': 'top-cards.html',
}
const read = (file: string) => readFile(new URL(file, import.meta.url), 'utf8')

/** The service's own web pages, and what happens on them. */
export function webPages({ web, world }: Servers) {
  for (const [name, file] of Object.entries(pages)) web.get(`/h5/${name}`, async context => context.html(await read(file)))
  // `body` sets no content type by itself, so the script's type is given here.
  web.get('/h5/bridge.js', async context => context.body(await read('bridge.js'), 200, { 'Content-Type': 'text/javascript; charset=utf-8' }))
  for (const [name, advice] of Object.entries({ guide: startAdvice, fraud: fraudAdvice, hiring: hiringAdvice })) {
    web.get(`/h5/${name}`, context => context.html(advicePage(advice)))
  }
  web.get('/h5/project', context => {
    const project = world.projects.find(context.req.query('id') ?? '')
    return project ? context.html(advicePage(projectAdvice(project), String(project.id))) : context.notFound()
  })

  // Undefined when the query names nobody. The order then falls back on the first person, while
  // the card queries answer 0 for each card.
  const merchantIn = ({ req }: Context) => world.people.find(({ id }) => String(id) === req.query('merchant'))
  /** Begins an order, which the page then has paid. */
  web.post('/h5/top-cards', context => {
    const merchant = merchantIn(context) ?? world.people[0]!
    // Only the first offer for the key counts; without one, the answer is 404 before an order
    // exists.
    const [offer] = offersFor(context.req.query('itemKey'))
    if (!offer) return context.notFound()
    const { key, name, price } = offer
    // The callback reads `order`, which has its value only after `open` has returned, so it must
    // not run within that call.
    const order = world.orders.open({ person: merchant, what: 'shop', title: name, platform: 'wechat', amount: price }, () => sellCard(world, merchant, key, order.orderNo))
    return context.json({ orderNo: order.orderNo, payForm: payForm(order) })
  })
  web.get('/h5/top-cards/offers', context => {
    const merchant = merchantIn(context)
    return context.json(offersFor(context.req.query('itemKey')).map(offer => ({ ...offer, held: merchant ? world.ledger.of('merchant', merchant).holds(offer.key) : 0 })))
  })
  web.get('/h5/myItems/cards', context => {
    const merchant = merchantIn(context)
    // Keyed by the card's name, not its key: two cards of the same name would become one entry.
    const held = Object.entries(cards).map(([key, name]) => [name, merchant ? world.ledger.of('merchant', merchant).holds(key as Holding) : 0])
    return context.json(Object.fromEntries(held))
  })
}
