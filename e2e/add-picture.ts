/*
 * Hands a picture to the file chooser that a caption opens, with a tiny one ready to use.
 */
import { TOP, type openPhone } from './app'

export const tiny: { name: string, mimeType: string, buffer: Buffer } = { name: 'a.gif', mimeType: 'image/gif', buffer: Buffer.from('R0lGODlhAQABAIAAAP8AAAAA/yH5BAAKAAAALAAAAAABAAEAAAICRAEAOw==', 'base64') }

/** Picks a picture from the gallery in the form on top. */
export async function addPicture({ page, settled }: Pick<Awaited<ReturnType<typeof openPhone>>, 'page' | 'settled'>, caption: string, picture = tiny) {
  await settled()
  // Listens before the tap, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await page.locator(TOP).getByText(caption).tap()
  await (await chooser).setFiles(picture)
}
