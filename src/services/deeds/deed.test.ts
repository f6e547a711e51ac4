/*
 * Exercises what becomes of a request whose answer is lost: it is written down, looked for again,
 * and then either counted as done or cleared for another try. The array done plays the back end,
 * and deeds judge by reading it before and after. Objects made under the one name 'test' share the
 * stored record, so a doubt left by one holds back the next. outwait passes the time in which a
 * request can still be under way, and isDown makes reading fail on demand.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { Completer } from '@/core/completer'
import { locator } from '@/core/locator'
import { ApiException } from '@/core/net/api-exception'
import { NoAnswerError } from '@/core/net/http'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { StorageUtil } from '@/core/storage/storage-util'
import BusyView from '@/core/ui/layers/BusyView.vue'
import { patience, whileWanted } from '@/core/ui/layers/while-busy'
import { outwait } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { AuthService } from '../account/auth-service'
import { Addition } from './addition'
import { Unsettled } from './answered'
import { Deed } from './deed'
import { kept } from './kept'

let app: Awaited<ReturnType<typeof startApp>>
/** What the back end has done. */
let done: string[]
beforeEach(async () => {
  // Comes first, so that a clock, storage or phone store mocked by the last case can't disturb the
  // new start.
  vi.restoreAllMocks()
  app = await startApp()
  await app.signIn()
  done = []
})
afterAll(stopServers)

/**
 * No refusal, so it leaves open whether the request was followed.
 */
const lost = () => { throw new NoAnswerError('no connection') }
/**
 * A fault with code 500 is doubted and checked by reading, unlike the plain refusals with code 1
 * further down.
 */
const fail = () => { throw new ApiException(500, '服务器开小差了') }
/** As another window or a restarted app would make it, too. */
const deed = (read = async () => done.length) => new Deed<string, number>('test', { read, wasDone: (before, now) => now > before, doubt: what => `“${what}”是否完成` })
/** What stands in the list that forms add to. */
const ids = async () => Object.keys(done)
/**
 * push returns the new length, so an answered deed resolves to a number; undefined tells that it
 * was found done without an answer.
 */
const send = (what: string) => async () => done.push(what)
const sendAndLose = (what: string, end = lost) => async () => {
  done.push(what)
  end()
}

test('a lost answer counts as soon as reading tells, and the same is not done again', async () => {
  // Reading goes from 0 to 1, which proves the deed although its answer is lost.
  expect(await deed().do('a', sendAndLose('a'))).toBeUndefined()
  let isDown = false
  const readable = () => deed(async () => isDown ? lost() : done.length)
  // isDown is set inside the request: the reading before it still works and the one after it
  // fails, so nobody can tell what happened.
  await expect(readable().do('b', async () => {
    isDown = true
    await sendAndLose('b')()
  })).rejects.toThrow(Unsettled)
  // Still unreadable, so the second try is rejected and sends nothing.
  await expect(readable().do('b', send('b'))).rejects.toThrow(Unsettled)
  isDown = false
  // Reading finds 2 where 1 stood before: b is done, send isn't called, and b stands there once.
  expect([await readable().do('b', send('b')), done]).toEqual([undefined, ['a', 'b']])
})

test('whoever wants something else after a lost answer first reads that the other was done', async () => {
  let isDown = false
  const doubtful = deed(async () => isDown ? lost() : done.length)
  await expect(doubtful.do('a', async () => {
    isDown = true
    await sendAndLose('a')()
  })).rejects.toThrow(Unsettled)
  isDown = false
  // The wish is not the one in doubt, so the success of 'a' must not pass for that of 'a!'. The
  // person is told, and nothing goes out.
  await expect(deed().do('a!', send('a!'))).rejects.toThrow('上一次提交的已经成功')
  expect(done).toEqual(['a'])
  // The news has been delivered, so the same wish now goes through.
  await deed().do('a!', send('a!'))
  expect(done).toEqual(['a', 'a!'])
})

