import { resolve } from 'node:path'
import { type Browser, chromium, type LaunchOptions } from 'playwright-core'
import { findChromium } from '../../scripts/find-browsers.ts'
import { WAITING_LIMIT } from './waiting-limit.ts'

/**
 * Features that are disabled in the browser. The first three cost seconds of work for each page that a test opens. The
 * others are in Playwright's own list, and are repeated here because the browser only uses the last list.
 */
const disabledFeatures = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'SpareRendererForSitePerProcess',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
]

/** Returns the options with which page tests start Chromium. `args` are additional command-line arguments. */
export function chromiumOptions(...args: string[]): LaunchOptions {
  return {
    executablePath: findChromium(),
    env: { ...process.env, FONTCONFIG_FILE: resolve('test/pages/fonts.conf') },
    // Chromium's sandbox doesn't work for root.
    chromiumSandbox: process.getuid?.() !== 0,
    args: [
      // Time that a busy browser has to answer the process of a new page, instead of 15 seconds. After this time the
      // process ends itself without any report: the page exists, but never responds.
      `--ipc-connection-timeout=${WAITING_LIMIT / 1000}`,
      // Without tasks of the lowest priority, nothing is painted before it is needed. Chromium can fail to continue
      // after such painting if the page needs it meanwhile, for example for a moving panel, and has other work. The
      // page then freezes.
      '--disable-best-effort-tasks',
      ...args,
    ],
  }
}

/** Starts Chromium for pages that are served by this machine. */
export const launchChromium = (): Promise<Browser> =>
  chromium.launch(chromiumOptions('--allow-file-access-from-files', `--disable-features=${disabledFeatures.join()}`))
