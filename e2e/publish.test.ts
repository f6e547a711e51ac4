/*
 * Takes a merchant through the form for projects. The first test fills it in, publishes past a
 * failed upload, then opens the same project for editing past a failed load, and compares `world`
 * after each save. The second checks on a small screen that a field stays in sight when the
 * keyboard takes its room.
 */
import { expect, test } from 'vitest'
import { addPicture } from './add-picture'
import { openWithModules, TOP } from './app'

test('a merchant publishes a project with all that it can have, and changes it later', async () => {
  const phone = await openWithModules('', { asMerchant: true, verified: true })
  const { page, top, world, control, see, tap, field, settled } = phone
  const me = world.people[1]!
  await top.getByLabel('发布项目').tap()
  await tap('副业项目')
  await see('发布副业').waitFor()
  await field('请输入副业标题').fill('周末帮我整理照片')
  await field('请输入副业详情').fill('照片有三千张，按年份归好就行')
  await addPicture(phone, '添加图片')
  await tap('日结')
  await tap('添加微信')
  await field('请输入微信号').fill('aze_2024')
  await tap('展开')
  await tap('最低年龄')
  await tap('18 岁')
  await settled()
  await tap('添加')
  await tap('浙江省')
  await tap('杭州市')
  await settled()

  await control({ obstacle: { path: '/merchant/file/upload', status: 500 } })
  await tap('确认发布')
  await see('第1张图片上传失败，请重试').waitFor()
  // The form has kept its entries, so a second tap is enough. One stored image shows that the
  // failed try left no double.
  await tap('确认发布')
  await see('发布成功').waitFor()
  const project = world.projects.of(me.id)[0]!
  expect(project).toMatchObject({
    title: '周末帮我整理照片', tags: ['日结'], ageMin: 18, contacts: [{ contactType: 'wechat', contactValue: 'aze_2024' }], regions: [{ cityName: '杭州市' }],
  })
  expect(project.images).toHaveLength(1)
  await settled()

  const contacts = [{ contactType: 'phone' as const, contactValue: '+86 139 0013 9000', remark: '', enabled: true }]
  // Written past the form, to see how it treats data that it would not produce itself: the
  // contacts must come back unchanged although nobody touches them.
  Object.assign(project, { contacts, description: '照'.repeat(2500) })
  await control({ obstacle: { path: `/merchant/project/${project.id}`, status: 500 } })
  await page.evaluate(projectId => (window as any).stack.open('/merchant/publish', { projectId }), String(project.id))
  await see('项目加载失败，请重试').waitFor()
  // Without the loaded project there is nothing to save, so the button must not be offered.
  expect(await see('保存修改').count()).toBe(0)
  await tap('重新加载')
  await see('编辑副业').waitFor()
  await field('请输入副业标题').fill('周末帮我整理旧照片')
  // The caret goes to the end. Backspace leaves 2499 characters, and of the two typed next only
  // the first fits, which makes 2500 again.
  await field('请输入副业详情').press('Control+End')
  await page.keyboard.press('Backspace')
  await page.keyboard.type('片好')
  await page.locator(TOP).getByLabel('移除图片').tap()
  await tap('保存修改')
  await see('编辑成功').waitFor()
  expect(project.description, 'longer than it may be now: corrected, but no longer').toBe(`${'照'.repeat(2499)}片`)
  expect(project).toMatchObject({ title: '周末帮我整理旧照片', images: [], ageMin: 18, regions: [{ cityName: '杭州市' }], contacts })
})

test('what a merchant types into stays above the keyboard', async () => {
  const { page, top, tap, field, settled } = await openWithModules('', { asMerchant: true, verified: true })
  await page.setViewportSize({ width: 320, height: 568 })
  await top.getByLabel('发布项目').tap()
  await tap('线上兼职')
  await tap('添加手机号')
  for (const hint of ['请输入手机号', '添加备注（选填）', '请输入项目标题', '请输入项目详情']) {
    await page.setViewportSize({ width: 320, height: 568 })
    await field(hint).tap()
    // A lower window imitates the keyboard. Each round starts from the full height, so every field
    // has to be brought into view by itself.
    await page.setViewportSize({ width: 320, height: 310 })
    await settled()
    const place = await field(hint).evaluate(el => {
      const [box, view] = [el, el.closest('.scroll')!].map(one => one.getBoundingClientRect())
      // The room above and below the field within its scroll area; if either is not positive, the
      // field is cut off or touches the edge.
      return [box!.top - view!.top, view!.bottom - box!.bottom]
    })
    expect(Math.min(...place), hint).toBeGreaterThan(0)
  }
})
