import { createHash } from 'node:crypto'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { FileSystemIconLoader } from 'unplugin-icons/loaders'
import icons from 'unplugin-icons/vite'
import type { Plugin, Rolldown } from 'vite'
import { defineConfig } from 'vitest/config'
import packageJson from './package.json' with { type: 'json' }
import { release } from './release.ts'
import { SANDBOX_BUILD, sandboxSettings } from './sandbox/settings.ts'

/** The sandbox inside the development server; a change of its code makes its world anew. */
const sandbox: Plugin = {
  name: 'sandbox',
  apply: 'serve',
  configureServer(server) {
    const isForSandbox = (url = '') => /^\/(api|merchant-api|sandbox|h5)\//.test(url)
    let current: Record<string, any> = {}
    const load = async () => {
      const loaded = await server.ssrLoadModule('/sandbox/dev.ts')
      if (loaded !== current) current.hangUp?.()       // the phones call again, and reach the new world
      return current = loaded
    }
    server.middlewares.use((request, response, next) => {
      if (!isForSandbox(request.url)) return next()
      load().then(({ listen }) => listen(request, response)).catch(next)
    })
    server.httpServer?.on('upgrade', (request, socket, head) => {
      if (isForSandbox(request.url)) load().then(({ upgrade }) => upgrade(request, socket, head)).catch(() => socket.destroy())
    })
  },
}

/**
 * Writes into the built page whose code may run in it: only its own server's. Pictures, videos, requests and frames may lead anywhere,
 * frames also to other apps of the phone, which no rule for addresses allows.
 */
const contentPolicy: Plugin = {
  name: 'content-policy',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const inline = Array.from(html.matchAll(/<script>(.*?)<\/script>/gs), ([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`)
      const rules = [
        `script-src 'self' ${inline.join(' ')}`, "style-src 'self' 'unsafe-inline'", "object-src 'none'", "base-uri 'none'", "form-action 'none'",
      ]
      return [{ tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content: rules.join('; ') }, injectTo: 'head-prepend' }]
    },
  },
}

/** Has the browser compile all functions of a script as it loads, beside the page's own work, instead of each one when it is first called. */
const compileHint: Plugin = {
  name: 'compile-hint',
  apply: 'build',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      for (const file of Object.values(bundle)) if (file.type === 'chunk') file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
    },
  },
}

/** Whether the module comes with `page`, which reaches it without a dynamic import. */
function isNeededBy(page: string, id: string, modules: Rolldown.ChunkingContext, seen = new Set<string>()): boolean {
  if (id.endsWith(page)) return true
  if (seen.has(id)) return false
  seen.add(id)
  return modules.getModuleInfo(id)?.importers.some(importer => isNeededBy(page, importer, modules, seen)) ?? false
}

/** The app's own drawings as components, beside Iconify's icons. Of one in an `img` the browser makes a whole document. */
const drawings = {
  activity: FileSystemIconLoader('src/assets/activity'),
  images: FileSystemIconLoader('src/assets/images'),
  merchant: FileSystemIconLoader('src/assets/merchant'),
}

const place = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** A release is what Vite builds unless told otherwise. Every other mode is for the sandbox, development and tests too. */
export default defineConfig(({ mode }) => {
  const isRelease = mode === 'production'
  if (!isRelease) Object.assign(process.env, sandboxSettings)              // what is there wins over every file
  return {
    plugins: [
      vue({ features: { optionsAPI: false } }), icons({ compiler: 'vue3', scale: 1, customCollections: drawings }),
      isRelease ? release : sandbox, contentPolicy, compileHint,
    ],
    resolve: {
      alias: {
        '@/platform/host': place(isRelease ? 'src/platform/host.ts' : 'src/platform/sandbox-phone.ts'),
        '@': place('src'),
      },
    },
    define: {
      __APP_VERSION__: JSON.stringify(packageJson.version),
      __BUILD_NUMBER__: JSON.stringify('27'),
    },
    build: {
      outDir: isRelease ? 'dist' : SANDBOX_BUILD,
      target: ['chrome111', 'safari16.4', 'firefox125'],
      assetsInlineLimit: 2048,
      modulePreload: { polyfill: false },
      rolldownOptions: {
        output: {
          // A slow phone answers nobody while it asks for dozens of small files. So the first screen, what it asks for next, and a project come as one each;
          // what a project shares with many pages, too, or they would all need the project's.
          codeSplitting: {
            groups: [
              { file: 'first', page: '/src/main.ts' },
              { file: 'messages', page: '/MessagesBadge.vue' },
              { file: 'fees', page: '/paid-fees.ts' },
              { file: 'shared', page: '/JobDetailPage.vue', minShareCount: 8 },
              { file: 'project', page: '/JobDetailPage.vue' },
            ].map(({ file, page, ...rules }) => ({
              ...rules, debugName: file, name: (id: string, modules: Rolldown.ChunkingContext) => isNeededBy(page, id, modules) ? file : null,
            })),
          },
        },
      },
    },
    test: {
      include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'], silent: 'passed-only',
      isolate: false, setupFiles: 'src/testing/fresh-modules.ts',
      testTimeout: 30_000, hookTimeout: 30_000, expect: { poll: { timeout: 15_000, interval: 5 } },
    },
  }
})
