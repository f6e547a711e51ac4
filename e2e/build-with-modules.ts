import { readdirSync, readFileSync } from 'node:fs'
import { build } from 'vite'

export const MODULES = 'node_modules/.cache/journeys'

/** The modules that journeys import by their place, as "/src/core/stack.ts". */
const IMPORTED = /'\/((?:src|e2e)\/[^']+)'/g

/** The module's place in the build with modules. */
export const builtPlaces = (script: string) => script.replace(IMPORTED, "'/$1.js'")

/** The built app once more, where journeys can import its modules: much quicker than a development server, which sends each file alone. */
export async function buildWithModules() {
  const journeys = readdirSync('e2e').filter(file => file.endsWith('.ts')).map(file => readFileSync(`e2e/${file}`, 'utf8')).join()
  const modules = new Set(Array.from(journeys.matchAll(IMPORTED), ([, place]) => place!))
  await build({
    mode: 'sandbox',
    logLevel: 'error',
    build: {
      outDir: MODULES, emptyOutDir: true, minify: false, reportCompressedSize: false,
      cssCodeSplit: false,                          // nobody fetches the style of a module that is imported by hand
      rolldownOptions: {
        input: { index: 'index.html', ...Object.fromEntries(Array.from(modules, place => [place, place])) },
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: ({ name }) => modules.has(name) ? '[name].js' : 'assets/[name]-[hash].js' },
      },
    },
  })
}
