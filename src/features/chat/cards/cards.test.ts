/*
 * Feeds custom messages through `userCard` and `merchantCard` and compares which view each picks,
 * where it stands and what the card holds. `messageOf` builds a message with just the fields
 * needed here, and `told` reduces a choice to plain values. The tests share one app, so their
 * order counts: the first table expects contacts to show without consent, and the second switches
 * the consent on.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Component } from 'vue'
import { locator } from '@/core/locator'
import { ElemType, type ImMessage } from '@/platform/sdks/im'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { startApp, stopServers } from '@/testing/start-app'
import type { ChatDetailController } from '../user/chat-detail-controller'
import { merchantCard } from './merchant-card'
import { userCard } from './user-card'

/**
 * A string goes in as it is, which lets a row hold broken JSON or a number that `JSON.stringify`
 * couldn't write exactly.
 */
const messageOf = (custom: unknown, localCustomData = '') =>
  ({ elemType: ElemType.custom, custom: typeof custom === 'string' ? custom : JSON.stringify(custom), localCustomData }) as ImMessage

/** The view's name and place, and what its card says. */
function told(choice: ReturnType<typeof userCard>) {
  // `undefined` and "hidden" have no view to name and pass through.
  if (typeof choice !== 'object') return choice
  const { view, place, props = {} } = choice
  return [nameOf(view), place, 'card' in props ? props.card : undefined]
}
/**
 * Single-file components carry their file's name in `__name`, which the `Component` type doesn't
 * declare, hence the cast.
 */
const nameOf = (view: Component) => (view as { __name: string }).__name

beforeAll(() => startApp())
afterAll(stopServers)

/**
 * This id is 2^53 + 1, the first whole number that a JavaScript number can't hold: read as one it
 * becomes 9007199254740992. An unchanged id shows that it was kept as text.
 */
const project = { bizId: '9007199254740993', bizTitle: '咖啡店店员', bizDesc: '周末' }
const projectCard = { jobId: '9007199254740993', title: '咖啡店店员', description: '周末', msgTitle: '', msgDesc: '' }
/**
 * A number and a null: the reader turns 123 into "123" and null into an empty text.
 */
const contact = { bizTitle: 'wechat', bizData: 123, msgTitle: null }
const contactCard = { bizTitle: 'wechat', bizData: '123', msgTitle: '' }
const application = { jobTitle: '', salary: '', employerName: '', employerAvatar: '', isVerified: false, status: 'success', failReason: '' }
const nothing = { bizId: '', bizDesc: '', msgTitle: '' }

// Each row gives a custom message, then what a user and what a merchant sees. The types 1 and "1"
// take the same branch. The sides differ where `data` is missing: for types 2 and 4 the merchant
// gets a card of empty texts, the user none.
test.each<[string, unknown, unknown, unknown]>([
  ['a recommended project', { type: 1, data: project }, ['ProjectMessageCard', 'peer', projectCard], ['ProjectMessageCard', 'sender', projectCard]],
  ['a long id', '{"type":"push_card","data":{"bizId":9007199254740993,"bizTitle":"咖啡店店员","bizDesc":"周末"}}',
    ['ProjectMessageCard', 'peer', projectCard], ['ProjectMessageCard', 'sender', projectCard]],
  ['a project without its data', { type: 'push_card' }, undefined, undefined],
  ['a title that is no text', { type: '1', data: { bizTitle: 7 } }, undefined, undefined],
  ['a job', { type: 'job_card', jobId: '9007199254740993', title: '咖啡店店员', description: '周末' },
    ['ProjectMessageCard', 'peer', projectCard], ['ProjectMessageCard', 'sender', projectCard]],
  ['a contact', { type: 2, data: contact }, ['ContactInfoCard', 'peer', contactCard], ['MerchantContactSharedCard', 'centre', contactCard]],
  ['a contact without its data', { type: '2' }, undefined, ['MerchantContactSharedCard', 'centre', { bizTitle: '', bizData: '', msgTitle: '' }]],
  ['an application', { type: '3', data: project }, ['AppliedCard', 'peer', projectCard], ['UserAppliedNotice', 'centre', undefined]],
  ['an app', { type: '4', data: {} }, ['AppDownloadCard', 'sender', nothing], ['AppDownloadCard', 'sender', nothing]],
  ['an app without its data', { type: '4' }, undefined, ['AppDownloadCard', 'sender', nothing]],
  ['an app of another kind', { type: 'one_key_install', data: {} }, ['AppDownloadCard', 'sender', nothing], undefined],
  ['a hidden contact', { type: 'contact_card', contactInfo: 'a' },
    ['GetContactCard', 'peer', { tip: '点击下方按钮获取商家联系方式', contactInfo: 'a' }],
    ['GetContactCard', 'sender', { tip: '点击下方按钮获取商家联系方式', contactInfo: 'a' }]],
  ['a result', { type: 'application_card' }, ['ApplicationCard', 'peer', application], ['ApplicationCard', 'sender', application]],
  ['a salary that is no text', { type: 'application_card', salary: 25 }, undefined, undefined],
  ["a user's contact", { type: 'CONTACT_CARD', data: { phone: 13800138000 } }, undefined,
    ['MerchantContactDetailsCard', 'centre', { msgTitle: '', phone: '13800138000', qrCodes: '' }]],
  ['an unknown kind', { type: '99', data: {} }, undefined, undefined],
  ['no object', '[1]', undefined, undefined],
  ['broken JSON', '{"type":', undefined, undefined],
])('%s, as users and merchants see it', (_, custom, forUser, forMerchant) => {
  // One message object serves both functions, as each keeps its own record of choices.
  const message = messageOf(custom)
  expect([told(userCard(message, {} as ChatDetailController)), told(merchantCard(message))]).toEqual([forUser, forMerchant])
})

// Each row gives the chat's consent, the data noted on the message and the outcome. An unknown
// consent hides the contact, while a refused one offers the exchange; a rejection noted on the
// message outweighs a consent of true.
test.each([
  [undefined, {}, 'hidden'],
  [false, {}, 'ContactExchangeCard'],
  [true, {}, 'ContactInfoCard'],
  [true, { contact_rejected: true }, 'ContactExchangeCard'],
])('where users are asked first, with a consent of %s and %j noted on it a contact is %s', (contactConsent, noted, shown) => {
  // Stays set in the shared app for whatever runs afterwards.
  locator.get(DeviceConfigService).config = { imContactConsentSwitch: 1 } as DeviceConfigService['config']
  const choice = userCard(messageOf({ type: '2', data: contact }, JSON.stringify(noted)), { contactConsent } as ChatDetailController)
  expect(typeof choice === 'object' ? nameOf(choice.view) : choice).toBe(shown)
})
