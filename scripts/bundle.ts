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

/** The oldest web views that the editors run in. `lib` in tsconfig.json and the page tests hold all code to them. */
const oldestWebViews = ['chrome111', 'ios16.4']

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
    build: {
      write: false,
      copyPublicDir: false,
      modulePreload: false,
      target: oldestWebViews,
      ...options,
      // Where classes have to be written in an old language, their fields are plain assignments.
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
 * Makes a bundled page one that runs from disk too.
 * @param files all that was built with it
 * @param startCode of the scripts that it starts with, where others come later: these fetch what they need themselves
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
  // WebKit runs deferred scripts while styles are still on their way. What stands in the page itself waits for them.
  if (deferred.length > 0) deferred.unshift('    <script>0</script>\n')
  const ordered = classic.replace(/ *<\/head>/, end => deferred.join('') + end)
  return fetched.length > 0 ? ordered.replace('</title>', `$&${fetchEarly(fetched, page)}`) : ordered
}

/**
 * Begins to fetch what scripts ask for, as browsers do with what the page itself names, but behind the scripts that show the
 * bar. From disk they refuse such hints, and the app would hear of an error.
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
