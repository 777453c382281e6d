import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Plugin, preview } from 'vite'
import type { TestProject } from 'vitest/node'
import { addDebugPages, buildPages, linkFiles } from '../../scripts/build-pages.ts'
import { installBrowsers } from '../../scripts/find-browsers.ts'
import { shippedFolder, shippedPagesAreCurrent } from '../../scripts/shipped-pages.ts'
import { generateFiles } from '../../scripts/generated-files.ts'

interface ServedPages {
  /** The served root, with a slash at its end. */
  siteAddress: string
  /** The folder with the same files, for pages that are opened from disk. */
  siteDirectory: string
}

declare module 'vitest' {
  interface ProvidedContext extends ServedPages {}
}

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

/** Files are sent as they are: compressing them for each page would keep a processor core busy. */
const uncompressed: Plugin = {
  name: 'uncompressed',
  configurePreviewServer({ middlewares }) {
    middlewares.use((request, _response, next) => {
      delete request.headers['accept-encoding']
      next()
    })
  },
}

/** Starts one site for all test files. Returns a function that stops it. */
export async function setup(project: TestProject) {
  const { stop, ...pages } = await servePages({ minify: Boolean(process.env.CI) })
  for (const [name, value] of Object.entries(pages)) project.provide(name as keyof ServedPages, value)
  return stop
}

/** Builds the pages and serves them. */
export async function servePages(options: { minify: boolean }): Promise<ServedPages & { stop: () => Promise<void> }> {
  generateFiles()
  installBrowsers()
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
    plugins: [lateStyles, uncompressed],
    build: { outDir: directory },
    preview: { host: '127.0.0.1', port: 0 },
  })
  return {
    siteAddress: server.resolvedUrls!.local[0]!,
    siteDirectory: directory,
    async stop() {
      await server.close()
      await rm(workFolder, { recursive: true, force: true })
    },
  }
}