test('a request that has done nothing holds back the next for as long as it can be under way; a refusal holds back none', async () => {
  await expect(deed().do('a', lost)).rejects.toThrow(Unsettled)
  // Reading shows nothing new, yet the first request may still arrive; sending now could do it
  // twice.
  await expect(deed().do('a', send('a'))).rejects.toThrow(Unsettled)
  outwait()
  await deed().do('a', send('a'))
  // A plain refusal reaches the caller unchanged and leaves no doubt behind, so b can follow at
  // once.
  await expect(deed().do('b', async () => { throw new ApiException(1, '不行') })).rejects.toThrow('不行')
  await deed().do('b', send('b'))
  expect(done).toEqual(['a', 'b'])
})

test.each([false, true])('a form adds no second time what another page has added since the last try (it was sent by then: %s)', async isSent => {
  // A line that is held up: whatever awaits it goes on when it is completed.
  const line = new Completer<void>()
  // With isSlow the first form already hangs while reading, so the second comes along before
  // anything has been sent.
  const form = (isSlow = false) => new Addition<string>('test', what => `“${what}”是否完成`, async () => {
    if (isSlow) await line.promise
    return ids()
  })
  const isAdded = form(!isSent).do('a', async () => {
    await line.promise
    done.push('a')
  })
  const second = form()
  await expect.poll(() => second.asked()).toHaveProperty('about', 'a')
  // An empty list as before shows that the first reading has ended, so this request is past it and
  // held up while sending.
  if (isSent) await expect.poll(() => second.asked()).toHaveProperty('before', [])
  await expect(second.do('a', send('a'))).rejects.toThrow(Unsettled)
  line.complete()
  await isAdded
  // By now a stands in the list. The blocked form learns this and doesn't send it again, hence
  // undefined and a single a.
  expect([await second.do('a', send('a')), done]).toEqual([undefined, ['a']])
  // Nothing is in doubt any more, so asking for the same is a new wish and adds a second a.
  await second.do('a', send('a'))
  expect(done).toEqual(['a', 'a'])
})

test('of two at the same moment one is done', async () => {
  // Neither waits for the other, so both want the one record. The states are sorted because it
  // doesn't matter which of them wins.
  const results = await Promise.allSettled([deed().do('a', send('a')), deed().do('b', send('b'))])
  expect([results.map(({ status }) => status).sort(), done.length]).toEqual([['fulfilled', 'rejected'], 1])
})

test('an answer that says "failed" may come after all was done; any other refusal stands', async () => {
  // The back end says 500, but reading shows one more than before, and that outweighs the answer.
  expect(await deed().do('a', sendAndLose('a', fail))).toBeUndefined()
  // Here nothing new stands there, so the error is passed on as it is and b is free to be sent.
  await expect(deed().do('b', async () => fail())).rejects.toThrow('服务器开小差了')
  await deed().do('b', send('b'))
  expect(done).toEqual(['a', 'b'])
})

test('a back end that fails at everything leaves open what was done, until it recovers', async () => {
  let isDown = false
  const doubtful = deed(async () => isDown ? fail() : done.length)
  await expect(doubtful.do('a', async () => {
    isDown = true
    await sendAndLose('a', fail)()
  })).rejects.toThrow(Unsettled)
  await expect(doubtful.do('a', send('a'))).rejects.toThrow(Unsettled)
  isDown = false
  expect([await doubtful.do('a', send('a')), done]).toEqual([undefined, ['a']])
})

test.each([0, null])('what an earlier version of the app has left in doubt is still in doubt (it had read %j)', async before => {
  // Puts a record ten minutes old (600,000 ms) straight into storage, without any request. Its age
  // alone settles nothing: as long as reading fails, it holds back the next deed.
  await (await kept('test')).change(() => ({ id: 'earlier', time: Date.now() - 600_000, about: 'a', before }))
  await expect(deed(lost).do('a', send('a'))).rejects.toThrow(Unsettled)
})

