/*
 * Plays the sandbox's task centre as a person would, request by request, and checks what it
 * answers against the coins that reach the ledger. Each test opens a sandbox of its own and works
 * with helpers bound to one person. Waiting is done by moving the clock, as only Date is faked and
 * promises and timers run as usual. The helper that counts earnings remembers its last reading, so
 * when it is called matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { caller } from '../caller'
import { createSandbox } from '../sandbox'
import { dateText } from '../time-text'

// Noon on Wednesday, 4 March 2026, as months count from 0. The dates in the sign-in test depend on
// it.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 4, 12) }))
afterEach(() => void vi.useRealTimers())
const pass = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

/**
 * The paths whose requests have to be encrypted. The helper below picks the encryption by this
 * list, and the last test goes through it.
 */
const encrypted = [
  'task-events/acquire', 'task-events/claim', 'task-events/exchange', 'task-center/flip-card/exchange', 'task-center/save-gold-coins/exchange',
]

/** 小满, or whoever else, in the task centre. */
function open(sandbox = createSandbox(), who = 0) {
  const person = sandbox.world.people[who]!
  const ask = caller(sandbox, person, 'user')
  const look = async (path: string) => (await ask('GET', `/activity/task-center/${path}`)).data
  const act = (path: string, body: object = {}) =>
    ask('POST', `/activity/${path}`, { clientRequestId: 'request', ...body }, { encrypt: encrypted.includes(path) })
  const acquire = async (taskCode: string, more: object = {}) => (await act('task-events/acquire', { taskCode, ...more })).data
  const claim = (exchangeCode: string, more: object = {}) => act('task-events/claim', { exchangeCode, ...more })
  /** How many coins have come since it was last asked. */
  const account = sandbox.world.ledger.of('user', person)
  // Starts at what the account already holds, so that the first reading counts just what the test
  // brought.
  let seen = account.holds('coin')
  const earned = () => {
    const before = seen
    return (seen = account.holds('coin')) - before
  }
  const control = async (act: string) => {
    const body = JSON.stringify({ coins: { phone: person.phone, act } })
    return (await sandbox.app.request('/sandbox/control', { method: 'POST', body })).json()
  }
  return { sandbox, ask, look, act, acquire, claim, earned, control }
}

test('a code pays once, for its own task, and only the one who has it', async () => {
  const { sandbox, acquire, claim, earned } = open()
  const { exchangeCode, goldCoins } = await acquire('WATCH_AD')
  // Neither a stranger nor a wrong task uses the code up, for it still pays afterwards.
  expect(await open(sandbox, 1).claim(exchangeCode)).toMatchObject({ msg: '兑换码无效' })
  expect(await claim(exchangeCode, { taskCode: 'CLEAN_CACHE' })).toMatchObject({ msg: '兑换码无效' })
  expect(await claim(exchangeCode, { taskCode: 'WATCH_AD' })).toMatchObject({ code: 200, data: { goldCoins } })
  // A claim that is repeated gets the same answer again, but the coins below show that it paid
  // once.
  expect(await claim(exchangeCode)).toMatchObject({ code: 200, data: { goldCoins } })
  expect(earned()).toBe(goldCoins)

  const late = await acquire('WATCH_AD')
  // A second past ten minutes, and the code is refused.
  pass(601)
  expect(await claim(late.exchangeCode)).toMatchObject({ msg: '兑换码已过期' })
  expect(earned()).toBe(0)
})

test('no task gives more than it says, however many codes somebody has', async () => {
  const { acquire, act, claim, earned, control } = open()
  // Both codes are fetched before either is claimed, so the limit has to hold at the claim as
  // well, not just when a code is given out.
  const codes = [await acquire('CLEAN_CACHE'), await acquire('CLEAN_CACHE')]
  expect(await claim(codes[0].exchangeCode)).toMatchObject({ code: 200 })
  expect(await claim(codes[1].exchangeCode)).toMatchObject({ msg: '今日次数已用完，明天再来' })
  expect(await act('task-events/acquire', { taskCode: 'CLEAN_CACHE' })).toMatchObject({ msg: '今日次数已用完，明天再来' })

  const chests = [await acquire('TREASURE_CHEST'), await acquire('TREASURE_CHEST')]
  expect(await claim(chests[0].exchangeCode)).toMatchObject({ code: 200 })
  expect(await claim(chests[1].exchangeCode)).toMatchObject({ msg: '冷却中，请90秒后再来' })
  expect(earned()).toBe(codes[0].goldCoins + chests[0].goldCoins)
  // Ends the cooldown without the wait. The code refused a moment ago is still good and pays now.
  await control('ready')
  expect(await claim(chests[1].exchangeCode)).toMatchObject({ code: 200 })
  await control('newDay')
  expect(await acquire('CLEAN_CACHE')).toMatchObject({ goldCoins: codes[0].goldCoins })
})

