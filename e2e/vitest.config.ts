import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

/** The journeys in a real browser, against the built app. */
export default defineConfig({
  test: {
    include: ['e2e/**/*.test.ts'], globalSetup: 'e2e/setup.ts', isolate: false,
    maxWorkers: availableParallelism(),
    testTimeout: 120_000, hookTimeout: 60_000, expect: { poll: { timeout: 20_000 } },
  },
})
