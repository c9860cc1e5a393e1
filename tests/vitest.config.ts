import { defineConfig } from 'vitest/config'

/** The built application in a real browser. Each file has an application of its own. */
export default defineConfig({
  root: import.meta.dirname,
  test: {
    include: ['**/*.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // What a test provokes on purpose reads like a fault; it is printed only where the test fails.
    silent: 'passed-only',
    maxWorkers: 3,
    env: { TZ: 'Asia/Seoul' },
  },
})
