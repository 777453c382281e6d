/** Functions that the builds of all pages and scripts share. */

import { posix } from 'node:path'
import { build, type InlineConfig, type Rolldown } from 'vite'
import { sourceRoot } from './pages.ts'

export interface BuiltFiles {
  /** Contents of the files by address. The caller writes them to disk. */
  readonly files: ReadonlyMap<string, string | Uint8Array>
  /** Paths of all bundled modules. */
  readonly moduleFiles: readonly string[]
}

export type Script = Rolldown.OutputChunk

/**
 * Language version of scripts that must also run in web views that are too old for the editors, to report this to the
 * app.
 */
export const oldLanguage = 'es2018'

/**
 * Oldest web views that can run the editors. `lib` in tsconfig.json and the page tests keep all code compatible with
 * them.
 */
const oldestWebViews = ['chrome111', 'ios16.4']

/** Bundles pages or scripts. The resulting scripts are still modules, which browsers refuse to run from disk. */
export async function bundle(
  options: InlineConfig['build'],
  plugins: InlineConfig['plugins'] = [],
): Promise<{ readonly scripts: readonly Script[]; readonly others: readonly Rolldown.OutputAsset[] }> {
  const result = await build({
    configFile: false,
    root: sourceRoot,
    base: './',
    // Warnings only report classic scripts and file sizes, which are intended. The compiler reports everything else.
    logLevel: 'error',
    plugins,
    build: {
      write: false,
      copyPublicDir: false,
      modulePreload: false,
      target: oldestWebViews,
      ...options,
      // If classes must be compiled to an older language version, their fields become plain assignments.
      rolldownOptions: { transform: { assumptions: { setPublicClassFields: true } }, ...options?.rolldownOptions },
    },
  })
  const outputs = Array.isArray(result) ? result : 'output' in result ? [result] : []
  const files = outputs.flatMap(({ output }) => output)
  return {
    scripts: files.filter(file => file.type === 'chunk'),
    others: files.filter(file => file.type === 'asset'),
  }
}

/**
 * Changes a bundled page so that it also runs from disk.
 * @param files paths of all files that were built with the page
 * @param startCode code of the scripts that the page starts with, if other scripts load later and fetch their own files
 */
export function asClassicPage(html: string, page: string, files: Iterable<string>, startCode?: string): string {
  const isNeededAtStart = (file: string) => startCode?.includes(posix.basename(file)) ?? true
  const fetched = Array.from(files).filter(file => file.endsWith('.wasm') && isNeededAtStart(file))
  const deferred: string[] = []
  const classic = html
    .replace(/ *<script type="module" crossorigin(.*\n)/g, (_element, rest: string) => {
      deferred.push(`    <script defer${rest}`)
      return ''
    })
    .replace(/<link rel="stylesheet" crossorigin/g, '<link rel="stylesheet"')
  // WebKit runs deferred scripts while styles are still loading. Inline scripts wait for the styles.
  if (deferred.length > 0) deferred.unshift('    <script>0</script>\n')
  const ordered = classic.replace(/ *<\/head>/, end => deferred.join('') + end)
  return fetched.length > 0 ? ordered.replace('</title>', `$&${fetchEarly(fetched, page)}`) : ordered
}

/**
 * Returns a script that preloads `files` at low priority, after the scripts that show the toolbar. It does nothing in
 * pages opened from disk, because browsers refuse to preload there and the app would receive an error.
 */
function fetchEarly(files: readonly string[], page: string): string {
  const addresses = files.map(file => posix.relative(posix.dirname(page), file))
  return `
    <script>
      if (location.protocol !== 'file:')
        for (const href of ${JSON.stringify(addresses)})
          document.head.append(
            Object.assign(document.createElement('link'), {
              ...{ rel: 'preload', as: 'fetch', crossOrigin: '', fetchPriority: 'low', href },
            }))
    </script>`
}
