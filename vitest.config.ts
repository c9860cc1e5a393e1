import { defineConfig } from 'vitest/config'

/**
 * The tests need Node.js 24.4 or newer. `npm run check` brings its own; an editor that starts them may have another, and
 * has to be told of the one in `node_modules/node-…/bin`.
 */
export default defineConfig({
  test: {
    include: ['{common,main,bridge,renderer,stand-ins,scripts}/**/*.test.{ts,tsx}'],
    environment: 'node',
    // Files share a worker and its modules: half the time. So a test leaves stores and globals as it found them.
    isolate: false,
    // What a test provokes on purpose reads like a fault; it is printed only where the test fails.
    silent: 'passed-only',
    setupFiles: ['./scripts/offline-page.ts'],
    // Limits for what hangs; a busy computer is no fault.
    testTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
    // Korean dates and local time stamps are part of what is tested.
    env: { TZ: 'Asia/Seoul' },
  },
})