test.each([
  ['signed in', 'has failed', () => app.signIn(app.world.people[2]), new ApiException(500, '服务器开小差了'), 'a'],
  ['signed out', 'has refused', () => locator.get(AuthService).logout(), new ApiException(1, '不行'), undefined],
  ['signed out', 'is not heard any more', () => locator.get(AuthService).logout(), new NoAnswerError('no connection'), 'a'],
])('whoever has %s by the time that the back end %s hears of nothing that they have done, until they are back', async (_, __, change, error, inDoubt) => {
  // The person changes in the middle of the request, after the deed has been written down for the
  // first one.
  const ended = deed().do('a', async () => {
    await change()
    done.push('a')
    throw error
  })
  // Whoever is there now must not see the other's result, so each of the three errors ends as the
  // same Stopped.
  expect(await ended.catch(String)).toBe(String(new Stopped()))
  await app.signIn()
  // Back again, the first person finds their own record: the fault and the lost answer leave 'a'
  // in doubt, the refusal leaves nothing.
  expect((await deed().asked())?.about).toBe(inDoubt)
})

test('nothing goes out for whoever has gone while the phone was writing it down', async () => {
  const { setString } = StorageUtil
  // The first write passes as usual; during the second somebody else signs in, so the change
  // happens before the request would go out.
  vi.spyOn(StorageUtil, 'setString').mockImplementationOnce(setString).mockImplementationOnce(async (...written) => {
    await app.signIn(app.world.people[2])
    return setString(...written)
  })
  expect([await deed().do('a', send('a')).catch(String), done]).toEqual([String(new Stopped()), []])
})

test.each([
  ['lost answer', lost],
  ['fault', fail],
])('where the list can\'t be read, a form is sent all the same; a %s is up to the person then, once nothing can be under way', async (_, end) => {
  // Reading is refused each time, so there is no list to compare with and no deed can be proved by
  // it.
  const refuse = async () => { throw new ApiException(400, '每页太多') }
  const form = () => new Addition<string>('test', what => `“${what}”是否提交`, refuse)
  // An answer is enough: a is settled without any reading, so it doesn't stand in the way of b.
  await form().do('a', send('a'))
  // b has arrived, but neither the lost answer nor the fault can be checked against the list.
  await expect(form().do('b', sendAndLose('b', end))).rejects.toThrow('还不确定“b”是否提交，请稍后再试')
  await expect(form().do('c', send('c'))).rejects.toThrow('还不确定“b”是否提交，请稍后再试')
  outwait()
  // Declining sends nothing and keeps the doubt, so the question comes again; agreeing sends c.
  // That is why c stands there once.
  for (const goesOn of [false, true]) {
    const asked = form().do('c', send('c')).catch(() => {})
    await expect.poll(() => stack.top?.args.content).toContain('还不确定“b”是否提交')
    stack.top!.close(goesOn)
    await asked
  }
  expect(done).toEqual(['a', 'b', 'c'])
})

test('whoever doesn\'t wait while an earlier one is looked for is asked nothing; the next tap asks', async () => {
  const line = new Completer<void>()
  const form = new Addition<string>('test', String, () => line.promise.then(lost))
  await expect(new Addition<string>('test', String, lost).do('a', lost, [])).rejects.toThrow('还不确定a')
  outwait()
  // No patience, so BusyView need not be waited for.
  patience.ms = 0
  const tap = form.clearUp(whileWanted)
  await expect.poll(() => stack.top?.view).toBe(BusyView)
  // Going back gives up the tap while the reading still hangs on line.
  stack.top!.goBack()
  await expect(tap).rejects.toThrow(Stopped)
  line.complete()
  await quiet()
  // The reading has failed by now, which would raise the question; as nobody waits for it any
  // more, no layer may appear.
  expect(stack.layers).toEqual([])
  const next = form.clearUp(whileWanted)
  await expect.poll(() => stack.top?.args.content).toContain('还不确定a')
  stack.top!.close(true)
  // The person has chosen to go on, which doesn't prove that a was done.
  expect(await next).toEqual({ about: 'a', isFresh: false })
})

