/** Replaces text in cells, a few at a time so that the page stays responsive. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { platform } from '../../../common/base/platform'
import { CellRectangle } from '../../model/cell-rectangle'
import { isCellFiltered } from '../../model/lines/filtered-rows'
import { MaxCellTextLength } from '../../model/cells/cell-value'
import { refuseContentsByFollowers, reportRefusedContents } from '../../model/range/refused-contents'
import { isRangeLocked, isRangeUnlocked, passwordRangesAt } from '../../model/protection/sheet-protection'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import { widenForNumbers } from '../sheet/fitted-width'
import { searchOf } from './book-search'
import { replacedText, typeReplacedText } from '../../model/search/replaced-text'
import type { SearchPattern } from '../../model/search/search-options'

/** One run of "Replace" or "Replace all", from the first sheet to the last. */
export class ReplacePass {
  readonly pattern: SearchPattern
  readonly replacement: string
  readonly replacesAll: boolean
  /** Number of matches in all cells that were processed so far. */
  found = 0
  /** Number of matches that were replaced. */
  replaced = 0
  /** Whether the run has ended early because of an error. */
  hasFailed = false
  /** Cells that have changed on the current sheet, one range for each column. */
  changed = new Map<number, CellRectangle>()

  constructor(pattern: SearchPattern, replacement: string, replacesAll: boolean) {
    this.pattern = pattern
    this.replacement = replacement
    this.replacesAll = replacesAll
  }
}

/** Longest time, in milliseconds, that replacing works before it lets the page respond. */
const sliceTime = 20

/** Replaces text in all results on a sheet, or only in the active cell. `finish` is called once. */
export function replaceInSheet(view: BookView, sheet: Worksheet, pass: ReplacePass, finish: () => void): void {
  const done = (): void => {
    for (const range of pass.changed.values()) widenForNumbers(view.sheetViewOf(sheet.id), range)
    pass.changed.clear()
    finish()
  }
  const cells = cellsToReplace(view, sheet, pass)
  for (const { row, column } of cells) {
    const error = refuseContentsByFollowers(sheet, new CellRectangle(column, row))
    if (error === undefined) continue
    pass.hasFailed = true
    view.editor.reportError(error)
    return done()
  }
  // During co-editing, cells are locked one by one, so that other users keep those that they are editing.
  if (!pass.replacesAll || !coEditing.isSingleUser()) return replaceStep(view, sheet, pass, cells.values(), false, done)
  view.coEditing.lock([{ sheetId: sheet.id }], isGranted => {
    if (isGranted) return replaceStep(view, sheet, pass, cells.values(), true, done)
    pass.hasFailed = true
    done()
  })
}

function cellsToReplace(
  view: BookView,
  sheet: Worksheet,
  { replacesAll, pattern }: ReplacePass,
): readonly CellPosition[] {
  return replacesAll ? searchOf(view).resultsOf(sheet) : [matchAtActiveCell(sheet, pattern) ?? []].flat()
}

export function matchAtActiveCell(sheet: Worksheet, pattern: SearchPattern): CellPosition | undefined {
  const { activeCell } = sheet.selection
  const { row, column } = activeCell
  if (isCellFiltered(sheet, row, column)) return undefined
  return sheet.visitCell(row, column, cell => cell && pattern.matchesCell(cell)) ? activeCell : undefined
}

function replaceStep(
  view: BookView,
  sheet: Worksheet,
  pass: ReplacePass,
  cells: Iterator<CellPosition, undefined>,
  isLocked: boolean,
  done: () => void,
): void {
  const goOn = (): void => replaceStep(view, sheet, pass, cells, isLocked, done)
  const end = platform.elapsed() + sliceTime
  while (platform.elapsed() < end) {
    const { value: cell } = cells.next()
    if (!cell || pass.hasFailed) return done()
    if (isLocked) {
      tryToReplace(view, sheet, pass, cell, true)
      continue
    }
    const range = new CellRectangle(cell.column, cell.row)
    view.coEditing.lock([{ sheetId: sheet.id, range }], isGranted => {
      tryToReplace(view, sheet, pass, cell, isGranted)
      if (pass.replacesAll) setTimeout(goOn)
      else done()
    })
    return
  }
  setTimeout(goOn)
}

/**
 * Replaces text in a cell. Errors are reported instead of thrown, because the user can't do anything until the run has
 * finished.
 */
function tryToReplace(...parameters: Parameters<typeof replaceInCell>): void {
  const [view, , pass] = parameters
  try {
    replaceInCell(...parameters)
  } catch (cause) {
    pass.hasFailed = true
    view.editor.raise('zyl_onInternalFailure', cause)
  }
}

/** Replaces text in a cell, or skips it if it is locked or the new text would be too long. */
function replaceInCell(
  view: BookView,
  sheet: Worksheet,
  pass: ReplacePass,
  { row, column }: CellPosition,
  isGranted: boolean,
): void {
  const range = new CellRectangle(column, row)
  if (sheet.touchesDeniedUserRange(range)) {
    pass.hasFailed = true
    return view.editor.reportError(c_oZylError.ID.UserRangeDeniedError)
  }
  const replaced = sheet.visitCell(row, column, cell => replacedText(cell, pass.pattern, pass.replacement))
  const { text, count } = replaced
  // The result of a formula can match, but can't be replaced. It counts as one match, and so does a cell that is
  // replaced alone.
  pass.found += pass.replacesAll ? Math.max(count, 1) : 1
  const isOpened = passwordRangesAt(sheet, row, column).some(each => isRangeUnlocked(sheet, each))
  if (!isGranted || (sheet.isForbidden() && !isOpened && isRangeLocked(sheet, range))) return
  if (text !== undefined) {
    if (text.replace(/^'/, '').length > MaxCellTextLength) return
    if (
      reportRefusedContents(sheet.getRangeByIndexes(row, column)) ||
      !sheet.changeCell(row, column, cell => typeReplacedText(cell, replaced))
    ) {
      pass.hasFailed = true
      return
    }
    pass.changed.set(column, pass.changed.get(column)?.union(range) ?? range)
  }
  pass.replaced += count
}
