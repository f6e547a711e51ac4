import type { openPhone } from './app'

export const PHONE = '13800138000'
export const PASSWORD = 'abc123'

type Hands = Pick<Awaited<ReturnType<typeof openPhone>>, 'page' | 'see' | 'tap' | 'field' | 'settled'>

/** Logs in through the sheet, as somebody whose phone has no carrier login. */
export async function login({ page, see, tap, field, settled }: Hands, { phone = PHONE, password = PASSWORD } = {}) {
  const origin = new URL(page.url()).origin
  await page.request.post(`${origin}/sandbox/control`, { data: { sim: '' } })
  await tap('马上登录')
  await see('确认').waitFor()
  if (await field('请输入密码').count() === 0) await tap('密码登录')
  await field('请输入手机号').fill(phone)
  await field('请输入密码').fill(password)
  await tap('确认')
  await tap('同意')
  await loggedIn({ page, settled })
}

/** Waits until the main page, where a guest is asked to log in, knows the person, and nothing lies over it. */
export async function loggedIn({ page, settled }: Pick<Hands, 'page' | 'settled'>) {
  const main = page.locator('[data-route="/main"]')
  await main.getByText('马上登录').waitFor({ state: 'hidden' })
  await main.and(page.locator(':not([inert])')).waitFor()
  await settled()
}

/** From the tab 我的. */
export async function logout({ see, tap, settled }: Pick<Hands, 'see' | 'tap' | 'settled'>) {
  await tap('设置')
  await tap('退出登录')
  await see('账号管理').waitFor()
  await settled()
  await tap('退出登录')
  await tap('确定')
  await see('马上登录').waitFor()
}
