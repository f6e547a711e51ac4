/*
 * Follows people through their own data: a guest who logs in, fills in a short profile and
 * applies, a portrait on its way from a file to the page, and a portrait whose request failed at
 * first. The tests act through the page; the first two then hold the outcome against `world`, the
 * data behind the server.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'

test('a newcomer applies to a project that looks for somebody of a certain age', async () => {
  const { page, see, field, tap, apply, control, world } = await openApp({ path: '/job/detail?id=1022' })
  await control({ sim: '' })
  await apply()                                        // a guest logs in first
  await field('请输入手机号').fill('13700137000')
  await field('请输入验证码').fill('123456')
  await tap('确认')
  await tap('同意')
  // Until `inert` is gone the project page takes no input, and the second `apply` needs it.
  await page.locator('[data-route="/job/detail"]:not([inert])').waitFor()
  await apply()

  await see('快速创建信息').waitFor()
  await field('请输入姓名').fill('新来的')
  await tap('男')
  // The year is confirmed as the picker offers it, so the birth date expected below, twenty years
  // back, is the picker's own starting value.
  await field('请选择年份').tap()
  await tap('确定')
  await tap('学生')
  await tap('保存')
  await page.locator('[data-route="/chat/detail"].settled').waitFor()
  expect(world.personByPhone('13700137000')).toMatchObject({ name: '新来的', sex: 1, birthDate: String(new Date().getFullYear() - 20), identityTag: '学生' })
})

test('a picture of oneself is turned, cut and in use at once', async () => {
  const { page, see, tap, settled, world } = await openApp({ loggedIn: true })
  await tap('我的')
  await settled()
  await page.locator('.profile .frame').tap()
  const chooser = page.waitForEvent('filechooser')
  await tap('从相册选择')
  // Red on the left and blue on the right show later which way the picture was turned. The bytes
  // leave the page as plain numbers because results of `evaluate` are serialised.
  const left = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(400, 300)
    const context = canvas.getContext('2d')!
    context.fillStyle = '#f00'
    context.fillRect(0, 0, 200, 300)
    context.fillStyle = '#00f'
    context.fillRect(200, 0, 200, 300)
    return Array.from(new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer()))
  })
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.from(left) })
  await page.getByText('旋转').tap()
  await page.getByText('完成').tap()
  await see('头像已更新').waitFor()

  const { avatar } = world.people[0]!
  await page.locator(`.profile img[src="${avatar}"]`).waitFor()
  const colours = await page.evaluate(async url => {
    const picture = await createImageBitmap(await (await fetch(url)).blob())
    const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
    context.drawImage(picture, 0, 0)
    // Reads one pixel at a share of the width and height, so the size after cutting does not
    // matter.
    const at = (x: number, y: number) => context.getImageData(x * picture.width, y * picture.height, 1, 1).data[0]! > 128 ? 'red' : 'blue'
    return [at(0.1, 0.1), at(0.9, 0.1), at(0.1, 0.9), at(0.9, 0.9)]
  }, avatar)
  // The order is top left, top right, bottom left, bottom right. Red went from the left to the
  // top: a quarter turn clockwise.
  expect(colours).toEqual(['red', 'red', 'blue', 'blue'])
})

test('a picture that had no network comes when the phone is online again', async () => {
  const { page, tap, settled } = await openApp({ loggedIn: true })
  const pictures = '**/sandbox/avatar/**'
  await page.route(pictures, route => route.abort())
  await tap('我的')
  await settled()
  const shown = () => page.locator('.profile .frame img').getAttribute('src')
  await expect.poll(shown).toMatch(/^data:/)
  await page.unroute(pictures)
  // Lifting the route tells the page nothing; going offline and back makes the browser announce
  // the network.
  const reconnect = async () => { for (const offline of [true, false]) await page.context().setOffline(offline) }
  await expect.poll(() => reconnect().then(shown), { interval: 1000 }).toContain('/sandbox/avatar/')          // the page can hear of the network before it carries
})
