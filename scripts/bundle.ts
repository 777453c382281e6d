/** What the builds of all pages and scripts have in common. */

import { posix } from 'node:path'
import { build, type InlineConfig, type Rolldown } from 'vite'
import { sourceRoot } from './pages.ts'

export interface BuiltFiles {
  /** Contents by addresses, for the caller to write. */
  readonly files: ReadonlyMap<string, string | Uint8Array>
  /** The paths of all modules that went in. */
  readonly moduleFiles: readonly string[]
}

export type Script = Rolldown.OutputChunk

/** The language of scripts that have to run in web views that are too old for the editors, to tell the app of it. */
export const oldLanguage = 'es2018'

/** Bundles pages or scripts. The scripts that come out are modules still, which browsers refuse to run from disk. */
export async function bundle(
  options: InlineConfig['build'],
  plugins: InlineConfig['plugins'] = [],
): Promise<{ readonly scripts: readonly Script[]; readonly others: readonly Rolldown.OutputAsset[] }> {
  const result = await build({
    configFile: false,
    root: sourceRoot,
    base: './',
    // Warnings tell of classic scripts and size, both meant; the compiler reports the rest.
    logLevel: 'error',
    plugins,
    build: { write: false, copyPublicDir: false, modulePreload: false, ...options },
  })
  const outputs = Array.isArray(result) ? result : 'output' in result ? [result] : []
  const files = outputs.flatMap(({ output }) => output)
  return {
    scripts: files.filter(file => file.type === 'chunk'),
    others: files.filter(file => file.type === 'asset'),
  }
}

/**
 * Makes a bundled page one that runs from disk too.
 * @param early files that the page's scripts wait for, the first needed first
 */
export function asClassicPage(html: string, page: string, early: readonly string[]): string {
  const classic = html
    .replace(/<script type="module" crossorigin/g, '<script defer')
    .replace(/<link rel="stylesheet" crossorigin/g, '<link rel="stylesheet"')
  return early.length > 0 ? classic.replace('</title>', `$&${loadEarly(early, page)}`) : classic
}

/**
 * Begins to fetch files before the browser comes to what asks for them. From disk browsers refuse such hints, and the app
 * would hear of an error.
 */
function loadEarly(files: readonly string[], page: string): string {
  const links = files.map(file => ({
    href: posix.relative(posix.dirname(page), file),
    as: file.endsWith('.js') ? 'script' : file.endsWith('.css') ? 'style' : 'fetch',
    ...(file.endsWith('.wasm') && { crossOrigin: '' }),
  }))
  return `
    <script>
      if (location.protocol !== 'file:')
        for (const link of ${JSON.stringify(links)})
          document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', ...link }))
    </script>`
}
