import { readdirSync } from 'node:fs'
import { posix } from 'node:path'

/**
 * Layers of the source code, from low to high. At run time, a module imports only from its own folder, its own layer or
 * a lower one. Folders are relative to `src/`, and some of them don't exist. A new folder is added only here.
 */
export const layers: readonly (readonly string[])[] = [
  ['engine/common/base'],
  ['engine/common/libfont', 'engine/common/images', 'engine/common/input'],
  ['engine/common/graphics'],
  ['engine/common/drawing/format'],
  ['engine/cell/format', 'engine/word/text'],
  ['engine/word/blocks', 'engine/word/revisions', 'engine/word/tables', 'engine/word/math'],
  ['geometry', 'objects', 'shape-text', 'text-path'].map(part => `engine/common/drawing/${part}`),
  [
    ...['model', 'styles', 'layout', 'painters', 'statistics'].map(part => `engine/common/charts/${part}`),
    'engine/common/SmartArts',
    'engine/common/drawing/control',
  ],
  [
    'engine/cell/model',
    'engine/cell/formula',
    'engine/cell/pivot',
    ...['document', 'layout', 'sections', 'controls'].map(part => `engine/word/${part}`),
    'engine/slide/model',
  ],
  ['binary', 'json', 'clipboard', 'plugins', 'scripting'].map(part => `engine/common/${part}`),
  [...['editor', 'page', 'rulers', 'charts/data'].map(part => `engine/common/${part}`), 'engine/word/comparison'],
  [
    ...['cell', 'word', 'slide'].flatMap(kind =>
      ['view', 'drawings', 'editor', 'api'].map(part => `engine/${kind}/${part}`),
    ),
    'engine/slide/animation',
    'engine/slide/show',
    'engine/pdf',
  ],
  ['web-apps', 'editor91', 'pdf_editor'],
]

/**
 * Folders of the views. Scripting interfaces must not import them although they are in the same layer, because scripts
 * run without a view.
 */
const views = ['cell', 'word', 'slide'].map(kind => `engine/${kind}/view`)
const isScripting = (directory: string) => /^engine\/(cell|word|slide)\/api(\/|$)/.test(directory)

const contains = (folder: string, path: string) => path === folder || path.startsWith(`${folder}/`)

/** Returns the index in `layers` for a path below `src/`, or undefined if no layer contains it. */
export function layerOf(path: string): number | undefined {
  const index = layers.findIndex(folders => folders.some(folder => contains(folder, path)))
  return index < 0 ? undefined : index
}

/**
 * Returns a pattern for import paths that are forbidden in modules of `directory`. They lead into a higher layer, or
 * from a scripting interface into a view. Returns undefined if there are no such paths or if `directory` belongs to no
 * layer.
 */
export function upwardImports(directory: string): string | undefined {
  const layer = layerOf(directory)
  if (layer === undefined) return undefined
  const higher = [...layers.slice(layer + 1).flat(), ...(isScripting(directory) ? views : [])]
  if (higher.length === 0) return undefined
  const written = higher.map(folder => posix.relative(directory, folder).replaceAll('.', '\\.'))
  return `^(${written.join('|')})(/|$)`
}

/**
 * Returns a pattern for import paths in modules of `directory` that are longer than necessary, such as "../base/x"
 * inside `base`. The pattern of `upwardImports` doesn't recognise where they lead.
 */
export function roundaboutImports(directory: string): string {
  const folders = directory.split('/')
  const back = folders.map((_, level) => `${'\\.\\./'.repeat(folders.length - level)}${folders[level]}`)
  return `^(${back.join('|')})(/|$)|[^.]/\\.\\./|^\\./\\.`
}

/** Returns every directory below `root` that contains modules, relative to `root`. */
export function moduleDirectories(root: string): string[] {
  const entries = readdirSync(root, { recursive: true, withFileTypes: true })
  const modules = entries.filter(entry => entry.isFile() && /\.tsx?$/.test(entry.name))
  return [...new Set(modules.map(entry => posix.relative(root, entry.parentPath)))].sort()
}
