import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { accounts } from './accounts'
import { appServices } from './app-services'
import { blacklist } from './blacklist'
import { chatSearch } from './chat-search'
import { chats } from './chat/endpoints'
import { documents } from './documents'
import { endpoints } from './endpoint'
import { files } from './im/files'
import { mainFrame } from './main-frame'
import { notices } from './notices'
import { phoneServices } from './phone/phone-services'
import { phrases } from './phrases'
import { pictures } from './pictures'
import { applications } from './projects/apply'
import { projects } from './projects/endpoints'
import { pushCards } from './push-cards'
import { uploads } from './uploads'
import { webPages } from './web/web-pages'
import { World } from './world'

/** Every server and cloud that the app talks to, in one web application. */
export function createSandbox(world = new World()) {
  const app = new Hono()
  app.use(async (context, next) => {
    world.log.push(`${context.req.method} ${context.req.path}`)
    await next()
  })
  const phones = phoneServices(app, world)
  const user = endpoints(app.basePath('/api') as unknown as Hono, world)
  const merchant = endpoints(app.basePath('/merchant-api') as unknown as Hono, world)
  accounts(user, merchant)
  appServices(user)
  mainFrame(user, merchant)
  projects(user)
  applications(user)
  chatSearch(user, merchant)
  notices(user, merchant)
  blacklist(user, merchant)
  pushCards(user)
  phrases(user, merchant)
  chats(user, merchant)
  documents(app)
  webPages(app, user, merchant, world)
  pictures(app, world)
  uploads(app, user, merchant)
  files(app)
  app.use('/sandbox/media/*', serveStatic({}))
  app.post('/api/all/appLog', context => context.body(null, 204))
  return { app, world, phones }
}

