/*
 * Moves the person about the app at a page's request. navigateTo finds a way by its name; calling
 * it checks the parameters and gives back the step to take, which go runs only once comeTo has led
 * to the merchant side. Wrong parameters are therefore refused in the reply, while a later failure
 * is only logged.
 */
import { asInt } from '@/core/net/json-object'
import type { Given, PageArgs, PageName, PlainPageName } from '@/core/pages'
import { stack } from '@/core/stack'
import { log } from '@/core/utils/log'
import { merchantMain } from '@/features/merchant/merchant-main'
import { comeTo, visit } from '@/services/account/visit'
import { settings } from '@/settings'
import { refuse, type Command, type Params } from './command'

const merchantPages: Record<string, PlainPageName> = {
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

/** The ways that a page can send the person, by their names; all lead to the merchant side. */
const ways: Record<string, (params: Params) => () => unknown> = {
  publish: () => async () => (await merchantMain()).gate.choosePublishCategory(),
  main: () => () => stack.replaceAll('/merchant/main'),
  // Without a usable index the first tab, 0, is chosen.
  switchTab: params => async () => (await merchantMain()).changeTab(asInt(params.get('index')) ?? 0),
  ...Object.fromEntries(Object.entries(merchantPages).map(([name, route]) => [name, () => () => visitOnce(route)])),
  // The id is required in the outer function: inside the returned one a refusal would end in the
  // log and the page would be told of success.
  projectDetail: params => {
    const projectId = params.require('projectId')
    return () => visitOnce('/merchant/project/detail', { projectId })
  },
  complaintDetail: params => {
    const complaintId = params.require('complaintId')
    return () => visitOnce('/merchant/complaint/detail', complaintId)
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
    // Comes before the lookup, as it needs no merchant side.
    if (name === 'myItems') return openItems()
    if (!Object.hasOwn(ways, name)) refuse(`unknown page: ${name}`)
    // Not awaited, so the reply doesn't wait for a sign-in or a page to open.
    void go(ways[name]!(params.object('params')))
  },

  openWebView(params) {
    stack.open('/jsBridgeWebView', { url: params.require('url'), title: params.text('title') })
  },
} satisfies Record<string, Command>

async function go(way: () => unknown) {
  try {
    if (await comeTo('merchant')) await way()
  } catch (error) {
    log('[JSBridge] navigateTo error:', error)
  }
}

/**
 * Keeps a double tap from opening a page twice. Only the name is compared: with a project's detail
 * in front, a call for another project does nothing.
 */
export async function visitOnce<N extends PageName>(name: N, ...args: Given<PageArgs[N]>) {
  if (stack.route !== name) await visit(name, ...args)
}

function openItems() {
  // Only an /api at the very end is cut off: host/api gives host/h5/myItems.
  stack.open('/jsBridgeWebView', { url: `${settings.userApi.replace(/\/api$/, '')}/h5/myItems`, title: '我的道具' })
}
