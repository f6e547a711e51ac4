import { createServer } from 'vite'
import type { TestProject } from 'vitest/node'
import { findChromium } from './chromium'

declare module 'vitest' {
  interface ProvidedContext {
    chromium: string
    /** Where the development server runs. */
    modules: string
  }
}

export default async function setup(project: TestProject) {
  process.loadEnvFile('.env')
  project.provide('chromium', findChromium())
  const server = await createServer({ server: { host: '127.0.0.1', port: 0 }, logLevel: 'error' })
  await server.listen()
  await server.warmupRequest('/src/main.ts')
  project.provide('modules', server.resolvedUrls!.local[0]!.slice(0, -1))
  return () => server.close()
}
