import type { TestProject } from 'vitest/node'
import { buildWithModules } from './build-with-modules'
import { findChromium, type Chromium } from './chromium'

declare module 'vitest' {
  interface ProvidedContext {
    chromium: Chromium
  }
}

export default async function setup(project: TestProject) {
  process.loadEnvFile('.env')
  project.provide('chromium', findChromium())
  await buildWithModules()
}
