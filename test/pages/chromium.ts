import type { LaunchOptions } from 'playwright-core'
import { findChromium } from '../../scripts/find-browsers.ts'
import { WAITING_LIMIT } from './waiting-limit.ts'

/** How page tests start Chromium, with further arguments for it. */
export function chromiumOptions(...args: string[]): LaunchOptions {
  return {
    executablePath: findChromium(),
    // Chromium's sandbox refuses to work for root.
    chromiumSandbox: process.getuid?.() !== 0,
    // The process of a new page ends itself when a busy browser doesn't answer it within this time, else 15 seconds.
    // Nobody hears of that: the page is there, and never answers.
    args: [`--ipc-connection-timeout=${WAITING_LIMIT / 1000}`, ...args],
  }
}
