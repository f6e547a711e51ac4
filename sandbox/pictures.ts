/*
 * Answers requests for SVG pictures by drawing them on the spot from the name in the path. Each
 * kind has a function from name to SVG text, and a single loop turns them all into routes with the
 * same headers. A function that yields nothing leads to a 404. The imported setTimeout returns a
 * promise and hides the global one in this module.
 */
import { setTimeout } from 'node:timers/promises'
import type { Hono } from 'hono'
import { renderSVG } from 'uqr'
import { fraudAdvice } from './drawings/advice'
import { cover, face, logo } from './drawings/covers'
import { landscape } from './drawings/landscape'
import { longPicture } from './drawings/long-picture'
import { seedOf } from './drawings/palettes'
import { projectAdvice } from './projects/cards'
import type { World } from './world'

/**
 * All pictures are drawn when somebody asks for them: /sandbox/cover/coffee-7-400x300.svg, /sandbox/picture/beach-750x500.svg.
 * A name that starts with "slow" arrives in pieces over some seconds, one that starts with "broken" is no picture.
 */
export function pictures(app: Hono, world: World) {
  // Splits "coffee-7-400x300" into "coffee-7", 400 and 300. A name without a size at its end
  // yields undefined, and so a 404.
  const sized = (draw: (name: string, width: number, height: number) => string) => (file: string) => {
    const [, name, width, height] = /^(.+)-(\d+)x(\d+)$/.exec(file) ?? []
    return name && draw(name, Number(width), Number(height))
  }
  const drawings: Record<string, (name: string) => string | undefined> = {
    picture: sized(landscape),
    cover: sized(cover),
    logo: name => logo(name),
    avatar(id) {
      // Ids are compared as text because they come from the path. An id that belongs to no
      // business, or to nobody, still gets a face.
      const business = world.people.find(person => String(person.id) === id)?.business
      return business ? logo(business, Number(id)) : face(seedOf(id))
    },
    poster(id) {
      const project = world.projects.find(id)
      return project && longPicture(projectAdvice(project))
    },
    guide: () => longPicture(fraudAdvice),
    qrcode: text => renderSVG(text, { border: 2 }),
  }
  for (const [kind, draw] of Object.entries(drawings)) {
    app.get(`/sandbox/${kind}/:file{.+\\.svg}`, context => {
      const name = context.req.param('file').replace(/\.svg$/, '')
      // A broken picture arrives with status 200 and the type of an SVG, so it fails when it is
      // decoded, not when it is loaded.
      const picture = name.startsWith('broken') ? 'no picture' : draw(name)
      if (!picture) return context.notFound()
      // Encoded first, because Content-Length counts bytes and a Chinese character takes three in
      // UTF-8.
      const body = new TextEncoder().encode(picture)
      return context.body(name.startsWith('slow') ? inPieces(body) : body, 200, {
        'Content-Type': 'image/svg+xml', 'Content-Length': String(body.length),
        'Access-Control-Allow-Origin': '*', 'Cache-Control': 'public, max-age=3600',
      })
    })
  }
}

function inPieces(body: Uint8Array<ArrayBuffer>, pieces = 12) {
  // Rounded up so that the pieces cover the whole body: 1000 bytes make eleven pieces of 84 and
  // one of 76, about three seconds in all. The last slice simply stops at the end.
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
