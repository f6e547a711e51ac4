/*
 * Follows a merchant through the people who looked at or applied to their projects. The journeys
 * change the world behind the app directly or by control messages, then read the cards on the
 * merchant's phone. They cover unlocking a viewer, reading and filtering a long list, and choosing
 * a span of dates.
 */
import { expect, test } from 'vitest'
import { hide, openApp, openPhone, TOP } from './app'
import { fingersOn } from './fingers'
import { scrollToMore } from './scroll-to-more'

/**
 * Tabs that are not in front are inert; without this their cards would be counted too.
 */
const CARDS = `${TOP} .tab-page:not([inert]) article`

test('a user looks at a project, and its publisher spends their last card to write to them', async () => {
  const { page, world, url, see, tap, settled, control } = await openApp({ asMerchant: true })
  const merchant = world.people[1]!
  const project = world.projects.listed.find(({ publisher }) => publisher === merchant)!
  // A single card makes the remaining count of 0 below follow from this one unlocking.
  await control({ hold: { phone: merchant.phone, side: 'merchant', holding: 'unlock_card', amount: 1 } })
  const { accessToken } = world.signIn(world.addPerson('13900139999', { nickname: '路过的人' }), 'user')
  const user = await openPhone(url, { path: `/job/detail?id=${String(project.id)}` }, { access_token: accessToken })
  await user.see(project.title).waitFor()

  await tap('浏览者')
  const card = page.locator(CARDS, { hasText: '路过的人' })
  await card.getByText('立即解锁').tap()
  await tap('确定')
  await see('联系方式：13900139999').waitFor()
  await tap('立即沟通')
  await see('路过的人').waitFor()
  await page.goBack()
  await see('剩余解锁用户数量 0 人').waitFor()
  await settled()
  // The unlocked viewer has left this list and must turn up under the other tab instead.
  expect(await card.count()).toBe(0)
  await tap('已解锁')
  await card.waitFor()
})

test('a merchant finds the applicants of one project among thousands', async () => {
  const { page, top, world, see, tap, settled, control } = await openApp({ asMerchant: true })
  const merchant = world.people[1]!
  const [crowded] = world.projects.of(merchant.id)
  const rows = page.locator(CARDS)
  await rows.first().waitFor()
  // Taken before the many applicants come, while a project other than the crowded one is still
  // among the first rows. The filter below needs its title.
  const title = (await rows.locator('h3').allTextContents()).find(title => title !== crowded!.title)!
  await control({ applicants: merchant.phone })

  await tap('查询')
  await expect.poll(() => rows.first().textContent()).toContain(crowded!.title)
  await scrollToMore(page, 5)
  await settled()
  // Noted after several loads of more rows, so a list that starts afresh would show in the count,
  // and a row put in on top would show in the first text.
  const [first, count] = [await rows.first().textContent(), await rows.count()]
  world.projects.applications.push({ id: 90_000, person: world.people[5]!, project: crowded!, time: Date.now() })
  for (const hidden of [true, false]) await hide(page, hidden)                // back from another app, which is when news are asked for
  await settled()
  expect([await rows.first().textContent(), await rows.count()], 'whoever reads on keeps their place').toEqual([first, count])
  // The new applicant is shown once the reader is back at the top.
  await rows.first().evaluate(row => row.closest('.scroll')!.scrollTo(0, 0))
  await expect.poll(() => rows.first().textContent()).toContain(world.people[5]!.nickname)

  await tap('全部项目')
  await top.getByRole('option', { name: title }).tap()
  await settled()
  // As sets, the titles must come down to this one, however many rows there are; an empty list
  // fails as well.
  await expect.poll(async () => new Set(await rows.locator('h3').allTextContents())).toEqual(new Set([title]))
  await rows.first().tap()
  await see(title).waitFor()
  await page.goBack()
  await settled()
  await rows.first().getByLabel('联系方式').tap()
  await see('姓名').waitFor()
})

test('a year counts to which a wheel still turns', async () => {
  const { page, tap, settled } = await openApp({ asMerchant: true })
  const dates = page.locator(`${TOP} .filter .pick`).first()
  // The button holds two dates around the separator, and the first four characters of each are its
  // year.
  const years = async () => (await dates.textContent())!.split(' 至 ').map(day => Number(day.slice(0, 4)))
  const [start, end] = await years()
  await dates.tap()
  const wheel = page.locator('.van-picker-column').first()
  await wheel.waitFor()
  await settled()
  // Measured once and used for both ends, so the wheel has to stand in the same place after the
  // switch to the end date.
  const { x, y } = (await wheel.boundingBox())!
  const { touch } = await fingersOn(page)
  // Four moves of 20 go 80 pixels down, towards earlier years; -20 goes as far up, towards later
  // ones. The finger lets go without resting, which leaves the wheel turning.
  async function fling(way: number) {
    await touch('touchStart', { x: x + 30, y: y + 130 })
    for (let step = 1; step <= 4; step++) await touch('touchMove', { x: x + 30, y: y + 130 + way * step })
    await touch('touchEnd')
  }
  await fling(20)
  // Tapped with no wait for the wheel, as is the confirmation below: a wait here would let it stop
  // and test nothing.
  await tap('结束')
  await fling(-20)
  await tap('确定')
  await expect.poll(async () => {
    const [earlier, later] = await years()
    return [earlier! < start!, later! > end!]
  }).toEqual([true, true])
})
