/*
 * Plays both ends of a conversation to check what an application sets off: cards, contact
 * requests, permissions and the answers of accounts that nobody plays. `applied` makes a fresh
 * sandbox, submits one application and returns helpers that call as either side or read an
 * account's history. Tests that wait for answers log their windows in on the real clock, then fake
 * the timers and advance them by ten seconds.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ImMessage } from '@/platform/sdks/im'
import { Phone } from '@/testing/phone'
import { caller } from '../caller'
import { createSandbox } from '../sandbox'
import type { Identity, Person } from '../world'
import { playPublishers } from './publishers'

/**
 * A message without custom data gives a falsy value, which is how `cards` drops plain text.
 */
const typeOf = ({ custom }: ImMessage) => custom && JSON.parse(custom).type

/** 小满 has applied to one of 阿泽's projects. */
async function applied(projectId: number | string = 1001) {
  const sandbox = createSandbox()
  const { world, phones } = sandbox
  const [me, publisher, stranger] = world.people as [Person, Person, Person]
  const as = (person: Person, identity: Identity) => caller(sandbox, person, identity)
  const [user, merchant] = [as(me, 'user'), as(publisher, 'merchant')]
  /** What each side has got since, oldest first. */
  const cards = () => [['app_10001', 'mch_10002'], ['mch_10002', 'app_10001']].map(([own, other]) =>
    world.im.account(own!).history(other!, 20).map(typeOf).filter(Boolean).reverse())
  // `history` gives the newest first, hence the reversal. A message without text shows as its
  // type.
  const newest = (account: string, other: string, count: number) =>
    world.im.account(account).history(other, count).map(message => message.text ?? typeOf(message)).reverse()
  /** Opens a window for the account, which then writes. */
  async function play(account: string) {
    const im = new Phone(phones).im!
    await im.init(1, { onConnecting() {}, onConnectSuccess() {}, onConnectFailed() {}, onUserSigExpired() {} })
    await im.login(account, world.im.signature(account))
    return async (to: string, text: string) => im.send((await im.createMessage({ text })).data!, to)
  }
  const { data } = await user('POST', '/app/apply/submit', { projectId, source: '' })
  return { world, stranger, as, user, merchant, cards, newest, play, applyId: data.applyId }
}

afterEach(() => void vi.useRealTimers())

test('both sides see the application, and the publisher comes to the contact at once', async () => {
  const { world, merchant, cards, applyId } = await applied()
  expect(JSON.parse(world.im.account('mch_10002').history('app_10001', 1)[0]!.cloudCustomData)).toEqual({
    projectId: '1001', applyId: String(applyId), title: '周末书店店员',
  })
  // Asking twice must leave a single contact card.
  for (let tap = 0; tap < 2; tap++) await merchant('GET', `/merchant/apply/${applyId}/contact?appImUserId=app_10001`)
  expect(cards()).toEqual([['3', '2'], ['3', '2', 'CONTACT_CARD']])
})

test('a user who must be asked decides when their contact is seen', async () => {
  const { world, user, merchant, cards } = await applied()
  world.config.imContactConsentSwitch = 1
  const ask = () => merchant('GET', '/merchant/customer/unlock-contact/10001?appImUserId=app_10001')
  const consent = async () => (await user('GET', '/app/im/contact-consent/status?imUserId=mch_10002')).data.status
  // Two separate requests, made in this order: the first is accepted, the second is told that it
  // has just asked.
  expect([(await ask()).code, (await ask()).msg]).toEqual([200, '刚刚已经请求过了'])
  expect([await consent(), ...cards()]).toEqual([0, ['3', '2'], ['3', '2']])
  // With a message of the user in between, the next request brings a second '2' card. Agreeing
  // twice still sends one contact card.
  world.im.send('app_10001', 'mch_10002', '为什么要联系方式？')
  await ask()
  for (let tap = 0; tap < 2; tap++) await user('POST', '/app/im/contact-consent/status', { imUserId: 'mch_10002', status: 1 })
  expect([await consent(), ...cards()]).toEqual([1, ['3', '2', '2'], ['3', '2', '2', 'CONTACT_CARD']])
  // Consent counts for one publisher: agreeing with mch_10002 leaves mch_10025 at 0.
  expect((await user('GET', '/app/im/contact-consent/status?imUserId=mch_10025')).data.status).toBe(0)
})

