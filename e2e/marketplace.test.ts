import { expect, test } from 'vitest'
import { openApp, openPhone, TOP } from './app'
import { login } from './people'

const title = '周末拉花练习搭子'
const contact = (contactType: string, contactValue: string) => ({ contactType, contactValue, remark: '', enabled: 1 })

test('what a merchant publishes is found once it is passed, brings them an applicant, and is gone while it rests', async () => {
  const merchant = await openApp({ asMerchant: true })
  const { url, world, control } = merchant
  const publisher = world.people[1]!
  world.verifiedFaces.add(publisher.id)
  const { accessToken } = world.signIn(publisher, 'merchant')
  const send = async (method: string, path: string, data?: object) => {
    const reply = await merchant.page.request.fetch(`${url}/merchant-api/merchant/project${path}`, { method, data, headers: { Authorization: `Bearer ${accessToken}` } })
    const { code, data: answer } = await reply.json()
    expect(code).toBe(200)
    return answer
  }

  await merchant.page.getByLabel('发布项目').tap()
  await merchant.tap('线下兼职')
  await merchant.see('发布项目').waitFor()
  await send('POST', '', {
    title, description: '会不会都行，豆子管够', projectCategory: '2', pricePoints: null, ageMin: '', ageMax: '', genderRequirement: 'any', address: '',
    applyRedirectMethod: 1, imageUrls: [], tagIds: [1], regions: [], contacts: [contact('wechat', 'aze_2024'), contact('phone', '13900139000')],
  })
  const { id } = world.projects.of(publisher.id)[0]!
  await send('POST', `/${id}/auto-reply`, { replyType: 'text', content: '先加微信，备注拉花' })
  const { id: phoneId, ...phone } = (await send('GET', `/${id}/contacts`))[1]
  await send('PUT', `/${id}/contact/${phoneId}`, { ...phone, enabled: 0 })
  await merchant.page.goBack()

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
  expect(await user.see(phone.contactValue).count()).toBe(0)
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
