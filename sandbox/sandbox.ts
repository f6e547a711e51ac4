/*
 * Builds the sandbox's single web application around one `World`, which holds the state its parts
 * share. Each subject gets the same set of tools and adds its routes to whichever it needs: the
 * user API, the merchant API, plain web pages or the control page. Nothing listens on a port here,
 * so tests can send requests straight to `app`.
 */
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { coinWallet } from './activity/coin-wallet'
import { activity } from './activity/endpoints'
import { payouts } from './activity/payouts'
import { applying } from './applications/apply'
import { received } from './applications/received'
import { contactRecords } from './applications/records'
import { searching } from './applications/search'
import { complaints } from './complaints/endpoints'
import { documents } from './configuration/documents'
import { configuration } from './configuration/endpoints'
import { conversations } from './conversations/endpoints'
import { phrases } from './conversations/phrases'
import { customers } from './customers/endpoints'
import { endpoints } from './endpoint'
import { help } from './help/endpoints'
import { files } from './im/files'
import { messages } from './im/messages'
import { money } from './money/endpoints'
import { fees } from './money/fees'
import { merchantCards } from './money/merchant-cards'
import { recharge } from './money/recharge'
import { wallet } from './money/wallet'
import { notices } from './notices/endpoints'
import { blacklist } from './people/blacklist'
import { faceAuth } from './people/face-auth'
import { login } from './people/login'
import { ownAccount } from './people/own-account'
import { profiles } from './people/profiles'
import { phoneServices } from './phone/phone-services'
import { pictures } from './pictures/pictures'
import { uploads } from './pictures/uploads'
import { projectCounts } from './projects/counts'
import { projects } from './projects/endpoints'
import { favourites } from './projects/favourites'
import { recommendations } from './projects/recommendations'
import { applicantsGet } from './publishing/contacts'
import { ownProjects } from './publishing/own-projects'
import { publishing } from './publishing/publish'
import { review } from './publishing/review'
import { coinPages } from './web/coins/coin-pages'
import { webPages } from './web/web-pages'
import { World } from './world'

/**
 * Called in this order. Hono tries routes in the order they were added, so where two paths overlap
 * the earlier subject answers.
 */
const subjects = [
  login, ownAccount, profiles, blacklist, projects, favourites, publishing, ownProjects, review, applicantsGet, recommendations, applying, received,
  contactRecords, searching, conversations, phrases, files, messages, money, fees, recharge, activity, coinWallet, payouts, notices, complaints, help,
  configuration, documents, pictures, uploads, webPages, merchantCards, projectCounts, faceAuth, wallet, customers, coinPages,
]

/** Every server and cloud that the app talks to, in one web application. */
export function createSandbox(world = new World()) {
  const app = new Hono()
  // Added before the routes, as Hono applies middleware to what is registered after it. The line
  // is written before the request is handled, so failed requests are in the log too.
  app.use(async (context, next) => {
    world.log.push(`${context.req.method} ${context.req.path}`)
    await next()
  })
  // Has to precede the loop, which passes `control` on to the subjects.
  const { phones, control } = phoneServices(app, world)
  // Both share the routes of `app` and differ in prefix: `/merchant/project/list` is reached at
  // `/merchant-api/merchant/project/list`.
  const [user, merchant] = ['/api', '/merchant-api'].map(base => endpoints(app.basePath(base) as unknown as Hono, world))
  for (const addTo of subjects) addTo({ user: user!, merchant: merchant!, web: app, control, world })
  // Without a root, files are looked up from the working directory, so the sandbox has to be
  // started where `sandbox/media` lies.
  app.use('/sandbox/media/*', serveStatic({}))
  app.post('/api/all/appLog', context => context.body(null, 204))
  return { app, world, phones }
}
