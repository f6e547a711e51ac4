import { defineConfig } from 'vitest/config'

/** The journeys in a real browser, against the built app. */
export default defineConfig({
  test: { include: ['e2e/**/*.test.ts'], globalSetup: 'e2e/setup.ts', testTimeout: 90_000, hookTimeout: 60_000, maxWorkers: 3 },
})
