import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import packageJson from './package.json' with { type: 'json' }

/** The sandbox inside the development server; a change of its code makes its world anew. */
const sandbox: Plugin = {
  name: 'sandbox',
  apply: 'serve',
  configureServer(server) {
    server.middlewares.use(async (request, response, next) => {
      if (!/^\/(api|merchant-api|sandbox)\//.test(request.url ?? '')) return next()
      const { listen } = await server.ssrLoadModule('/sandbox/dev.ts')
      await listen(request, response)
    })
  },
}

export default defineConfig({
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), sandbox],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  define: {
    __APP_VERSION__: JSON.stringify(packageJson.version),
    __BUILD_NUMBER__: JSON.stringify('27'),
  },
  build: { target: 'chrome108', assetsInlineLimit: 2048 },
  test: { include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'], silent: 'passed-only' },
})
