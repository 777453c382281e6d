import { basename, dirname } from 'node:path'
import type { Rolldown } from 'vite'
import { layerOf, layers } from './layers.ts'
import { sourceRoot } from './pages.ts'

/**
 * Matches modules whose dynamic imports are needed at the start of a page, such as the toolbar and the engine. Dynamic
 * imports of other modules are fetched later.
 */
const startModule = /\/(mobile\/start|boot\/start-frame|controller\/application|viewer\/module-loading)\.tsx?$/
const isOfEngine = (id: string) => id.startsWith(`${sourceRoot}/engine/`)
/** Matches modules whose dynamic imports are needed as soon as a document has certain contents, such as charts. */
const readerModule =
  /\/engine\/(common\/binary\/|pdf\/.*\/(drawing-file|annotation-loading|form-loading|form-scripts)\.ts)/
const isOfPackage = (id: string) => id.includes('/node_modules/')

const firstUpperLayer = layers.findIndex(folders => folders.includes('engine/common/drawing/objects'))

interface PlannedModule {
  /** Name of the part that contains the module. */
  readonly part: string
  /** Names of the pages that need the module before their documents are shown. */
  readonly startsIn: readonly string[]
}

/**
 * Divides the modules of several pages into parts. Modules that the same pages need at the same time share a part, and
 * no two parts need each other.
 * @param pages module ids of the pages by their short names
 */
export function planParts(
  pages: Readonly<Record<string, string>>,
  getModuleInfo: Rolldown.ChunkingContext['getModuleInfo'],
): Map<string, PlannedModule> {
  /**
   * Returns the given modules and all that they import. A dynamic import is included if `opens` returns true for it.
   */
  function reach(ids: Iterable<string>, opens: (id: string, opened: string) => boolean): Set<string> {
    const found = new Set(ids)
    for (const id of found) {
      const { importedIds = [], dynamicallyImportedIds = [] } = getModuleInfo(id) ?? {}
      for (const next of importedIds) found.add(next)
      for (const next of dynamicallyImportedIds) if (opens(id, next)) found.add(next)
    }
    return found
  }

  const everything = reach(Object.values(pages), () => true)
  const readers = [...everything].filter(id => readerModule.test(id))
  const contents = [...new Set(readers.flatMap(id => getModuleInfo(id)?.dynamicallyImportedIds ?? []))].map(id => ({
    kind: basename(dirname(id)),
    needs: reach([id], () => false),
  }))
  /**
   * Returns the kinds of contents that a module is for, such as "charts". A document with one kind doesn't load or run
   * the modules of the others.
   */
  const contentsOf = (id: string) => [...new Set(contents.filter(({ needs }) => needs.has(id)).map(({ kind }) => kind))]

  const needs = new Map<string, Needs>()
  for (const [name, page] of Object.entries(pages)) {
    const withPage = reach([page], (id, opened) => startModule.test(id) && !isOfEngine(opened))
    const withDocument = reach([page], id => startModule.test(id))
    const all = reach([page], () => true)
    for (const id of all) {
      const need = needs.get(id) ?? { page: [], document: [], later: [], openings: new Set() }
      needs.set(id, need)
      need[withPage.has(id) ? 'page' : withDocument.has(id) ? 'document' : 'later'].push(name)
    }
    for (const opener of all) {
      if (startModule.test(opener)) continue
      for (const opening of getModuleInfo(opener)?.dynamicallyImportedIds ?? []) {
        for (const id of reach([opening], () => false)) if (!withDocument.has(id)) needs.get(id)!.openings.add(opening)
      }
    }
  }

  function nameOf(id: string, { page, document, later, openings }: Needs): string {
    const [opening, another] = openings
    const start = [...page, ...document].sort()
    if (start.length === 0) {
      const kinds = contentsOf(id)
      if (kinds.length > 0) return ['contents', ...kinds, ...later].join('-')
      // Modules that several screens need are kept apart from those of several commands, because opening a panel runs
      // no command.
      const shared = isOfPackage(id) ? 'packages' : isOfEngine(id) ? 'commands' : 'screens'
      return [opening && !another ? basename(opening).replace(/\..*/, '') : shared, ...later].join('-')
    }
    const names = [page.length > 0 ? 'page' : 'engine']
    if (start.length < Object.keys(pages).length) names.push(...start)
    if (later.length > 0) names.push('later', ...later, ...(contentsOf(id).length > 0 ? ['contents'] : []))
    if (start.length > 1) names.push(...bandOf(id))
    return names.join('-')
  }
  return new Map(
    Array.from(needs, ([id, need]) => [id, { part: nameOf(id, need), startsIn: [...need.page, ...need.document] }]),
  )
}

/**
 * Returns the suffix that divides large parts, because several smaller ones are read faster. Imports lead from an upper
 * layer to a lower one, and finally to packages.
 */
function bandOf(id: string): string[] {
  if (isOfPackage(id)) return ['packages']
  const layer = isOfEngine(id) ? layerOf(id.slice(sourceRoot.length + 1)) : undefined
  return layer !== undefined && layer < firstUpperLayer ? ['base'] : []
}

/** Names of the pages that need a module, grouped by when they need it. */
interface Needs {
  readonly page: string[]
  readonly document: string[]
  readonly later: string[]
  /** Dynamically imported modules that load the module later. */
  readonly openings: Set<string>
}
