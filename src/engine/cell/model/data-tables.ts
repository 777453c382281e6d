/**
 * What-if tables of files: cells with the results that a formula has for other values of its input cells. They are not
 * calculated here. As long as nothing touches them they go back into the file as they were; then only their values are left.
 */
import type { StoredFormula } from '../../common/binary/xlsy/stored-formulas'
import { CellRectangle, type CellOffset } from './cell-rectangle'
import { SheetRangeSet } from './sheet-range-set'
import { isTorn } from './structure/structure-checks'
import { registerStructureFollower, restoreOnUndo } from './structure/structure-followers'
import type { Worksheet } from './worksheet'

export interface DataTable {
  /** The cells with results. */
  readonly range: CellRectangle
  /** As the file has it, with its input cells where they are now. */
  readonly formula: Readonly<StoredFormula>
  /** What the cells had when the file was read. */
  readonly results: string
}

/** The tables of a file, when all cells of the sheet are there. Of several on the same cells the first one counts. */
export function setDataTables(sheet: Worksheet, formulas: readonly Readonly<StoredFormula>[]): void {
  const taken = new SheetRangeSet()
  sheet.dataTables = formulas.flatMap(formula => {
    const { ref: range } = formula
    if (!range || taken.meeting(range).length > 0) return []
    taken.add(range, undefined)
    return { range, formula, results: describeResults(sheet, range) }
  })
}

/** The formulas of those whose results nobody has changed. */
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

/** The results with the values and formulas above them and on their left. */
function wholeTable({ range: { c1, r1, c2, r2 } }: DataTable): CellRectangle {
  return new CellRectangle(Math.max(0, c1 - 1), Math.max(0, r1 - 1), c2, r2)
}

/** Undefined when the table falls apart, or loses an input cell. */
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
