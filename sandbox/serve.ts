import { serve } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { compress } from 'hono/compress'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { createSandbox } from './sandbox'
import { SANDBOX_BUILD } from './settings'

interface Ways {
  /** With one it speaks https. */
  certificate?: { key: string, cert: string }
  /** Where the built app lies. */
  build?: string
}

/** The built app and its sandbox in one server; port 0 takes any free one. */
export async function serveApp(port: number, { certificate, build = SANDBOX_BUILD }: Ways = {}) {
  const { app, world, phones } = createSandbox()
  app.use(compress())
  // With the policy that the build writes into the page, all that keeps it to itself.
  app.use(async (context, next) => {
    await next()
    context.header('Content-Security-Policy', "frame-ancestors 'self'")
    context.header('Cross-Origin-Opener-Policy', 'same-origin')
    context.header('X-Content-Type-Options', 'nosniff')
  })
  app.use('/assets/*', async (context, next) => {
    await next()
    context.header('Cache-Control', 'public, max-age=31536000, immutable')
  })
  app.use(serveStatic({ root: build }))
  app.get('*', async context => context.html(await readFile(`${build}/index.html`, 'utf8')))

  const server = serve({ fetch: app.fetch, port, ...certificate && { createServer, serverOptions: certificate } })
  server.on('upgrade', phones.upgrade)
  await new Promise(resolve => server.once('listening', resolve))
  const url = `${certificate ? 'https' : 'http'}://localhost:${(server.address() as AddressInfo).port}`
  const close = () => {
    phones.hangUp()
    server.close()
  }
  return { url, world, server, close }
}
