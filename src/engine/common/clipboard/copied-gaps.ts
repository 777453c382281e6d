/** Removes the rows or columns between several ranges that were copied together. */
import { referencedCells } from '../../cell/formula/changes/reference-shift'
import type { StackEntry } from '../../cell/formula/operand-types'
import { formulaText } from '../../cell/formula/text/formula-text'
import { AbsoluteEdge, CellRectangle } from '../../cell/model/cell-rectangle'
import { getValueData } from '../../cell/model/cells/cell-changes'
import { CellValueData } from '../../cell/model/cells/cell-value'
import { setValueData } from '../../cell/model/cells/cell-values'
import { stackFrom } from '../../cell/model/cells/formula-results'
import type { CellPosition } from '../../cell/model/sheet-selection'
import { removeColumns, removeRows } from '../../cell/model/structure/insert-delete'
import type { Worksheet } from '../../cell/model/worksheet'

type Stack = readonly StackEntry[]

/** Gap between two copied ranges, as its first and last row or column. */
type Gap = readonly [first: number, last: number]

interface CopiedFormula extends CellPosition {
  readonly stack: Stack
  readonly data: CellValueData
}

/**
 * Removes the rows or columns between the copied ranges, which are the selection of the sheet. Returns the range that
 * contains the remaining cells. A formula that would lose some of the cells that it reads is replaced by its result.
 */
export function closeGaps(sheet: Worksheet, whole: CellRectangle): CellRectangle {
  const { ranges } = sheet.selection
  const [first, second] = ranges
  if (!first || !second) return whole
  const areRows = first.c1 === second.c1 && first.c2 === second.c2
  const gaps = gapsBetween(ranges.map(({ r1, c1, r2, c2 }) => (areRows ? [r1, r2] : [c1, c2])))
  const countBefore = (line: number): number =>
    gaps.reduce((count, [from, to]) => (to < line ? count + to - from + 1 : count), 0)
  sheet.workbook.history.withoutRecording(() => {
    const formulas = ranges.flatMap(range => formulasIn(sheet, range))
    for (const [from, to] of gaps.toReversed()) (areRows ? removeRows : removeColumns)(sheet, from, to)
    for (const formula of formulas) {
      const { row, column } = formula
      const cell = areRows ? { row: row - countBefore(row), column } : { row, column: column - countBefore(column) }
      repairFormula(sheet, formula, cell, areRows)
    }
  })
  const { c1, r1, c2, r2 } = whole
  return areRows
    ? new CellRectangle(c1, r1, c2, r2 - countBefore(r2))
    : new CellRectangle(c1, r1, c2 - countBefore(c2), r2)
}

function gapsBetween(sides: readonly Gap[]): readonly Gap[] {
  const sorted = sides.toSorted(([one], [other]) => one - other)
  return sorted.slice(1).flatMap(([next], i): readonly Gap[] => {
    const last = sorted[i]![1]
    return next > last + 1 ? [[last + 1, next - 1]] : []
  })
}

function formulasIn(sheet: Worksheet, range: CellRectangle): readonly CopiedFormula[] {
  const formulas: CopiedFormula[] = []
  sheet.visitExistingCells(range, cell => {
    const { row, column, formula } = cell
    if (!formula || formula.array) return
    formulas.push({ row, column, stack: stackFrom(formula, row, column), data: getValueData(cell) })
  })
  return formulas
}

/**
 * Restores the absolute references of a formula, which don't follow their cells in a copy. The position is that of
 * the cell after the gaps were removed.
 */
function repairFormula(
  sheet: Worksheet,
  { stack, data }: CopiedFormula,
  { row, column }: CellPosition,
  areRows: boolean,
): void {
  sheet.changeCell(row, column, cell => {
    if (!cell.formula) return
    const followed = stackFrom(cell.formula, row, column)
    const repaired = followed.map((entry, i) => repairedEntry(stack[i]!, entry, areRows))
    if (repaired.every((entry, i) => entry === followed[i])) return
    const isComplete = repaired.every(entry => entry !== undefined)
    const text = isComplete ? formulaText(repaired, new CellRectangle(column, row), 'stored') : undefined
    setValueData(cell, text === undefined ? new CellValueData(data.value) : data.withFormula(text))
  })
}

/** Returns the entry of a formula as it is in a copy, or undefined if it has lost cells. */
function repairedEntry(before: StackEntry, after: StackEntry, areRows: boolean): StackEntry | undefined {
  const [cells, next] = [referencedCells(before), referencedCells(after)]
  if (!cells || (next && next.isEqual(cells))) return after
  const { R1, R2, C1, C2 } = AbsoluteEdge
  const edges = areRows ? R1 | R2 : C1 | C2
  if ((cells.absolute & edges) === edges) return before
  const isWhole = next?.width === cells.width && next.height === cells.height
  return isWhole && !(cells.absolute & edges) ? after : undefined
}
