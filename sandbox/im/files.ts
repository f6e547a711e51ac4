import { randomUUID } from 'node:crypto'
import type { Servers } from '../endpoint'

/** The pictures and videos that people send each other. Only who knows the address finds them. */
export function files({ web }: Servers) {
  const kept = new Map<string, Blob>()

  web.post('/sandbox/im/files', async context => {
    const id = randomUUID()
    kept.set(id, await context.req.blob())
    return context.json({ url: `/sandbox/im/files/${id}` })
  })

  /** A browser plays a video from any place when it can ask for parts. */
  web.get('/sandbox/im/files/:id', context => {
    const file = kept.get(context.req.param('id'))
    if (!file) return context.notFound()
    const headers = {
      'Content-Type': file.type, 'Accept-Ranges': 'bytes', 'Cache-Control': 'private, max-age=31536000, immutable',
      'Content-Security-Policy': 'sandbox',                       // a drawing could hold a script
    }
    const { size } = file
    const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(context.req.header('Range') ?? '') ?? []
    if (!first && !last) return context.body(file.stream(), 200, { ...headers, 'Content-Length': String(size) })
    const start = first ? Number(first) : Math.max(0, size - Number(last))
    const end = first && last ? Math.min(Number(last) + 1, size) : size
    if (start >= end) return context.body(null, 416, { 'Content-Range': `bytes */${size}` })
    const part = { 'Content-Length': String(end - start), 'Content-Range': `bytes ${start}-${end - 1}/${size}` }
    return context.body(file.slice(start, end).stream(), 206, { ...headers, ...part })
  })
}
