import { defineConfig } from 'vitest/config'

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
          testTimeout: 120_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 40_000 } },
        },
      },
    ],
  },
})