test('an application is open to its two sides only', async () => {
  const { world, as, stranger, user, merchant, cards, applyId } = await applied()
  const [otherUser, otherMerchant] = [as(stranger, 'user'), as(stranger, 'merchant')]
  const contact = `/merchant/apply/${applyId}/contact?appImUserId=`
  // `Promise.all` keeps the order of the calls, so each code below belongs to the call in the same
  // place. What isn't one's own looks missing, 404. The two 403s are contacts refused: to a
  // merchant who isn't the publisher, and for app_10003, who isn't the applicant.
  const codes = await Promise.all([
    otherUser('GET', `/app/apply/send-media-visible?applyId=${applyId}`),
    otherMerchant('GET', `/merchant/apply/${applyId}/user-info`),
    otherMerchant('GET', `/merchant/apply/${applyId}/media-visible`),
    otherMerchant('POST', `/merchant/apply/${applyId}/mark-reply`),
    otherMerchant('GET', `${contact}app_10001`),
    otherMerchant('GET', '/merchant/customer/unlock-contact/10001?appImUserId=app_10001'),
    otherMerchant('GET', '/merchant/project/1001'),
    merchant('GET', `${contact}app_10003`),
    user('GET', '/app/apply/send-media-visible?applyId=1'),
  ])
  expect(codes.map(({ code }) => code)).toEqual([404, 404, 404, 404, 404, 403, 404, 403, 404])

  world.im.account('app_10001').blocked.add('mch_10002')
  expect(await merchant('GET', `${contact}app_10001`)).toMatchObject({ code: 403, msg: '对方暂时不接收你的消息' })
  // None of the refused calls has left a card: only the '3' of the application is there.
  expect(cards()).toEqual([['3'], ['3']])
})

// The values are the project, its `deductionType` and whether the publisher may. All permissions
// move together with the last, and the contact call has to agree with them.
test.each([[1001, 2, true], [1004, 1, false]])('the publisher of project %i may do what is paid for', async (projectId, deductionType, may) => {
  const { user, merchant, applyId } = await applied(projectId)
  expect((await merchant('GET', `/merchant/project/${projectId}`)).data.project.deductionType).toBe(deductionType)
  expect((await merchant('GET', `/merchant/apply/${applyId}/media-visible`)).data).toEqual({
    imageVisible: may, videoVisible: may, canSendImage: may, canSendVideo: may, canGetContact: may,
  })
  expect((await user('GET', `/app/apply/send-media-visible?applyId=${applyId}`)).data).toEqual({ imageVisible: may, videoVisible: may })
  expect((await merchant('GET', `/merchant/apply/${applyId}/contact?appImUserId=app_10001`)).code).toBe(may ? 200 : 403)
})

test('many applications are asked after at once, and one project that is gone spoils nothing', async () => {
  const { world: { projects: { trial } }, user } = await applied()
  // The rejected project still gets a status and its reason. The one that is gone and 'x' get
  // none, without failing the batch.
  const { data } = await user('POST', '/app/apply/status/batch', { projectIds: [1001, 1002, trial.rejected.id, trial.gone.id, 'x'] })
  expect(data).toEqual({
    1001: { status: 1, mchImAccount: 'mch_10002' }, 1002: { status: 2 }, [trial.rejected.id]: { status: 0, failMessage: trial.rejected.failMessage },
  })
})

test('whoever is alone finds a living chat on both sides', async () => {
  const { world, user, newest, play } = await applied()
  playPublishers(world)
  const write = await play('app_10001')
  vi.useFakeTimers()
  await user('POST', '/app/apply/submit', { projectId: 1002, source: '' })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(newest('app_10001', 'mch_10002', 3)).toEqual(['3', expect.stringContaining('猫咪临时保姆'), '2'])
  await write('mch_10025', '怎么加你微信？')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(newest('app_10001', 'mch_10025', 2)).toEqual([expect.any(String), '2'])

  // The second window, too, is opened on the real clock before time is faked again.
  vi.useRealTimers()
  const ask = await play('mch_10025')
  world.config.imContactConsentSwitch = 1
  vi.useFakeTimers()
  await ask('app_10003', '周末方便吗？')
  // Accounts count from 10001, so index 24 is mch_10025 and index 3 is app_10004.
  world.contacts.exchange(world.people[24]!, world.people[3]!)
  await vi.advanceTimersByTimeAsync(10_000)
  // '方便' fits the applicants' rule for times, which stands before the one for question marks and
  // so gives the answer.
  expect(newest('mch_10025', 'app_10003', 2)).toEqual(['周末方便吗？', '周末两天都可以，平时下班后也行'])
  expect(newest('mch_10025', 'app_10004', 3)).toEqual(['2', expect.any(String), 'CONTACT_CARD'])
})

test('whoever writes on gets one answer to all of it, and the contact that was on its way', async () => {
  const { world, newest, play } = await applied()
  playPublishers(world)
  world.config.imContactConsentSwitch = 1
  const write = await play('mch_10002')
  vi.useFakeTimers()
  // The request is already open when the three messages come, so their one answer gives the number
  // and the card follows.
  world.contacts.exchange(world.people[1]!, world.people[0]!)
  for (const text of ['电话多少？', '喂', '人呢']) await write('app_10001', text)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(newest('mch_10002', 'app_10001', 3)).toEqual(['人呢', '可以，我的电话是 13800138000，微信同号', 'CONTACT_CARD'])
  await write('app_10001', '在吗')
  await vi.advanceTimersByTimeAsync(10_000)
  await write('app_10001', '在吗')
  await vi.advanceTimersByTimeAsync(10_000)
  // Four messages but three texts: '在吗' twice, and two answers that differ. `answerTo` passes over
  // what has been said, so after '在的，您说' the next fit is '可以的，没问题'.
  expect(new Set(newest('mch_10002', 'app_10001', 4)).size).toBe(3)
})
