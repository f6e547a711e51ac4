/*
 * Applies for projects as a signed-in person and compares the submit requests with what should
 * have been sent. `look` opens the app with a script that logs in and opens the project, and
 * returns the list `sent`, which grows while the tests tap and slide.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { PASSWORD, PHONE } from './people'

/** A signed-in person looks at a project. */
async function look(jobId: number) {
  // openWithModules returns once this script has run to its end, so the login is complete before a
  // test goes on.
  const phone = await openWithModules(`
    import { locator } from '/src/core/locator.ts'
    import { ApiClient } from '/src/core/net/api-client.ts'
    import { AuthService } from '/src/services/account/auth-service.ts'
    const auth = locator.get(AuthService)
    const body = { phone: '${PHONE}', password: '${PASSWORD}', deviceId: '' }
    await auth.saveTokens(await ApiClient.user.post('/app/auth/login-pwd', { body, needAuth: false }))
    await auth.fetchUserInfo()
    stack.open('/job/detail', { jobId: ${jobId}, source: 'home_list', source_name: '首页列表' })`)
  const { page, settled } = phone
  const sent: string[] = []
  page.on('request', request => request.url().includes('submit') && sent.push(new URL(request.url()).pathname))
  const chatOpens = () => page.locator('[data-route="/chat/detail"].settled').waitFor()
  /** Where something of the project's page is, which itself never rests. */
  const placeOf = async (selector: string) => {
    await settled()
    const { x, y, width, height } = (await page.locator(`.apply-bar ${selector}`).boundingBox())!
    return [x + width / 2, y + height / 2] as const
  }
  return { ...phone, sent, chatOpens, placeOf }
}

test('a double tap applies once, and after the chat another project is claimed with one tap', async () => {
  const { page, see, tap, sent, chatOpens, placeOf } = await look(1017)
  // The place is measured once and tapped by its coordinates, since a locator's tap would wait for
  // a button that never rests, and the second tap would come too late.
  const button = await placeOf('.apply')
  await page.touchscreen.tap(...button)
  await page.touchscreen.tap(...button)
  await chatOpens()
  expect(sent).toEqual(['/api/app/apply/submit'])

  await page.goBack()
  await tap('开始赚钱')
  await chatOpens()
  expect(sent).toEqual(['/api/app/apply/submit', '/api/app/apply/direct-submit'])
  await page.goBack()
  await see('继续沟通').waitFor()
})

test('sliding applies, and then leads back into the chat', async () => {
  const { page, see, tap, sent, chatOpens, placeOf } = await look(1019)
  const slide = async (label: string) => {
    await see(label).waitFor()
    const [x, y] = await placeOf('.knob')
    await page.mouse.move(x, y)
    await page.mouse.down()
    // Five steps give the knob moves along the way and not one leap of 300 px.
    await page.mouse.move(x + 300, y, { steps: 5 })
    await page.mouse.up()
    await chatOpens()
    await page.goBack()
  }
  await slide('滑动立即报名')
  await tap('放弃机会')
  await slide('滑动继续沟通')
  // Still one entry after both slides: the second led to the chat without another submit request.
  expect(sent).toEqual(['/api/app/apply/submit'])
})