test('what a form has sent in spite of a doubt stands in the way of nothing else, whether the list can be read or not', async () => {
  let isDown = false
  const form = new Addition<string>('test', String, async () => isDown ? lost() : ids())
  // This a is lost before it reaches done, so the two that stand there at the end come from the
  // later tries.
  await expect(form.do('a', async () => {
    isDown = true
    lost()
  })).rejects.toThrow('还不确定a')
  outwait()
  const sent = form.do('a', async () => done.push('a'), [])
  await expect.poll(() => stack.top?.args.content).toContain('还不确定a')
  stack.top!.close(true)
  await sent
  isDown = false
  // The a sent in spite of the doubt was answered, so nothing is in doubt: this one and b go out
  // without a question.
  await form.do('a', send('a'))
  await form.do('b', send('b'))
  expect(done).toEqual(['a', 'a', 'b'])
})

test.each([
  ['is still found when the next one, sent in spite of the doubt, was refused', 0, 'Stopped: 上一次提交的已经成功，如果还要提交这一份，请再点一次', ['a']],
  ['stands in nobody\'s way a day later', 24, 2, ['a', 'b']],
])('what comes late %s', async (_, hours, answer, all) => {
  // undefined instead of false means that nobody can tell yet: something may still come late, so a
  // reading without change doesn't end the doubt.
  const slow = new Deed<string, number>('test', { read: async () => done.length, wasDone: (before, now) => now > before || undefined, doubt: String, risk: '当心' })
  await expect(slow.do('a', lost)).rejects.toThrow('还不确定a')
  outwait()
  const refused = slow.do('b', async () => { throw new ApiException(1, '不行') })
  await expect.poll(() => stack.top?.args.content).toContain('还不确定a')
  stack.top!.close(true)
  await expect(refused).rejects.toThrow('不行')
  // The first request takes effect only now, after b was sent in spite of the doubt and refused.
  done.push('a')
  // With 0 hours the late a is found and b is told of it instead of being sent. After 24 hours the
  // doubt is no longer considered, b goes out, and the answer is 2, the new length.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + hours * 3_600_000)
  expect([await slow.do('b', send('b')).catch(String), done]).toEqual([answer, all])
})

test('the same that is asked for a day later is something new', async () => {
  let isDown = true
  const form = new Addition<string>('test', String, async () => isDown ? lost() : ids())
  await expect(form.do('还没有', sendAndLose('还没有'), [])).rejects.toThrow(Unsettled)
  isDown = false
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 24 * 3_600_000)
  // Reading would show that the first one was done, but a day later the same words count as a new
  // wish and are sent again.
  await form.do('还没有', send('还没有'))
  expect(done).toEqual(['还没有', '还没有'])
})

test('while the phone can\'t open what it keeps, cards and payouts wait, forms don\'t, and the record stays', async () => {
  await expect(deed().do('a', lost)).rejects.toThrow(Unsettled)
  // Kept before the spy replaces it, so that the store can be opened again below.
  const { latest } = app.phone.store
  const locked = vi.spyOn(app.phone.store, 'latest').mockRejectedValue(new Error('no key'))
  // An earlier deed can't be ruled out while the record is locked, so a strict one sends nothing;
  // an Addition is lenient and goes out.
  await expect(deed().do('a', send('a'))).rejects.toThrow('手机暂时无法读取之前的记录')
  await new Addition<string>('test', String, ids).do('b', send('b'))
  locked.mockImplementation(latest)
  // The record of a has outlasted the lock, and b, sent meanwhile, has not replaced it.
  expect([(await deed().asked())?.about, done]).toEqual(['a', ['b']])
})

test('what was in doubt before the profile has come is still in doubt afterwards', async () => {
  const auth = locator.get(AuthService)
  const { userInfo } = auth
  // Without a profile the record is still written; it must be found again when the same person's
  // profile is there.
  auth.userInfo = null
  await expect(deed().do('a', lost)).rejects.toThrow(Unsettled)
  auth.userInfo = userInfo
  expect((await deed().asked())?.about).toBe('a')
})
