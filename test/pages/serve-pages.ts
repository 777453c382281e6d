import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { type Plugin, preview } from 'vite'
import type { TestProject } from 'vitest/node'
import { addDebugPages, buildPages, linkFiles } from '../../scripts/build-pages.ts'
import { installBrowsers } from '../../scripts/find-browsers.ts'
import { shippedFolder, shippedPagesAreCurrent } from '../../scripts/shipped-pages.ts'
import { generateFiles } from '../../scripts/generated-files.ts'
import { chromiumOptions } from './chromium.ts'

interface ServedPages {
  /** WebSocket address at which tests reach the browser. */
  browserAddress: string
  /** The served root, with a slash at its end. */
  siteAddress: string
  /** The folder with the same files, for pages that are opened from disk. */
  siteDirectory: string
}

declare module 'vitest' {
  interface ProvidedContext extends ServedPages {}
}

/**
 * Features that are disabled in the browser. The first three cost seconds of work for each page that a test opens. The
 * others are in Playwright's own list, and are repeated here because the browser only uses the last list.
 */
const disabledFeatures = [
  ...['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'SpareRendererForSitePerProcess'],
  ...['AimEnabled', 'AvoidCorsURLLoaderRestartOnRedirect', 'AvoidUnnecessaryBeforeUnloadCheckSync'],
  ...['DestroyProfileOnBrowserClose', 'HttpsFirstBalancedModeAutoEnable', 'HttpsUpgrades', 'LensOverlay'],
  ...['MediaRouter', 'NetworkTimeServiceQuerying', 'OptimizationHints', 'PaintHolding', 'PreconnectToSearch'],
  ...['SuppressFullscreenFromUnfocusedView', 'ThirdPartyStoragePartitioning'],
]

/** Pages with `lateStyles` in their address get their styles half a second later than everything else. */
const lateStyles: Plugin = {
  name: 'late-styles',
  configurePreviewServer({ middlewares }) {
    middlewares.use((request, _response, next) => {
      const isLate = request.url?.includes('.css') && request.headers.referer?.includes('lateStyles')
      if (isLate) setTimeout(next, 500)
      else next()
    })
  },
}

/** Starts one site and one browser for all test files. Returns a function that stops both. */
export async function setup(project: TestProject) {
  const { stop, ...pages } = await servePages({ minify: Boolean(process.env.CI) })
  for (const [name, value] of Object.entries(pages)) project.provide(name as keyof ServedPages, value)
  return stop
}

/** Builds the pages, serves them and starts the browser. */
export async function servePages(options: { minify: boolean }): Promise<ServedPages & { stop: () => Promise<void> }> {
  generateFiles()
  installBrowsers()
  const browserOptions = chromiumOptions(
    '--allow-file-access-from-files',
    `--disable-features=${disabledFeatures.join()}`,
  )
  const workFolder = await mkdtemp(join(tmpdir(), 'pages-'))
  const directory = join(workFolder, 'site')
  try {
    // The full run tests minified pages, like those that are shipped. While tests are written, names stay readable.
    if (options.minify && shippedPagesAreCurrent()) await linkFiles(shippedFolder, directory)
    else await buildPages({ directory, minify: options.minify, publicFiles: 'linked' })
    await addDebugPages({ directory, minify: options.minify })
  } catch (error) {
    await rm(workFolder, { recursive: true, force: true })
    throw error
  }
  // List of a host without plugins. If the file were missing, the browser would report an error, and tests would fail.
  for (const folder of ['', 'editor91/debug']) await writeFile(join(directory, folder, 'plugins.json'), '{}')
  const server = await preview({
    configFile: false,
    root: workFolder,
    appType: 'mpa',
    logLevel: 'warn',
    plugins: [lateStyles],
    build: { outDir: directory },
    preview: { host: '127.0.0.1', port: 0 },
  })
  const browser = await chromium.launchServer(browserOptions)
  return {
    browserAddress: browser.wsEndpoint(),
    siteAddress: server.resolvedUrls!.local[0]!,
    siteDirectory: directory,
    async stop() {
      await Promise.all([browser.close(), server.close()])
      await rm(workFolder, { recursive: true, force: true })
    },
  }
}
