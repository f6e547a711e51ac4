import { TOP, type openPhone } from './app'

/** Picks a picture from the gallery in the form on top. */
export async function addPicture({ page, settled }: Pick<Awaited<ReturnType<typeof openPhone>>, 'page' | 'settled'>, caption: string) {
  await settled()
  const chooser = page.waitForEvent('filechooser')
  await page.locator(TOP).getByText(caption).tap()
  await (await chooser).setFiles({ name: 'a.gif', mimeType: 'image/gif', buffer: Buffer.from('R0lGODlhAQABAIAAAP8AAAAA/yH5BAAKAAAALAAAAAABAAEAAAICRAEAOw==', 'base64') })
}
