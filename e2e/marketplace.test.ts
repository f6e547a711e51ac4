import { expect, test } from 'vitest'
import { openApp, openPhone, TOP } from './app'
import { login } from './people'

const title = '周末拉花练习搭子'

test('what a merchant publishes is found once it is passed, brings them an applicant, and is gone while it rests', async () => {
  const merchant = await openApp({ asMerchant: true, verified: true })
  const { url, world, control } = merchant
  const publisher = world.people[1]!
  const { accessToken } = world.signIn(publisher, 'merchant')
  const send = async (method: string, path: string, data?: object) => {
    const reply = await merchant.page.request.fetch(`${url}/merchant-api/merchant/project${path}`, { method, data, headers: { Authorization: `Bearer ${accessToken}` } })
    expect(await reply.json()).toMatchObject({ code: 200 })
  }

  await merchant.page.getByLabel('发布项目').tap()
  await merchant.tap('线下兼职')
  await merchant.field('请输入项目标题').fill(title)
  await merchant.field('请输入项目详情').fill('会不会都行，豆子管够')
  await merchant.tap('底部抽屉展示联系方式')
  for (const [index, account] of ['aze_2024', 'aze_old'].entries()) {
    await merchant.tap('添加微信')
    await merchant.page.getByPlaceholder('请输入微信号').nth(index).fill(account)
  }
  await merchant.page.getByRole('switch', { name: '微信' }).last().tap()
  await merchant.tap('确认发布')
  await merchant.see('发布成功').waitFor()
  const { id } = world.projects.of(publisher.id)[0]!
  await send('POST', `/${id}/auto-reply`, { replyType: 'text', content: '先加微信，备注拉花' })

  const user = await openPhone(url)
  const { page } = user
  const finds = async (text: string) => {
    await user.field('请搜索你想要做的项目').fill(title)
    await user.tap('搜索')
    await page.locator(`${TOP} .results`).getByText(text, { exact: true }).waitFor()
  }
  const NOTHING = '暂无搜索结果，看看下面的推荐吧'
  await login(user)
  await user.tap('请搜索你想要做的项目')
  await finds(NOTHING)
  await control({ review: { id: String(id), status: 2 } })
  await finds(title)
  await page.locator(`${TOP} .results`).getByText(title).tap()

  await user.tap('阿泽')
  await user.see('合作信息').waitFor()
  await user.see(title).waitFor()
  await page.goBack()
  await user.see('合作信息').waitFor({ state: 'detached' })

  await page.locator(`${TOP} .apply-bar .apply`).tap({ force: true })                  // it never rests
  await user.see('aze_2024').waitFor()
  expect(await user.see('aze_old').count()).toBe(0)
  await user.tap('去沟通')
  await user.see('先加微信，备注拉花').waitFor()
  await merchant.page.locator('.banner').tap({ force: true })
  await merchant.see('用户已报名').waitFor()
  await merchant.see('先加微信，备注拉花').waitFor()

  await send('PUT', `/${id}/status?status=4`)
  await page.goto(url)
  await user.tap('请搜索你想要做的项目')
  await finds(NOTHING)
})
