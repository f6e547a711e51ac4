/*
 * Checks both contact lists against a test world, and the text shown for a contact's time. `open`
 * signs a person in, opens both pages and waits until each holds its first 20 rows, so the tests
 * start from loaded lists. Failing or odd answers are then brought about with `obstruct`.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { submitApplication } from '@/features/projects/apply/application'
import { ProjectCard } from '@/services/project-card'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { ContactMeController, MyContactsController } from './contact-list-controller'
import { formatContactTime } from './format-contact-time'

// The table at the end fakes the date; putting it back here works even when a check fails.
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

async function open() {
  const app = await startApp()
  await app.signIn()
  stack.replaceAll('/main')
  const [mine, theirs] = [locator.use(MyContactsController, stack.open('/mine/apply')), locator.use(ContactMeController, stack.open('/mine/contactMe'))]
  await expect.poll(() => [mine.list.items.length, theirs.list.items.length]).toEqual([20, 20])
  return { ...app, mine, theirs }
}

test('a page that fails leaves the rows, and is asked for again', async () => {
  const { mine } = await open()
  await obstruct('/apply/my-contacts')
  // This page fails: the 20 rows stay and `hasMore` remains true, so the same page can be asked
  // for again and brings the last 5.
  await mine.list.loadMore()
  expect([mine.list.items.length, mine.list.hasMore]).toEqual([20, true])
  await mine.list.loadMore()
  expect([mine.list.items.length, mine.list.hasMore]).toEqual([25, false])
})

test('an application shows at once among those whom one has turned to, and among the others when the publisher has written', async () => {
  const { mine, theirs, world, person } = await open()
  const { id, title, publisher } = world.projects.trial.chat
  const { applyId } = await submitApplication('/app/apply/submit', ProjectCard.of({ id: String(id) }), { source: '', source_name: '' })
  // No refresh is called for, as the list listens for applications itself.
  await expect.poll(() => mine.list.items[0]).toMatchObject({ applyId, projectTitle: title })
  const [before] = theirs.list.items
  // The publisher has not written yet, so the first row must be the same even after a refresh.
  await theirs.list.refresh()
  expect(theirs.list.items[0]).toEqual(before)
  // The `applyId` sent along ties the message to the application. A message is not an application,
  // so the list has to be refreshed by hand afterwards.
  world.im.send(`mch_${publisher.id}`, `app_${person.id}`, '你好', { cloudCustomData: JSON.stringify({ applyId }) })
  await theirs.list.refresh()
  expect(theirs.list.items[0]).toMatchObject({ applyId, projectTitle: title })

  theirs.openChat(theirs.list.items[0]!)
  expect([stack.route, stack.page?.args]).toEqual(['/chat/detail', {
    userID: `mch_${publisher.id}`, showName: publisher.nickname, projectId: String(id), applyId, projectTitle: title,
  }])
})

test('a wrong value takes no contact away', async () => {
  const { mine } = await open()
  // The record is read leniently: a number for the avatar and `null` for the title become empty
  // text, and the row stays.
  await obstruct('/apply/my-contacts', { reply: { mchAvatar: 5, projectTitle: null } })
  await mine.list.refresh()
  expect(mine.list.items[0]).toMatchObject({ mchNickname: '阿泽', mchAvatar: '', projectTitle: '' })
})

test('contacts that come as something else than a list are not taken for none', async () => {
  const { mine } = await open()
  // An object in place of the list counts as a failure, so the 20 rows from before are kept
  // instead of being replaced by none.
  await obstruct('/apply/my-contacts', { reply: { items: { 1: { applyId: 7 } } } })
  await mine.list.refresh()
  expect([mine.list.failed, mine.list.items.length]).toEqual([true, 20])
})

// Today is 20 May 2026 here. A date without a clock counts as midnight and so shows "00:00".
// "2026-99-99" has the form of a date but is none, so it comes back unchanged, like "刚刚", which
// lacks even the form.
test.each([
  ['2026-05-20 09:05:10', '09:05'],
  ['2026-05-20T21:30:00', '21:30'],
  ['2026-03-07 09:05:00', '3月7日'],
  ['2026-05-20', '00:00'],
  ['2024-11-02 23:59:59', '2024年11月2日'],
  ['刚刚', '刚刚'],
  ['2026-99-99 09:05', '2026-99-99 09:05'],
  ['', ''],
])('%s shows as %s', (text, shown) => {
  // Months count from 0, so 4 is May. Only `Date` is faked; timers keep running.
  vi.useFakeTimers({ now: new Date(2026, 4, 20, 23, 30), toFake: ['Date'] })
  expect(formatContactTime(text)).toBe(shown)
})
