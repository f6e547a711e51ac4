import type { TestProject } from 'vitest/node'
import { findChromium } from './chromium'

declare module 'vitest' {
  interface ProvidedContext {
    chromium: string
  }
}

export default function setup(project: TestProject) {
  process.loadEnvFile('.env')
  project.provide('chromium', findChromium())
}
