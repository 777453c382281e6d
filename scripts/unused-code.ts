/** Compares the list of code that no page runs, which is a table in a guide, with the built pages. */
import { globSync, readFileSync } from 'node:fs'
import { posix } from 'node:path'
import { debugFolder, sourceRoot } from './pages.ts'

const guide = 'docs/architecture.md'
const section = 'Code that no page runs'

/**
 * Throws an error if a file with code is neither in a page nor in the list, or if the list names code of a page.
 *
 * @param moduleFiles paths of all modules that were bundled into the pages
 */
export function checkUnusedCode(moduleFiles: Iterable<string>): void {
  const paths = globSync('**/*.{ts,tsx}', { cwd: sourceRoot })
    .filter(path => !/\.(test|test-model|d)\.tsx?$/.test(path) && !path.startsWith(debugFolder))
    .sort()
  const sources = new Map(paths.map(path => [path, readFileSync(`${sourceRoot}/${path}`, 'utf8')]))
  const bundled = Array.from(moduleFiles, file => posix.relative(sourceRoot, file))
  const faults = findListFaults(readFileSync(`${sourceRoot}/../${guide}`, 'utf8'), sources, bundled)
  if (faults.length > 0) throw new Error(`Correct "${section}" in ${guide}:\n${faults.join('\n')}`)
}

/**
 * Returns what has to be changed in the list.
 *
 * @param guideText text of the guide that contains the list
 * @param sources contents of all source files by their path
 * @param bundled paths of the files that the pages contain
 */
export function findListFaults(
  guideText: string,
  sources: ReadonlyMap<string, string>,
  bundled: readonly string[],
): string[] {
  const used = new Set([...bundled, ...bundled.flatMap(path => importsOf(path, sources.get(path) ?? ''))])
  const filesWithCode = [...sources].filter(([, text]) => code.test(text)).map(([path]) => path)
  const list = readList(guideText)
  const missing = filesWithCode.filter(path => !used.has(path) && !list.some(listed => contains(listed, path)))
  const outdated = list.flatMap(listed => {
    const files = filesWithCode.filter(path => contains(listed, path))
    const usedFile = files.find(path => used.has(path))
    if (files.length > 0 && usedFile === undefined) return []
    return usedFile ? `A page runs ${quoted(usedFile)}. Remove it from the table.` : `There is no ${quoted(listed)}.`
  })
  return [...missing.map(path => `No page runs ${quoted(path)}. Delete it, or add it to the table.`), ...outdated]
}

/** An exported value, or a call while the module loads. Files without either contain only types. */
const code = /^(?:export (?!type |interface |declare )|[\w.]+\()/m

const valueImport = /^(?:import|export) (?!type )[^'"]*?from '(\.[^']+)'/gm

/**
 * Returns the files that a file imports at run time. If it only needs constants of another file, the bundler copies
 * these, and doesn't name the other file.
 */
function importsOf(path: string, text: string): string[] {
  return Array.from(text.matchAll(valueImport), ([, written = '']) => posix.join(posix.dirname(path), written)).flatMap(
    imported => [`${imported}.ts`, `${imported}.tsx`],
  )
}

const contains = (listed: string, path: string) => path === listed || path.startsWith(`${listed}/`)

const engineFolder = 'engine/'
const quoted = (path: string) => `\`${path.replace(engineFolder, '')}\``

/** Returns the files and folders in the tables of the section. A name without a folder is beside the one before it. */
function readList(guideText: string): string[] {
  const [, text = ''] = guideText.split(`\n## ${section}\n`)
  const rows = text.split('\n## ', 1)[0]!.match(/^\|.*/gm) ?? []
  const list: string[] = []
  for (const [, name = ''] of rows.join('\n').matchAll(/`([^`]+)`/g)) {
    const isInEngine = !name.startsWith('web-apps/')
    if (!name.includes('/')) list.push(posix.join(posix.dirname(list.at(-1) ?? ''), name))
    else list.push(isInEngine ? engineFolder + name : name)
  }
  return list
}
