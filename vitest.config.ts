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
          testTimeout: 30_000,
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
          // Once in some hundred times Chromium's own code blocks a page for good when six pages at once open panels: not even
          // its debugger gets an answer then. A page that one of our scripts blocks is blocked the second time, too.
          retry: { count: 1, condition: /Timeout \d+ms exceeded|timed out in \d+ms|didn't resolve in time/ },
        },
      },
    ],
  },
})