test('each day of the week has a slot for coming and one more, and a missed day can be made up', async () => {
  const { look, act, acquire, claim, earned } = open()
  const slots = async () => (await look('sign-in/progress')).days.map(({ firstSlot, secondSlot }: any) => `${firstSlot} ${secondSlot}`)
  const signed = 'signed signed'
  const locked = 'locked locked'
  // The week runs from Sunday, 1 March. Monday was missed and can be made up, Tuesday lacks its
  // second slot, Wednesday is today with its first slot open, and the days to come are locked.
  expect(await slots()).toEqual([signed, 'available locked', 'signed available', 'available locked', locked, locked, locked])

  const ask = (scene: string, date?: string) => act('task-events/acquire', { taskCode: 'SIGN_IN', scene, ...date && { extParams: { date } } })
  // Refused in turn: today's second slot before the first, a day to come, a missed day without
  // making it up, making up a day already signed, making up today, and a day of the week before.
  for (const [scene, date] of [['SECOND'], ['NORMAL', '2026-03-05'], ['NORMAL', '2026-03-02'], ['MAKEUP', '2026-03-03'], ['MAKEUP', '2026-03-04'], ['SECOND', '2026-02-28']] as const) {
    // Scene and date stand in the comparison so that a failure names its case.
    expect([scene, date, await ask(scene, date)]).toMatchObject([scene, date, { code: 7205 }])
  }
  let sum = 0
  // The order counts: a second slot opens once the first of its day is signed, so Monday is made
  // up before its second slot is asked for.
  for (const [scene, date] of [['NORMAL', '2026-03-04'], ['SECOND'], ['MAKEUP', '2026-03-02'], ['SECOND', '2026-03-02'], ['SECOND', '2026-03-03']] as const) {
    const { exchangeCode, goldCoins } = await acquire('SIGN_IN', { scene, ...date && { extParams: { date } } })
    expect(await claim(exchangeCode, { taskCode: 'SIGN_IN' })).toMatchObject({ code: 200 })
    sum += goldCoins
  }
  expect([await slots(), earned()]).toEqual([[signed, signed, signed, signed, locked, locked, locked], sum])
  // Four days on it is Sunday, 8 March, and a new week begins with today in its first place.
  pass(4 * 86_400)
  expect(await look('sign-in/progress')).toMatchObject({ days: { 0: { dayOfWeek: 1, date: dateText(), firstSlot: 'available' } } })
})

test('six cards make a number, which is paid once', async () => {
  const { look, act, earned } = open()
  const flip = async (position: number) => act('task-center/flip-card', { position })
  // With no card turned there is nothing to exchange, and the second card can't come before the
  // first.
  expect([await act('task-center/flip-card/exchange'), await flip(2)]).toMatchObject([{ code: 7209 }, { code: 7209 }])
  let sum = 0
  for (const position of [1, 2, 3, 4, 5, 6]) {
    const { data } = await flip(position)
    // Each card is a digit, the units first: a 7 at position 3 has the multiplier 100 and is worth
    // 700.
    expect(data).toMatchObject({ position, multiplier: 10 ** (position - 1), reward: data.value * data.multiplier, currentCount: position, completed: position === 6 })
    // Turning the same card again shows the same digit and draws no new one.
    expect((await flip(position)).data).toEqual(data)
    sum += data.reward
  }
  await act('task-center/flip-card/exchange')
  // The second exchange adds nothing, as the sum below shows.
  await act('task-center/flip-card/exchange')
  expect(earned()).toBe(sum)
  const { digits, cycleSort } = await look('flip-card/progress')
  expect([digits.some(({ flipped }: any) => flipped), cycleSort]).toEqual([false, 2])

  // A single card is enough to close a round here. Were one still open, turning its first card
  // again would repeat the answer instead of being refused, so a day has five rounds.
  for (let cycle = 2; cycle <= 5; cycle++) {
    await flip(1)
    await act('task-center/flip-card/exchange')
  }
  expect(await flip(1)).toMatchObject({ msg: '今日次数已用完，明天再来' })
})

