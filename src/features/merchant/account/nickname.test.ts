/*
 * Takes a nickname through the edit page in three steps, refused as blank, failed at the back end
 * and then saved, and follows the saved one to the page's result, the Mine card and the chat.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import { MerchantMainController } from '../merchant-main-controller'
import { MerchantMineController } from './merchant-mine-controller'
import { MerchantNicknameEditController } from './merchant-nickname-edit-controller'

afterAll(stopServers)

test('a new nickname is kept, shown on the Mine page and told to others in chats; until then it stays as typed', async () => {
  const { person } = await startMerchant()
  // Needed first: the Mine controller looks up the main one as it is built.
  locator.share(MerchantMainController, stack.top!)
  const mine = locator.share(MerchantMineController, stack.top!)
  const page = stack.open('/merchant/nickname/edit', { nickname: person.nickname })
  const c = locator.use(MerchantNicknameEditController, page)
  expect(c.nickname).toBe(person.nickname)

  c.nickname = '  '
  await c.save()
  expect(currentToast.value?.text).toBe('昵称不能为空')
  c.nickname = ' 泽记 '
  await obstruct('/merchant/profile')
  await c.save()
  // The same page is still on top, and the text keeps its spaces, because save trims a copy.
  expect([currentToast.value?.text, stack.top, c.nickname]).toEqual(['修改失败，请稍后重试', page, ' 泽记 '])

  await c.save()
  expect([await page.result, person.nickname, currentToast.value?.text]).toEqual(['泽记', '泽记', '修改成功'])
  // Polled, since save waits for neither the fetch of the record nor the update of the chat
  // profile.
  await expect.poll(() => mine.userCard.name).toBe('泽记')
  await expect.poll(() => locator.get(ZoChatService).currentNickName).toBe('泽记')
})
