import type { LaunchOptions } from 'playwright-core'
import { findChromium } from '../../scripts/find-browsers.ts'
import { WAITING_LIMIT } from './waiting-limit.ts'

/** How page tests start Chromium, with further arguments for it. */
export function chromiumOptions(...args: string[]): LaunchOptions {
  return {
    executablePath: findChromium(),
    // Chromium's sandbox refuses to work for root.
    chromiumSandbox: process.getuid?.() !== 0,
    args: [
      // The process of a new page ends itself when a busy browser doesn't answer it within this time, else 15 seconds.
      // Nobody hears of that: the page is there, and never answers.
      `--ipc-connection-timeout=${WAITING_LIMIT / 1000}`,
      // Without tasks of the lowest priority, nothing is painted ahead of need. Chromium forgets to go on after such a
      // painting if the page needs it meanwhile, as when a panel moves in, and has other work: the page then stands still.
      '--disable-best-effort-tasks',
      ...args,
    ],
  }
}
