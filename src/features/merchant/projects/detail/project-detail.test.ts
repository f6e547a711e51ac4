/*
 * Checks how a project's detail is read from replies of many shapes, and how its controller gets
 * through failures and changes. The reading needs no server; the controller runs against the
 * sandbox back end. There, each `obstruct` spoils one request, so the load after it works again.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { obstruct } from '@/testing/obstruct'
import { stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import { published } from '../published'
import { ProjectDetail } from './project-detail'
import { ProjectDetailController } from './project-detail-controller'

afterAll(stopServers)

const requirements = (age: string, sex: string, place: string) => [['年龄', age], ['性别', sex], ['地区', place]].map(([label, text]) => ({ label, text }))

// `toMatchObject` ignores keys that aren't listed, but arrays must have the same length. So
// `exposures` with one entry also proves that `todayExp: 0` is left out, and `imageUrls: ['a']`
// that 'b' and {} are. '12.0' is no integer text and gives 0, while '12' gives 12. Gender '1' as a
// text stays '不限', though the number 2 gives '女'.
test.each([
  [{}, { title: '', status: 'pendingReview', redirect: '跳转: 仅沟通', viewCount: 0, pricePoints: 0, exposures: [], contacts: [], requirements: requirements('不限', '不限', '不限') }],
  [{ project: { status: '4', applyRedirectMethod: '1', viewCount: '12', applyCount: '12.0', pricePoints: '5' } },
    { status: 'paused', redirect: '跳转: 抽屉', viewCount: 12, applyCount: 0, pricePoints: 5 }],
  [{ project: { status: 9, ageMin: '18岁', genderRequirement: '1' } }, { status: 'pendingReview', requirements: requirements('18岁 - 不限', '不限', '不限') }],
  [{ project: { status: '2.0', ageMin: 18, ageMax: 40, genderRequirement: 2 }, regions: [{ cityName: '杭州' }, {}, 7, { cityName: '宁波' }] },
    { status: 'pendingReview', requirements: requirements('18岁 - 40岁', '女', '杭州、宁波') }],
  [{ todayExp: 0, allExp: 350, images: [{ imageUrl: 'a' }, 'b', {}] }, { exposures: [{ label: '总曝光', count: '350' }], imageUrls: ['a'] }],
  [{ contacts: [{ contactType: 'phone', contactValue: 138, enabled: '0' }, { contactType: 'email', enabled: false }, { contactType: 'wechat', enabled: 'yes' }] },
    { contacts: [{ label: '手机', value: '138', enabled: false }, { label: 'email', enabled: false }, { label: '微信', value: '', enabled: true }] }],
])('%j shows as told', (reply, shown) => expect(ProjectDetail.fromJson(reply)).toMatchObject(shown))

test('a project shows with the tags of its last load, is fresh after a change, and can be asked for again', async () => {
  const { world, person } = await startMerchant()
  const project = world.projects.of(person.id)[0]!
  const open = (projectId?: string) => locator.use(ProjectDetailController, stack.show('page', {}, { projectId }))

  // Without an id the load fails, and the page must learn of it.
  const nothing = open()
  await expect.poll(() => nothing.failed).toBe(true)

  await obstruct(`/project/${project.id}`)
  const c = open(String(project.id))
  await expect.poll(() => c.failed).toBe(true)
  await c.fetchDetail()
  expect([c.failed, c.detail?.title, c.tagNames]).toEqual([false, project.title, project.tags])

  // The change is made in the back end's own data, so only a new load can bring it to the
  // controller. The empty tags show that old names don't linger.
  Object.assign(project, { title: '新标题', tags: [] })
  published.emit()
  await expect.poll(() => [c.detail?.title, c.tagNames]).toEqual(['新标题', []])

  // This time a detail is already there; the failure must be flagged without emptying the page.
  await obstruct(`/project/${project.id}`)
  await c.fetchDetail()
  expect([c.failed, c.detail?.title], 'what was there stays').toEqual([true, '新标题'])
})
