import { locator } from '@/core/locator'
import { asInt } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { log } from '@/core/utils/log'
import { switchToMerchant } from '@/features/auth/identity-switch'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { isMerchantIdentity } from '@/services/account/identity'
import { settings } from '@/settings'
import { refuse, type Command, type Params } from './command'

const MAIN = '/merchant/main'

const merchantPages: Record<string, string> = {
  balance: '/merchant/balance',
  recharge: '/merchant/recharge',
  profile: '/merchant/profile',
  phrases: '/merchant/phrases',
  visitorList: '/merchant/visitor/list',
  complaintList: '/merchant/complaint/list',
  contact: '/merchant/contact',
  realNameVerification: '/merchant/realNameVerification',
  verificationResult: '/merchant/verification/result',
}

/** The ways that a page can send the person, by their names. */
const ways: Record<string, (params: Params) => () => unknown> = {
  publish: () => () => merchantMain().checkPublish(),
  main: () => () => stack.replaceAll(MAIN),
  switchTab: params => () => merchantMain().changeTab(asInt(params.get('index')) ?? 0),
  ...Object.fromEntries(Object.entries(merchantPages).map(([name, route]) => [name, () => () => openOnce(route)])),
  projectDetail: params => {
    const projectId = params.require('projectId')
    return () => openOnce('/merchant/project/detail', { projectId })
  },
  complaintDetail: params => {
    const complaintId = params.require('complaintId')
    return () => openOnce('/merchant/complaint/detail', { complaintId })
  },
}

/** The page itself, and others of the app. */
export const navigationCommands = {
  /** With any data it steps back in the page's own history first. */
  goBack(params, page) {
    if (params.isEmpty) page.leave()
    else page.stepBack()
  },

  getProjectInfo: (_params, page) => page.projectData ?? refuse('no project data'),

  navigateTo(params) {
    const name = params.require('page')
    if (name === 'myItems') return openItems()
    if (!Object.hasOwn(ways, name)) refuse(`unknown page: ${name}`)
    void go(ways[name]!(params.object('params')))
  },

  openWebView(params) {
    stack.open('/jsBridgeWebView', { url: params.require('url'), title: params.text('title') })
  },
} satisfies Record<string, Command>

/** All but one of these pages are the merchant side's, and work only there. */
async function go(way: () => unknown) {
  try {
    if (isMerchantIdentity() || await switchToMerchant()) await way()
  } catch (error) {
    log('[JSBridge] navigateTo error:', error)
  }
}

function merchantMain() {
  return locator.use(MerchantMainController, stack.layers.find(({ name }) => name === MAIN) ?? stack.replaceAll(MAIN))
}

export function openOnce(route: string, args?: Record<string, unknown>) {
  if (stack.route !== route) stack.open(route, args)
}

function openItems() {
  stack.open('/jsBridgeWebView', { url: `${settings.userApi.replace(/\/api$/, '')}/h5/myItems`, title: '我的道具' })
}
