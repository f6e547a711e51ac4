import type { Hono } from 'hono'
import { readFile } from 'node:fs/promises'
import { fraudAdvice, hiringAdvice, startAdvice } from '../drawings/advice'
import type { endpoints } from '../endpoint'
import { projectAdvice } from '../projects/cards'
import { Refusal } from '../refusal'
import type { World } from '../world'
import { advicePage } from './advice-page'

const pages: Record<string, string> = { commands: 'commands.html', myItems: 'items.html', 'face-auth': 'face-auth.html', 'top-cards': 'top-cards.html' }
const read = (file: string) => readFile(new URL(file, import.meta.url), 'utf8')

/** The service's own web pages, and what their calls to the app lead to. */
export function webPages(app: Hono, user: ReturnType<typeof endpoints>, merchant: ReturnType<typeof endpoints>, world: World) {
  for (const [name, file] of Object.entries(pages)) app.get(`/h5/${name}`, async context => context.html(await read(file)))
  app.get('/h5/bridge.js', async context => context.body(await read('bridge.js'), 200, { 'Content-Type': 'text/javascript; charset=utf-8' }))
  for (const [name, advice] of Object.entries({ guide: startAdvice, fraud: fraudAdvice, hiring: hiringAdvice })) {
    app.get(`/h5/${name}`, context => context.html(advicePage(advice)))
  }
  app.get('/h5/project', context => {
    const project = world.projects.find(context.req.query('id') ?? '')
    return project ? context.html(advicePage(projectAdvice(project), String(project.id))) : context.notFound()
  })

  // The face verification's provider tells the back end first, and then sends the merchant back to the app.
  app.post('/h5/face-auth', context => {
    world.verifiedFaces.add(Number(context.req.query('merchant')))
    return context.body(null, 204)
  })
  app.post('/h5/top-cards', context => {
    for (const project of world.projects.of(context.req.query('merchant') ?? '')) delete project.deductionType
    return context.body(null, 204)
  })
  const faceAuthStatus = (id: number) => Number(world.verifiedFaces.has(id))
  merchant('GET', '/merchant/auth/face-auth/query', { as: 'merchant' }, ({ me }) => ({ faceAuthStatus: faceAuthStatus(me.id) }))
  merchant('GET', '/merchant/auth/face-status', { as: 'merchant' }, ({ me }) => ({ faceAuthStatus: faceAuthStatus(me.id), realName: me.name }))

  merchant('GET', '/merchant/recharge/query-pay', { as: 'merchant', query: { orderNo: 'text' } }, ({ query }) => ({
    result: query.orderNo!.startsWith('order-') ? 'success' : 'waiting',
  }))
  user('POST', '/activity/task-events/acquire', { as: 'user', body: { taskCode: 'text', clientRequestId: 'text' } }, ({ body }) => ({
    exchangeCode: `${body.taskCode}-1`,
  }))
  user('POST', '/activity/task-events/claim', { as: 'user', body: { exchangeCode: 'text', clientRequestId: 'text' } }, ({ body }) => {
    if (!body.exchangeCode.endsWith('-1')) throw new Refusal(7001, '兑换码无效')
    return { coins: 20 }
  })
}
