/*
 * Keeps uploaded pictures in memory and serves them by number. Both upload routes share one
 * handler, which reads the type from the first bytes rather than from what the sender claims.
 */
import type { Answer, Servers } from '../endpoint'
import { Refusal } from '../refusal'

/** What a picture begins with. */
const kinds: [type: string, start: RegExp][] = [
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/png', /^\x89PNG/],
  ['image/gif', /^GIF8/],
  ['image/webp', /^RIFF.{4}WEBP/s],
]

/** Takes pictures from both sides of the app, and shows them to everybody. */
export function uploads({ web, user, merchant }: Servers) {
  // A picture's number in its URL is its position plus one, so entries may only be appended:
  // removing one would shift all later URLs.
  const pictures: { type: string, content: Buffer<ArrayBuffer> }[] = []

  const keep: Answer = async ({ body: { file }, origin }) => {
    if (!(file instanceof File)) throw new Refusal(400, 'body.file must be a file')
    const content = Buffer.from(await file.arrayBuffer())
    // Latin-1 turns each byte into one character, as the patterns expect. Twelve bytes are just
    // enough for WebP: RIFF, four of any value, WEBP.
    const [type] = kinds.find(([, start]) => start.test(content.toString('latin1', 0, 12))) ?? []
    if (!type) throw new Refusal(400, '图片无法识别，请换一张')
    pictures.push({ type, content })
    return { url: `${origin}/sandbox/upload/${pictures.length}` }
  }
  user('POST', '/app/file/upload', { as: 'user', body: { file: 'any' } }, keep)
  merchant('POST', '/merchant/file/upload', { as: 'merchant', body: { file: 'any' } }, keep)

  web.get('/sandbox/upload/:number', context => {
    const picture = pictures[Number(context.req.param('number')) - 1]
    return picture ? context.body(picture.content, 200, { 'Content-Type': picture.type }) : context.notFound()
  })
}
