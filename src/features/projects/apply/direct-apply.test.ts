/*
 * Runs the one-tap application against a test app and its simulated back end. The cases cover the
 * straight way to the chat, the projects that need their own page, and a person who moves on
 * before the answer arrives. They compare the applications counted by the back end with the top
 * layer and the toast, so that a wrong screen and a wrong submission both show.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { ProjectCard } from '@/services/project-card'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { JobDetailController } from '../detail/job-detail-controller'
import { openDetail } from '../open-project'

afterAll(stopServers)

/**
 * The number is 2 to the power of 53 plus 1, which an ordinary number cannot hold. The submitted
 * text must still end in 993.
 */
const from = { source: 'home_list', source_name: '首页列表', tab: 'home_1', tab_name: '精选', sourceDetail: { categoryId: 9007199254740993n } }

async function start({ signedIn = true } = {}) {
  const app = await startApp()
  if (signedIn) await app.signIn()
  stack.replaceAll('/main')
  const { id, publisher } = app.world.projects.trial.direct
  const card = ProjectCard.of({ id: String(id), mchUserId: String(publisher.id), publisherName: publisher.nickname, directSignupEnabled: 1 })
  const applications = () => app.world.projects.applications.length
  return { ...app, card, applications }
}

test('one tap on a card applies and opens the chat; two taps apply once', async () => {
  const { card, phone, world } = await start()
  const onApplied = vi.fn()
  const post = vi.spyOn(ApiClient.user, 'post')
  // Neither call is awaited before the other starts, so the second one meets the first while it is
  // running.
  await Promise.all([openDetail(card, from, onApplied), openDetail(card, from, onApplied)])
  expect(stack.layers.map(({ name }) => name)).toEqual(['/main', '/chat/detail'])
  expect(stack.top!.args).toEqual({
    userID: `mch_${card.mchUserId}`, showName: card.publisherName, jobInfo: card, applyId: '50001', showReturnDialog: true,
  })
  expect(onApplied).toHaveBeenCalledOnce()
  expect(world.log.filter(line => line.includes('direct-submit'))).toHaveLength(1)
  expect(post).toHaveBeenCalledWith('/app/apply/direct-submit', { body: expect.objectContaining({ sourceDetail: '{"categoryId":9007199254740993}' }) })
  expect(phone.events.find(({ name }) => name === 'apply_submit')?.parameters)
    .toEqual({ job_id: card.id, source: 'home_list', source_name: '首页列表', app_channel: 'huawei', apply_type: 'direct' })
})

// The first five are turned away before anything is sent. The last is sent and refused while the
// person is still there, so its page opens as well.
test.each<[string, Partial<ProjectCard>, object?]>([
  ['asks for more than a tap', { directSignupEnabled: 0 }],
  ['takes a fee', { needPaymentVerify: true }],
  ['shows a picture first', { jumpType: 2 }],
  ['shows a web page first', { jumpType: 3 }],
  ['is shown to a guest', {}, { signedIn: false }],
  ['refuses the person', { id: '1029' }],
])('its page opens when a project %s', async (_, change, who) => {
  const { card, applications } = await start(who)
  await openDetail({ ...card, ...change }, from)
  expect([applications(), stack.top!.name, stack.top!.args]).toEqual([0, '/job/detail', { jobId: change.id ?? card.id, ...from }])
})

// An answer with status 500 leaves it open whether the application counted, and the toast says
// just that.
test.each([
  ['counts', {}, 1, '报名成功', 'applied'],
  ['has failed', { status: 500 }, 0, '没有收到答复，可能已经生效', 'notApplied'],
])('whoever has opened the project meanwhile stays there and reads that the application %s', async (_, obstacle, count, told, status) => {
  const { card, applications } = await start()
  // The delay leaves time to open the page while the submission is still on its way.
  await obstruct('/direct-submit', { ms: 100, ...obstacle })
  const ended = openDetail(card, from)
  const page = locator.use(JobDetailController, stack.open('/job/detail', { jobId: card.id }))
  await ended
  expect([applications(), stack.top!.name, currentToast.value?.text, page.applyStatus]).toEqual([count, '/job/detail', told, status])
  // The status has to be right at once and remain so after the page has learned it from the back
  // end.
  await expect.poll(() => page.applyStatusKnown).toBe(true)
  expect(page.applyStatus).toBe(status)
})
