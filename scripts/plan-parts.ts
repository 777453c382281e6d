import { basename } from 'node:path'
import type { Rolldown } from 'vite'

/** What these modules import() is fetched with the page; what others import() comes when the document stands. */
const startModules = {
  /** The bar, and all that it takes to show it. */
  page: /\/(mobile\/start|boot\/start-frame)\.ts$/,
  /** The engine. */
  document: /\/controller\/application\.tsx$/,
}

interface PlannedModule {
  /** The name of the part that it goes into. */
  readonly part: string
  /** The pages that need it before their documents stand. */
  readonly startsIn: readonly string[]
}

/**
 * Spreads the modules of several pages over parts. Modules that the same pages need at the same time share one, and no
 * part needs another that needs it.
 * @param pages module ids by their short names
 */
export function planParts(
  pages: Readonly<Record<string, string>>,
  getModuleInfo: Rolldown.ChunkingContext['getModuleInfo'],
): Map<string, PlannedModule> {
  /** The modules and all that they import, with the import() of those that `opens` finds. */
  function reach(ids: Iterable<string>, opens: (id: string) => boolean): Set<string> {
    const found = new Set(ids)
    for (const id of found) {
      const { importedIds = [], dynamicallyImportedIds = [] } = getModuleInfo(id) ?? {}
      for (const next of importedIds) found.add(next)
      if (opens(id)) for (const next of dynamicallyImportedIds) found.add(next)
    }
    return found
  }

  const needs = new Map<string, Needs>()
  const isOfPage = (id: string) => startModules.page.test(id)
  const isOfStart = (id: string) => isOfPage(id) || startModules.document.test(id)
  for (const [name, page] of Object.entries(pages)) {
    const [withPage, withDocument] = [reach([page], isOfPage), reach([page], isOfStart)]
    const all = reach([page], () => true)
    for (const id of all) {
      const need = needs.get(id) ?? { page: [], document: [], later: [], openings: new Set() }
      needs.set(id, need)
      need[withPage.has(id) ? 'page' : withDocument.has(id) ? 'document' : 'later'].push(name)
    }
    for (const opener of all) {
      if (isOfStart(opener)) continue
      for (const opening of getModuleInfo(opener)?.dynamicallyImportedIds ?? []) {
        for (const id of reach([opening], () => false)) if (!withDocument.has(id)) needs.get(id)!.openings.add(opening)
      }
    }
  }

  function nameOf({ page, document, later, openings }: Needs): string {
    const [opening, another] = openings
    const start = [...page, ...document].sort()
    if (start.length === 0 && opening && !another) return basename(opening).replace(/\..*/, '')
    const when = page.length > 0 ? 'page' : document.length > 0 ? 'engine' : undefined
    const isShared = start.length === Object.keys(pages).length
    return [when, ...(isShared ? [] : start), ...(later.length > 0 ? ['later', ...later] : [])]
      .filter(Boolean)
      .join('-')
  }
  return new Map(
    Array.from(needs, ([id, need]) => [id, { part: nameOf(need), startsIn: [...need.page, ...need.document] }]),
  )
}

/** The pages that need a module, by the time at which they do. */
interface Needs {
  readonly page: string[]
  readonly document: string[]
  readonly later: string[]
  /** The modules whose import() brings it later. */
  readonly openings: Set<string>
}
