import type { TestProject } from 'vitest/node'
import { buildWithModules } from './build-with-modules'
import { findChromium } from './chromium'

declare module 'vitest' {
  interface ProvidedContext {
    chromium: string
  }
}

export default async function setup(project: TestProject) {
  project.provide('chromium', findChromium())
  await buildWithModules()
}
