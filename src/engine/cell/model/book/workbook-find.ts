import { bool, record, string } from '../../../common/base/records/records'
import type { CellPosition } from '../sheet-selection'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { workbookSeams } from './workbook-seams'

/** Text to search for, and where to search. */
export class FindOptions extends record({
  text: string,
  matchCase: bool,
  wholeCell: bool,
  /** Whether to search the whole workbook instead of only the active sheet. */
  inWorkbook: bool,
  backwards: bool,
  byColumns: bool,
  /** Whether to search the displayed values instead of the formulas and texts that were entered. */
  inValues: bool,
}) {}

interface FoundCell extends CellPosition {
  readonly sheet: Worksheet
}

/** Progress of a search over the whole workbook. */
export interface FindState {
  readonly options: Readonly<FindOptions>
  /** Keys of the cells that the search has already shown. */
  readonly visited: Set<string>
}

/**
 * Returns the next cell that matches, or undefined. If the active sheet has no further match, a search over the whole
 * workbook continues on the next sheet with a match and shows that sheet. With `replaceAll`, all matches are replaced
 * and the result is undefined.
 */
export function findInWorkbook(
  workbook: Workbook,
  options: Readonly<FindOptions>,
  { replaceAll = false } = {},
): FoundCell | undefined {
  const { activeSheet } = workbook
  const find = (sheet: Worksheet): FoundCell | undefined => {
    const cell = workbookSeams.findInSheet(sheet, options, { replaceAll })
    return cell && { sheet, ...cell }
  }
  if (!activeSheet) return undefined
  const cellOnActiveSheet = find(activeSheet)
  if (!options.inWorkbook) return replaceAll ? undefined : cellOnActiveSheet

  const others = sheetsBeyond(workbook, activeSheet, options)
  if (replaceAll) {
    others.forEach(find)
    return undefined
  }
  const state = workbook.findState?.options.isEqual(options) ? workbook.findState : undefined
  let found = cellOnActiveSheet
  if (!cellOnActiveSheet || state?.visited.has(keyOf(cellOnActiveSheet))) {
    for (const sheet of others) {
      const further = find(sheet)
      if (!further) continue
      found = further
      workbook.showSheet(sheet)
      break
    }
  }
  // If the found cell was shown before, all matches have been shown, and a new round begins.
  const visited = found && state && !state.visited.has(keyOf(found)) ? state.visited : new Set<string>()
  workbook.findState = found && { options: options.copy().share(), visited: visited.add(keyOf(found)) }
  return found
}

/**
 * Returns the other visible sheets in the direction of the search. After the last sheet, it continues with the first
 * one.
 */
function sheetsBeyond({ sheets }: Workbook, { index }: Worksheet, { backwards }: Readonly<FindOptions>): Worksheet[] {
  const following = [...sheets.slice(index + 1), ...sheets.slice(0, index)].filter(sheet => !sheet.isHidden)
  return backwards ? following.reverse() : following
}

const keyOf = ({ sheet, row, column }: FoundCell): string => `${sheet.id}-${column}-${row}`
