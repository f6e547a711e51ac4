/*
 * Takes one complaint through its whole life on two phones that share a world: the user writes it,
 * the merchant answers, the user reads the answer, and at last it is closed from outside. Each
 * side sees the other's step by opening its own list of complaints.
 */
import { expect, test } from 'vitest'
import { addPicture, tiny } from './add-picture'
import { openApp, openPhone, TOP } from './app'
import { login } from './people'

type Phone = Awaited<ReturnType<typeof openPhone>>

/**
 * Limited to the page on top, since pages beneath it may have pictures too.
 */
const pictures = ({ page }: Phone) => page.locator(`${TOP} .strip img`)

test('a user complains with a picture, the merchant answers, and the user reads it', async () => {
  const user = await openApp()
  await login(user)
  await user.control({ link: 'app://job/detail?jobId=1002' })
  await user.top.getByLabel('投诉', { exact: true }).tap()
  await user.tap('虚假信息')
  await user.field('请描述您的投诉原因').fill('说好两只猫，到了有五只')
  // The place is added behind the picture's data, so the upload can be searched for it.
  await addPicture(user, '添加图片', { ...tiny, buffer: Buffer.concat([tiny.buffer, Buffer.from('<exif:GPSLatitude>39,54.5N')]) })
  // The first upload fails, and the complaint goes through after the picture is sent again.
  await user.control({ obstacle: { path: '/app/file/upload', status: 500 } })
  await user.tap('提交')
  await user.tap('重新上传')
  await user.see('投诉已提交').waitFor()
  const sent = await user.page.request.get(user.world.complaints.all[0]!.images[0]!)
  // The tag is still there but its value has become spaces: the place is blanked out, not cut
  // away.
  expect(String(await sent.body())).toMatch(/<exif:GPSLatitude> +$/)

  const merchant = await openPhone(user.url)
  await login(merchant, { phone: '13900139000' })
  await merchant.tap('我的')
  await merchant.tap('切换为项目方')
  await merchant.see('候选人').waitFor()
  await merchant.tap('我的')
  await merchant.tap('我的投诉')
  await merchant.tap('说好两只猫，到了有五只')
  await merchant.tap('处理投诉')
  await merchant.field('请输入回复内容...').fill('多出来的三只是邻居的，报酬已经补上')
  await addPicture(merchant, '0/5')
  await merchant.tap('提交')
  await merchant.see('商家回复').waitFor()
  // The user's picture and the merchant's own.
  expect(await pictures(merchant).count()).toBe(2)
  await merchant.page.goBack()
  await merchant.see('已处理待确认').waitFor()

  await user.tap('我的')
  await user.tap('我的投诉')
  await user.tap('说好两只猫，到了有五只')
  await user.see('多出来的三只是邻居的，报酬已经补上').waitFor()
  // A width of 1 shows that both pictures have loaded; a broken one would give 0.
  await expect.poll(() => pictures(user).evaluateAll(all => all.map(picture => (picture as HTMLImageElement).naturalWidth))).toEqual([1, 1])
  await pictures(user).last().tap()
  // The answer's picture opens as a set of its own, without the one from the complaint.
  await user.see('1 / 1').waitFor()
  await user.page.goBack()

  await user.control({ complaint: { id: user.world.complaints.all[0]!.id, act: 'finish' } })
  // Back to the list and in again, so that the details are opened anew after the change.
  await user.page.goBack()
  await user.tap('说好两只猫，到了有五只')
  await user.see('已完成').waitFor()
  expect(await user.see('上传材料').count()).toBe(0)
})
