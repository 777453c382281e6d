import { bool, record, string } from '../../../common/base/records/records'
import type { CellPosition } from '../sheet-selection'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { workbookSeams } from './workbook-seams'

/** What is looked for, and where. */
export class FindOptions extends record({
  text: string,
  matchCase: bool,
  wholeCell: bool,
  /** Unset: on the active sheet only. */
  inWorkbook: bool,
  backwards: bool,
  byColumns: bool,
  /** In what cells show; unset: in what was typed. */
  inValues: bool,
}) {}

interface FoundCell extends CellPosition {
  readonly sheet: Worksheet
}

/** What a search over the whole workbook has shown so far. */
export interface FindState {
  readonly options: Readonly<FindOptions>
  readonly visited: Set<string>
}

/**
 * Answers the next cell with what is looked for. A search over the workbook leaves a sheet when it comes to a cell again that
 * it has shown, and shows the next sheet that has one. `replaceAll` visits every sheet, and answers nothing.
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
  const own = find(activeSheet)
  if (!options.inWorkbook) return replaceAll ? undefined : own

  const others = sheetsBeyond(workbook, activeSheet, options)
  if (replaceAll) {
    others.forEach(find)
    return undefined
  }
  const state = workbook.findState?.options.isEqual(options) ? workbook.findState : undefined
  let found = own
  if (!own || state?.visited.has(keyOf(own))) {
    for (const sheet of others) {
      const further = find(sheet)
      if (!further) continue
      found = further
      workbook.showSheet(sheet)
      break
    }
  }
  // Who comes to the first cell again has seen them all, and goes round once more.
  const visited = found && state && !state.visited.has(keyOf(found)) ? state.visited : new Set<string>()
  workbook.findState = found && { options: options.copy().share(), visited: visited.add(keyOf(found)) }
  return found
}

/** The other sheets that can be seen, in the direction of the search from the given one on, and round to it again. */
function sheetsBeyond({ sheets }: Workbook, { index }: Worksheet, { backwards }: Readonly<FindOptions>): Worksheet[] {
  const following = [...sheets.slice(index + 1), ...sheets.slice(0, index)].filter(sheet => !sheet.isHidden)
  return backwards ? following.reverse() : following
}

const keyOf = ({ sheet, row, column }: FoundCell): string => `${sheet.id}-${column}-${row}`
