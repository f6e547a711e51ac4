/*
 * Runs `findChromium` and `buildWithModules` side by side before the tests and provides the
 * browser to them as `chromium`.
 */
import type { TestProject } from 'vitest/node'
import { buildWithModules } from './build-with-modules'
import { findChromium, type Chromium } from './chromium'

declare module 'vitest' {
  interface ProvidedContext {
    chromium: Chromium
  }
}

export default async function setup(project: TestProject) {
  const [chromium] = await Promise.all([findChromium(), buildWithModules()])
  project.provide('chromium', chromium)
}
