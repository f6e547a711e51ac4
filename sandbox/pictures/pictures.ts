/*
 * Registers one GET route for each kind of picture and answers with SVG text or PNG pixels. The
 * file name in the URL is split into name and format, the drawing function for the kind turns the
 * name into SVG text, and a drawing that comes back empty becomes a 404. PNGs are rendered once
 * and kept; SVGs are drawn anew on each request.
 */
import { Resvg } from '@resvg/resvg-js'
import { setTimeout } from 'node:timers/promises'
import { renderSVG } from 'uqr'
import type { Servers } from '../endpoint'
import { projectAdvice } from '../projects/cards'
import { fraudAdvice } from './drawings/advice'
import { cover, face, logo } from './drawings/covers'
import { landscape } from './drawings/landscape'
import { licence } from './drawings/licences'
import { longPicture } from './drawings/long-picture'
import { seedOf } from './drawings/palettes'

/**
 * All pictures are drawn when somebody asks for them: /sandbox/picture/beach-750x500.svg, or in pixels /sandbox/cover/coffee-7-400x300.png.
 * Those can also be had smaller: "?x-oss-process=image/resize,w_200".
 * One whose name starts with "slow" arrives in pieces over some seconds.
 */
export function pictures({ web, world }: Servers) {
  // The first group is greedy, so only the last "-WxH" is taken as the size: "coffee-7-400x300"
  // gives the name "coffee-7", 400 and 300. A file name without a size yields undefined, hence a
  // 404.
  const sized = (draw: (name: string, width: number, height: number) => string) => (file: string) => {
    const [, name, width, height] = /^(.+)-(\d+)x(\d+)$/.exec(file) ?? []
    return name && draw(name, Number(width), Number(height))
  }
  const drawings: Record<string, (name: string) => string | undefined> = {
    picture: sized(landscape),
    cover: sized(cover),
    logo: name => logo(name),
    // An id that belongs to nobody still gets a face, drawn without a sex.
    avatar(id) {
      const { business, sex } = world.people.find(person => String(person.id) === id) ?? {}
      return business ? logo(business, Number(id)) : face(seedOf(id), sex)
    },
    poster(id) {
      const project = world.projects.find(id)
      return project && longPicture(projectAdvice(project))
    },
    licence,
    guide: () => longPicture(fraudAdvice),
    qrcode: text => renderSVG(text, { border: 2 }),
  }
  // Keyed by the full URL with its query, because the same picture at w_200 and at full size are
  // different bitmaps.
  const bitmaps = new Map<string, Uint8Array<ArrayBuffer>>()
  for (const [kind, draw] of Object.entries(drawings)) {
    web.get(`/sandbox/${kind}/:file{.+\\.(svg|png)}`, context => {
      const { url } = context.req
      const [, name, format] = /^(.+)\.(svg|png)$/.exec(context.req.param('file'))!
      let body = bitmaps.get(url)
      if (!body) {
        const picture = draw(name!)
        if (!picture) return context.notFound()
        if (format === 'png') bitmaps.set(url, body = inPixels(picture, context.req.query('x-oss-process')))
        else body = new TextEncoder().encode(picture)
      }
      return context.body(name!.startsWith('slow') ? inPieces(body) : body, 200, {
        'Content-Type': format === 'png' ? 'image/png' : 'image/svg+xml', 'Content-Length': String(body.length),
        'Access-Control-Allow-Origin': '*', 'Cache-Control': 'public, max-age=3600',
      })
    })
  }
}

/**
 * "image/resize,w_200" fixes the width at 200 and the height follows in proportion; without a
 * resize the drawing keeps its own size.
 */
function inPixels(picture: string, process = '') {
  const [, side, value] = /resize,([wh])_(\d+)/.exec(process) ?? []
  const fitTo = side ? { mode: side === 'w' ? 'width' as const : 'height' as const, value: Number(value) } : { mode: 'original' as const }
  return new Uint8Array(new Resvg(picture, { fitTo, font: { loadSystemFonts: false } }).render().asPng())
}

/**
 * Waits 250 ms before each piece, so twelve take about three seconds. For 1000 bytes a piece is 84
 * long: eleven make 924 and the last holds 76. Rounding up ensures that no thirteenth is needed.
 */
function inPieces(body: Uint8Array<ArrayBuffer>, pieces = 12) {
  const length = Math.ceil(body.length / pieces)
  let sent = 0
  return new ReadableStream<Uint8Array>({
    async pull(controller) {
      await setTimeout(250)
      controller.enqueue(body.slice(sent, sent += length))
      if (sent >= body.length) controller.close()
    },
  })
}
