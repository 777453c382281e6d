/**
 * What-if tables from files: cells that show the results of a formula for different values of its input cells. These
 * results are not recalculated here. Until somebody changes them, the tables are saved as they were read; after that
 * only their values are saved.
 */
import type { StoredFormula } from '../../common/binary/xlsy/stored-formulas'
import { CellRectangle, type CellOffset } from './cell-rectangle'
import { SheetRangeSet } from './sheet-range-set'
import { isTorn } from './structure/structure-checks'
import { registerStructureFollower, restoreOnUndo } from './structure/structure-followers'
import type { Worksheet } from './worksheet'

export interface DataTable {
  /** Cells with results, without the row and column of input values. */
  readonly range: CellRectangle
  /** Formula as stored in the file, but with the current positions of its input cells. */
  readonly formula: Readonly<StoredFormula>
  /** Description of the result cells when the file was read. Used to detect changes. */
  readonly results: string
}

/**
 * Sets the tables read from a file. All cells of the sheet must be loaded. If several tables overlap, the first one is
 * used.
 */
export function setDataTables(sheet: Worksheet, formulas: readonly Readonly<StoredFormula>[]): void {
  const usedRanges = new SheetRangeSet()
  sheet.dataTables = formulas.flatMap(formula => {
    const { ref: range } = formula
    if (!range || usedRanges.meeting(range).length > 0) return []
    usedRanges.add(range, undefined)
    return { range, formula, results: describeResults(sheet, range) }
  })
}

/** Returns the formulas of the tables whose results are unchanged, by their ranges. */
export function untouchedDataTables(sheet: Worksheet): SheetRangeSet<Readonly<StoredFormula>> {
  const untouched = new SheetRangeSet<Readonly<StoredFormula>>()
  for (const { range, formula, results } of sheet.dataTables) {
    if (describeResults(sheet, range) === results) untouched.add(range, formula)
  }
  return untouched
}

function describeResults(sheet: Worksheet, range: CellRectangle): string {
  const cells: unknown[] = []
  sheet.visitExistingCells(range, (cell, row, column) => {
    if (cell.isEmpty()) return
    const { valueType, number, text, formula } = cell
    cells.push([row - range.r1, column - range.c1, valueType, number, text, formula !== undefined])
  })
  return JSON.stringify(cells)
}

/**
 * Returns the result cells together with the row above and the column on the left, which hold the input values and
 * formulas.
 */
function wholeTable({ range: { c1, r1, c2, r2 } }: DataTable): CellRectangle {
  return new CellRectangle(Math.max(0, c1 - 1), Math.max(0, r1 - 1), c2, r2)
}

/**
 * Returns the table after an insertion or deletion of cells, or undefined if it is split or resized, or loses an input
 * cell.
 */
function shifted(table: DataTable, block: CellRectangle, offset: CellOffset): DataTable | undefined {
  const before = wholeTable(table)
  const after = before.shift(block, offset)
  const isWhole = after?.width === before.width && after.height === before.height && !isTorn(before, block, offset)
  const range = table.range.shift(block, offset)
  const { r1, r2 } = table.formula
  const [first, second] = [r1?.shift(block, offset), r2?.shift(block, offset)]
  if (!isWhole || !range || (r1 && !first) || (r2 && !second)) return undefined
  if (range === table.range && first === r1 && second === r2) return table
  const formula = table.formula.copy()
  formula.ref = range
  formula.r1 = first
  formula.r2 = second
  return { ...table, range, formula }
}

function follow(sheet: Worksheet, change: (table: DataTable) => DataTable | undefined): void {
  const { dataTables: before } = sheet
  if (before.length === 0) return
  sheet.dataTables = before.flatMap(table => change(table) ?? [])
  if (sheet.dataTables.length < before.length) restoreOnUndo(sheet, () => void (sheet.dataTables = before))
}

registerStructureFollower({
  shift(sheet, block, offset) {
    follow(sheet, table => shifted(table, block, offset))
  },
  move({ sheet, source, targetSheet, target }) {
    const dropMeeting = (on: Worksheet, cells: CellRectangle): void =>
      follow(on, table => {
        const { r1, r2 } = table.formula
        return [wholeTable(table), r1, r2].some(part => part?.intersects(cells)) ? undefined : table
      })
    dropMeeting(sheet, source)
    dropMeeting(targetSheet, target)
  },
})
