/*
 * Follows a merchant's project from publishing to its effect on others, with screens on one side
 * and the simulated back end's `world` on the other. In the first test a merchant and a user have
 * an app each at the same address, so what one does must reach the other. The second test uses up
 * the free allowance, buys a card in the shop and publishes with it, checking the ledger before
 * and after.
 */
import { expect, test } from 'vitest'
import { openApp, openPhone, TOP } from './app'
import { login } from './people'

const title = '周末拉花练习搭子'

test('what a merchant publishes is found once it is passed, brings them an applicant, and is gone while it rests', async () => {
  const merchant = await openApp({ asMerchant: true, verified: true })
  const { url, world, control } = merchant
  const publisher = world.people[1]!

  await merchant.top.getByLabel('发布项目').tap()
  await merchant.tap('线下兼职')
  await merchant.field('请输入项目标题').fill(title)
  await merchant.field('请输入项目详情').fill('会不会都行，豆子管够')
  await merchant.tap('底部抽屉展示联系方式')
  // Each tap adds one more input, so the index picks the new one: 0 for aze_2024, 1 for aze_old.
  for (const [index, account] of ['aze_2024', 'aze_old'].entries()) {
    await merchant.tap('添加微信')
    await merchant.page.getByPlaceholder('请输入微信号').nth(index).fill(account)
  }
  // The last switch belongs to aze_old. The applicant must later see aze_2024 but not this
  // account.
  await merchant.top.getByRole('switch', { name: '微信' }).last().tap()
  await merchant.tap('确认发布')
  await merchant.see('发布成功').waitFor()
  const { id } = world.projects.of(publisher.id)[0]!
  const { accessToken } = world.signIn(publisher, 'merchant')
  // The automatic reply is set by a direct request with a merchant's token, not through the
  // screens. It has to be there before the user applies, since the chat is expected to show it.
  await merchant.page.request.post(`${url}/merchant-api/merchant/project/${id}/auto-reply`, {
    data: { replyType: 'text', content: '先加微信，备注拉花' }, headers: { Authorization: `Bearer ${accessToken}` },
  })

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
  // The project exists but is not passed yet, so the search must come back empty. Status 2 then
  // passes it, and the same search finds it.
  await finds(NOTHING)
  await control({ review: { id: String(id), status: 2 } })
  await finds(title)
  await page.locator(`${TOP} .results`).getByText(title).tap()

  await user.tap('阿泽')
  await user.see('合作信息').waitFor()
  await user.see(title).waitFor()
  await page.goBack()
  await user.see('合作信息').waitFor({ state: 'detached' })

  // Started before the user applies but awaited only afterwards, because the banner is caused by
  // the application. Waiting for it here would hold up the very step that brings it.
  const followed = merchant.tapBanner()
  await user.apply()
  await user.see('aze_2024').waitFor()
  expect(await user.see('aze_old').count()).toBe(0)
  await user.tap('去沟通')
  await user.see('先加微信，备注拉花').waitFor()
  await followed
  await merchant.see('用户已报名').waitFor()
  await merchant.see('先加微信，备注拉花').waitFor()

  await merchant.page.goBack()
  await merchant.tap('项目')
  const project = merchant.page.locator('.project', { hasText: title })
  await project.getByText('活跃中').tap()
  await project.getByText('已暂停').waitFor()
  // Loads the app anew, so the last search starts from the main page.
  await page.goto(url)
  await user.tap('请搜索你想要做的项目')
  await finds(NOTHING)
})

test('who has published all that is free buys a publish card, and goes on from the shop', async () => {
  const { page, web, tap, see, field, otherApp, settled, world } = await openApp({ asMerchant: true, verified: true })
  const merchant = world.people[1]!
  const [any] = world.projects.of(merchant.id)
  // Twenty more projects use up what may be published for free, which leads to the shop below.
  for (let count = 0; count < 20; count++) world.projects.add(any!)
  // Reads the ledger at each call: 1 after the purchase, 0 once publishing has spent the card.
  const cards = () => world.ledger.of('merchant', merchant).holds('push_project_card')

  await tap('我的')
  await tap('立即购买')
  await see('您的免费额度已用完，请购买发布卡').waitFor()
  await settled()
  await tap('确定')
  await web.getByText('微信支付').tap()
  await otherApp('确认支付')
  await see('选择发布类型').waitFor()
  // The payment's frame has to be gone before the cards are counted and the form is tapped.
  await page.locator('iframe').waitFor({ state: 'detached' })
  await settled()
  expect(cards()).toBe(1)
  await tap('副业项目')
  await field('请输入副业标题').fill(title)
  await field('请输入副业详情').fill('会不会都行，豆子管够')
  await tap('仅沟通(无法交换联系方式)')
  await tap('确认发布')
  await see('发布成功').waitFor()
  expect([cards(), world.projects.of(merchant.id)[0]!.title]).toEqual([0, title])
  await see('立即购买').waitFor()
})
