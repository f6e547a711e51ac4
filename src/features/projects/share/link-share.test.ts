/*
 * Checks the way from a project to a WeChat card: which account is registered, what the card says,
 * and which message a person reads when it fails. The address is read both through
 * fetchProjectShareUrl and through LinkShare, because the two accept different replies.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { RemoteAppConfig } from '@/services/config/remote-app-config'
import { ProjectCard } from '@/services/project-card'
import { startApp, stopServers } from '@/testing/start-app'
import { LinkShare } from './link-share'
import { fetchProjectShareUrl } from './share-url'

afterEach(() => vi.restoreAllMocks())
afterAll(stopServers)

const project = ProjectCard.of({ id: '1001', title: '周末遛狗' })

test('the card leads to the project, from the first WeChat account that has an id', async () => {
  const { phone } = await startApp()
  // The first entry is of another type and the second has no id, so the third is the one to
  // register.
  const payChannels = [{ type: 'alipay', appId: 'ali' }, { type: 'wechat', appId: '' }, { type: 'wechat', appId: 'wx-second' }]
  locator.get(DeviceConfigService).config = RemoteAppConfig.fromJson({ payChannels })
  const register = vi.spyOn(platform.wechat, 'register')
  const share = vi.spyOn(platform.wechat, 'shareWebPage')
  await locator.put(LinkShare).shareLink(project, 'timeline')
  expect(register).toHaveBeenCalledExactlyOnceWith('wx-second')
  // The project has no description, so its title stands in for it.
  expect(share.mock.calls[0]![0]).toMatchObject({ title: '周末遛狗', description: '周末遛狗' })
  expect(phone.asked).toContainEqual(expect.stringMatching(/^share http.*id=1001 timeline$/))
})

// An address inside an object is good enough for fetchProjectShareUrl, but LinkShare takes plain
// text alone and stops before WeChat. Only the first row gets as far as the share that throws,
// hence its different message.
test.each([
  ['https://a.b/c', 'https://a.b/c', '分享失败'],
  [{ url: 'https://a.b/c' }, 'https://a.b/c', '获取分享链接失败'],
  ['', '', '获取分享链接失败'],
  [null, '', '获取分享链接失败'],
])('an address that comes as %j', async (reply, address, toast) => {
  await startApp()
  platform.wechat.shareWebPage = async () => { throw new Error('no WeChat') }
  const show = vi.spyOn(ToastUtil, 'show')
  vi.spyOn(ApiClient.user, 'get').mockResolvedValue(reply)
  expect(await fetchProjectShareUrl(project)).toBe(address)
  await locator.put(LinkShare).shareLink(project, 'session')
  expect(show).toHaveBeenCalledExactlyOnceWith(toast)
})
