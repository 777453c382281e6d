/** Replaces text in one cell, or in all cells that a search has found, as one undo step. */
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../../common/base/constants/async-actions'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import type { BookView } from '../book/book-view'
import { checkCellRights } from '../book/cell-changes'
import { searchOf } from './book-search'
import { type SearchOptions, SearchPattern } from '../../model/search/search-options'
import { matchAtActiveCell, ReplacePass, replaceInSheet } from './sheet-replace'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called after replacing, with the number of matches found and the number of those replaced. */
    zyl_onRenameCellTextEnd: [found: number, replaced: number]
  }
}

const longAction = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Replace] as const

interface ReplaceOptions {
  readonly replacesAll?: boolean
  /** Called when everything is finished. */
  readonly done?: () => void
}

export function startReplace(
  view: BookView,
  options: SearchOptions,
  replacement: string,
  { replacesAll = false, done }: ReplaceOptions = {},
): void {
  const { editor, workbook, activeSheetView } = view
  const { activeSheet, history } = workbook
  const search = searchOf(view)
  if (!activeSheet || search.isReplacing) return done?.()
  const pass = new ReplacePass(new SearchPattern(options), replacement, replacesAll)
  const others = workbook.sheets.filter(sheet => sheet !== activeSheet && !sheet.isHidden)
  const sheets = replacesAll && options.scope === 'workbook' ? [activeSheet, ...others] : [activeSheet]
  const begin = (): void => {
    search.isReplacing = true
    search.pattern = pass.pattern
    history.createPoint(replacesAll ? ActionDescription.ReplaceAll : ActionDescription.Unnamed)
    history.startTransaction()
    next()
  }
  const next = (): void => {
    const sheet = pass.hasFailed ? undefined : sheets.shift()
    if (sheet) return replaceInSheet(view, sheet, pass, next)
    finishReplacePass(view, pass)
    end()
  }
  const end = (): void => {
    // The interface stays blocked until here. Otherwise changes by the user during the work would become part of its
    // undo step.
    if (replacesAll) editor.raise('zyl_onEndAction', ...longAction)
    done?.()
  }
  const answer = (isReady: boolean): void => (isReady ? begin() : end())
  if (replacesAll) {
    editor.raise('zyl_onStartAction', ...longAction)
    search.start(options, { done: answer })
    return
  }
  const cell = matchAtActiveCell(activeSheet, pass.pattern)
  if (cell) checkCellRights(activeSheetView, [new CellRectangle(cell.column, cell.row)], undefined, answer)
  else begin()
}

/**
 * Ends the undo step, even after a failure, so that later changes get their own. Then it updates the search results.
 */
function finishReplacePass(view: BookView, pass: ReplacePass): void {
  const { found, replaced, replacesAll, hasFailed } = pass
  const search = searchOf(view)
  view.workbook.history.endTransaction()
  search.isReplacing = false
  if (!hasFailed) view.editor.raise('zyl_onRenameCellTextEnd', found, replaced)
  // The user has ended the search in the meantime.
  if (!search.pattern) return search.clearResults()
  // Searches again for cells that still contain the text. A match that couldn't be replaced stays selected.
  const wasRefused = found > 0 && replaced === 0
  search.start(search.pattern.options, { select: replacesAll || hasFailed ? 'nothing' : wasRefused ? 'first' : 'next' })
}
