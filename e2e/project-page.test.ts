/*
 * Opens single projects by their address and checks what their page shows and where it leads.
 * `openProject` returns once the heading is there and the page rests, so that the tests can
 * measure and scroll at once.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'

async function openProject(id: number) {
  const app = await openApp({ path: `/job/detail?id=${id}` })
  // Looked up anew at each use, this is whichever page lies uppermost: the other project after a
  // tap, the first one again after going back.
  const top = app.page.locator('.layer:last-child')
  await top.getByRole('heading', { name: /详情$/ }).waitFor()
  await app.settled()
  return { ...app, top }
}

test('a project leads to its pictures and to others like it; back, it stands where it was left', async () => {
  const { page, top, settled, see, tap } = await openProject(1101)
  const title = await top.locator('h2').textContent()
  await top.getByLabel('示例 2').tap()
  await see(/^2\s*\/\s*\d+$/).waitFor()
  await settled()
  await page.goBack()
  await settled()

  await tap('高薪')
  const other = top.locator('article h3').first()
  await other.scrollIntoViewIfNeeded()
  const scrolled = () => top.locator('.scroll').evaluate(el => el.scrollTop)
  const place = await scrolled()
  // From 0 the comparison at the end would prove nothing, since a page built anew starts there
  // too.
  expect(place).toBeGreaterThan(0)
  const otherTitle = await other.textContent()
  await other.tap()
  await expect.poll(() => top.locator('h2').textContent()).toBe(otherTitle)
  await settled()
  await page.goBack()
  await settled()
  expect([await top.locator('h2').textContent(), await scrolled()]).toEqual([title, place])
})

test('one long picture or a web page can take the place of the details', async () => {
  const picture = await openProject(1025)
  await expect.poll(() => picture.top.locator('.scroll img').first().evaluate(img => img.clientHeight)).toBeGreaterThan(400)
  // The picture replaces the notes but leaves the button to apply; a web page takes that away as
  // well.
  expect([await picture.top.getByText('项目须知').count(), await picture.top.getByText('立即报名').count()]).toEqual([0, 1])

  const web = await openProject(1026)
  await web.top.locator('iframe').waitFor()
  expect(await web.top.getByText('立即报名').count()).toBe(0)
})
