/** Replacing in one cell, or in all that a search has found, as one step of undo. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { BookView } from '../book/book-view'
import { searchOf } from './book-search'
import { type SearchOptions, SearchPattern } from './search-options'
import { ReplacePass, replaceInSheet } from './sheet-replace'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** So many matches were found, and so many of them replaced. */
    zyl_onRenameCellTextEnd: [found: number, replaced: number]
  }
}

/** `done` is called when all is over. */
export function startReplace(
  view: BookView,
  options: SearchOptions,
  replacement: string,
  { replacesAll = false, done }: { readonly replacesAll?: boolean; readonly done?: () => void } = {},
): void {
  const { workbook } = view
  const { activeSheet, history } = workbook
  const pass = new ReplacePass(new SearchPattern(options), replacement, replacesAll)
  if (!activeSheet) return done?.()
  const search = searchOf(view)
  const others = workbook.sheets.filter(sheet => sheet !== activeSheet && !sheet.isHidden)
  const sheets = replacesAll && options.scope === 'workbook' ? [activeSheet, ...others] : [activeSheet]
  const begin = (): void => {
    search.isReplacing = true
    history.createPoint(replacesAll ? ActionDescription.ReplaceAll : ActionDescription.Unnamed)
    history.startTransaction()
    next()
  }
  const next = (): void => {
    const sheet = pass.hasFailed ? undefined : sheets.shift()
    if (sheet) return replaceInSheet(view, sheet, pass, next)
    finishReplacePass(view, pass)
    done?.()
  }
  if (replacesAll) search.start(options, { done: begin })
  else begin()
}

/** Whatever has happened, the step of undo is closed: later changes get their own. */
export function finishReplacePass(view: BookView, pass: ReplacePass): void {
  const search = searchOf(view)
  view.workbook.history.endTransaction()
  search.isReplacing = false
  if (!pass.hasFailed) view.editor.raise('zyl_onRenameCellTextEnd', pass.found, pass.replaced)
  // What still has the text is found anew.
  search.start(pass.pattern.options, { select: pass.replacesAll || pass.hasFailed ? 'nothing' : 'next' })
}
