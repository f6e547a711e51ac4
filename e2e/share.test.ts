/*
 * Opens the share sheet of a project, lets its first request for an address fail, retries, saves
 * the poster and examines the saved picture point by point. The address from the answer is encoded
 * here once more, and the poster's code must match that module by module. The page that made the
 * picture also decodes it, so places on the screen can be turned into places in the picture.
 */
import { readFile } from 'node:fs/promises'
import type { Download } from 'playwright-core'
import { encode } from 'uqr'
import { expect, test } from 'vitest'
import { openWithModules } from './app'

const AVATAR = 'https://elsewhere.test/avatar.svg'
const script = `
  import { ProjectCard } from '/src/services/project-card.ts'
  import { showProjectShareSheet } from '/src/features/projects/share/show-project-share-sheet.ts'
  void showProjectShareSheet(ProjectCard.of({ id: '1001', title: '周末遛狗', publisherName: '小满', publisherAvatar: '${AVATAR}' }))`

test('a poster waits for its address; then a double tap saves one picture, whose code leads there', async () => {
  let requests = 0
  const { page, tap, see } = await openWithModules(script, {
    prepare: async page => {
      // Fails the first request alone, which brings up the button to load again.
      await page.route('**/share-url?*', route => ++requests === 1 ? route.abort() : route.continue())
      // A red avatar that may be shown, but not read.
      const body = '<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96"><path d="M0 0h96v96H0z" fill="red"/></svg>'
      // Names the picture's own origin instead of the page's, so a request with CORS fails while a
      // plain image still loads.
      const headers = { 'Content-Type': 'image/svg+xml', 'Access-Control-Allow-Origin': 'https://elsewhere.test' }
      await page.route(AVATAR, route => route.fulfill({ headers, body }))
    },
  })
  await tap('生成海报')
  await see('重新加载').waitFor()
  const save = page.getByLabel('保存到相册')
  expect(await save.isDisabled()).toBe(true)
  const answer = page.waitForResponse('**/share-url?*')
  await tap('重新加载')
  const { data: address } = await (await answer).json() as { data: string }
  expect(address).toContain('id=1001')

  const saved: Download[] = []
  page.on('download', download => saved.push(download))
  // Waits for the notice while clicking, as it may be gone again afterwards.
  await Promise.all([see('已保存到相册').waitFor(), save.dblclick()])
  await page.waitForTimeout(500)                       // a second picture would be there by now
  expect(saved).toHaveLength(1)

  const picture = await readFile(await saved[0]!.path(), 'base64')
  // Without a border, `data` has `size` rows of `size` modules, true where dark.
  const { size, data } = encode(address, { border: 0 })
  const seen = await page.evaluate(async ([picture, size]) => {
    const bitmap = await createImageBitmap(await (await fetch(`data:image/png;base64,${picture}`)).blob())
    const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d', { willReadFrequently: true })!
    context.drawImage(bitmap, 0, 0)
    const poster = document.querySelector('.poster')!.getBoundingClientRect()
    // Turns a place on the screen into one in the picture, which has three points per pixel: 10 to
    // the right of the poster's edge is column 30. Drops the alpha value.
    const at = (x: number, y: number) => [...context.getImageData((x - poster.x) * 3, (y - poster.y) * 3, 1, 1).data.slice(0, 3)]
    const code = document.querySelector('[aria-label="二维码"]')!.getBoundingClientRect()
    const module = code.width / size
    // Samples the middle of a module, away from blurred edges. Indexes of -1 and `size` lie just
    // outside the code.
    const isDark = (column: number, row: number) => Math.max(...at(code.x + (column + 0.5) * module, code.y + (row + 0.5) * module)) < 100
    const avatar = document.querySelector('.poster header img')!.getBoundingClientRect()
    return {
      size: [bitmap.width / poster.width, bitmap.height / poster.height],
      pointsPerModule: module * 3,
      // With one module more on each side, which must be light.
      code: Array.from({ length: size + 2 }, (_, row) => Array.from({ length: size + 2 }, (_, column) => isDark(column - 1, row - 1))),
      avatar: at(avatar.x + 8, avatar.y + 10),
    }
  }, [picture, size] as const)

  expect(seen.size).toEqual([3, 3])
  expect(seen.pointsPerModule).toBeGreaterThanOrEqual(3)
  // Expected around the code: a light row above and below, and one light module at either end of
  // each row. With a `size` of 25 that makes 27 by 27.
  const light = Array<boolean>(size + 2).fill(false)
  expect(seen.code).toEqual([light, ...data.map(row => [false, ...row, false]), light])
  // Had the red avatar been drawn, this would be [255, 0, 0].
  expect(seen.avatar).toEqual([0xd5, 0xeb, 0xc8])            // the picture of nobody
})
