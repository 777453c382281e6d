import { defineConfig } from 'vitest/config'
import { WAITING_LIMIT } from './test/pages/waiting-limit.ts'

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{src,scripts}/**/*.test.{ts,tsx}'],
          isolate: false,
          setupFiles: ['test/reset-engine.ts'],
          globalSetup: ['test/generate-files.ts'],
          // A machine that runs all checks at once can be slow.
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
      {
        test: {
          name: 'pages',
          include: ['test/pages/**/*.test.ts'],
          isolate: false,
          globalSetup: ['test/pages/serve-pages.ts'],
          // Longer than a test waits for anything, so that its message names what did not come.
          testTimeout: 5 * WAITING_LIMIT,
          hookTimeout: WAITING_LIMIT,
          expect: { poll: { timeout: WAITING_LIMIT } },
        },
      },
    ],
  },
})