test('the piggy bank pays when it is full', async () => {
  const { ask, look, act, claim, earned } = open()
  const save = () => ask('POST', '/activity/task-center/save-gold-coins', {})
  const empty = () => act('task-center/save-gold-coins/exchange')
  expect(await empty()).toMatchObject({ msg: '存钱罐还没有存满' })
  // The bank begins with 12 of 15, so three savings fill it.
  for (const currentCount of [13, 14, 15]) expect((await save()).data).toMatchObject({ currentCount, totalCount: 15, cycleSort: 1, goldCoins: 50 })
  expect(await save()).toMatchObject({ msg: '存钱罐已满，请先领取' })
  // Reads the count and drops it, so that what saving brought isn't taken for the payout.
  earned()
  // Two codes for the same full bank: the first claim empties it, and the second then has nothing
  // to pay from.
  const [first, second] = [(await empty()).data, (await empty()).data]
  expect(await claim(first.exchangeCode, { taskCode: 'SAVE_GOLD_COINS' })).toMatchObject({ code: 200 })
  expect(await claim(second.exchangeCode, { taskCode: 'SAVE_GOLD_COINS' })).toMatchObject({ code: 7208 })
  expect([earned(), await look('save-gold-coins/progress')]).toMatchObject([first.goldCoins, { currentCount: 0, cycleSort: 2 }])
})

test('a shower pays twice, and the next one waits', async () => {
  const { act, acquire, claim, earned } = open()
  // One shower gives two codes, the normal one first and then the second.
  const shower = async () => [await acquire('RED_PACKET_RAIN', { scene: 'normal' }), await acquire('RED_PACKET_RAIN', { scene: 'second' })]
  const [left, codes] = [await shower(), await shower()]                   // the first time, the person leaves before the end
  for (const { exchangeCode } of codes) expect(await claim(exchangeCode)).toMatchObject({ code: 200 })
  // The later shower has taken the place of the one left early, whose codes pay nothing.
  for (const { exchangeCode } of left) expect(await claim(exchangeCode)).toMatchObject({ code: 7206 })
  expect(earned()).toBe(codes[0].goldCoins + codes[1].goldCoins)
  expect(await act('task-events/acquire', { taskCode: 'RED_PACKET_RAIN', scene: 'normal' })).toMatchObject({ code: 7204 })
  pass(90)
  expect(await shower()).toMatchObject([{ goldCoins: expect.any(Number) }, { goldCoins: expect.any(Number) }])
})

test('eight cups a day, one after the other, and each pays once more', async () => {
  const { look, act, earned } = open()
  const cups = async () => (await look('water/home')).cups.map(({ status }: any) => status)
  // With the two cups named in each expectation this makes eight.
  const locked = Array(6).fill('LOCKED')
  const again = () => act('task-center/water/claim-again')
  // Nothing has been drunk yet, so there is nothing to claim again.
  expect([await cups(), await again()]).toMatchObject([['AVAILABLE', 'LOCKED', ...locked], { code: 7207 }])
  expect((await act('task-center/water/drink')).data).toMatchObject({ goldCoins: 30, claimAgainAvailable: true })
  expect([await cups(), await act('task-center/water/drink')]).toMatchObject([['DRUNK', 'COOLDOWN', ...locked], { code: 7204 }])
  pass(45)
  // The entries are awaited from left to right: the first claim pays, the next is refused, and the
  // cups are read after both.
  expect([(await again()).data, await again(), await cups()]).toMatchObject([{ goldCoins: 50, claimAgainAvailable: false }, { code: 7207 }, ['FULLY_CLAIMED', 'AVAILABLE', ...locked]])
  // 30 for drinking and 50 for the second claim.
  expect(earned()).toBe(80)
})

test('a bubble pays once, and after a while there is another', async () => {
  const { look, act, earned } = open()
  const ids = async () => (await look('bubbles-watch-ad')).tasks.map(({ id }: any) => id)
  const all = await ids()
  const take = () => act('task-events/exchange', { logId: all[1] })
  const { data: { rewardItems: [{ amount }] } } = await take()
  // A bubble once taken is no longer found, and the others keep their order.
  expect([await take(), await ids(), earned()]).toMatchObject([{ code: 404 }, all.filter((id: number) => id !== all[1]), amount])
  pass(120)
  // The new bubble has an id that none had before, and stands where the taken one stood.
  expect(await ids()).toEqual([all[0], expect.not.toBeOneOf(all), ...all.slice(2)])
})

test.each([
  ...encrypted.map(path => [`/activity/${path}`, true] as const), ['/app/auth/invitation/ulink-launch', true],
  ['/activity/task-center/flip-card', false], ['/activity/task-center/save-gold-coins', false], ['/activity/task-center/water/drink', false],
] as const)('%s comes encrypted: %s', async (path, isEncrypted) => {
  const { ask } = open()
  // The empty body may be refused for other reasons. 7103 alone tells that the encryption was
  // wrong, so other codes count as passed.
  const isRefused = async (encrypt: boolean) => (await ask('POST', path, {}, { encrypt })).code === 7103
  expect([await isRefused(isEncrypted), await isRefused(!isEncrypted)]).toEqual([false, true])
})
