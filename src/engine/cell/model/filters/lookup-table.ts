/** Finds a lookup table directly beside the list that uses it, such as a grading scale. */
import { AbsoluteEdge, CellRectangle, lastSheetRow } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import { boundsOf } from '../conditional/range-list'
import type { Worksheet } from '../worksheet'
import { trimEmptyEdges } from './current-region'
import { findRepeatedFormulas, type RepeatedFormulas } from './running-columns'

/**
 * Returns the block of cells without the lookup table beside its list, or that table alone if the selected cells are in
 * it. The formulas of the list read the table as a whole, and the list goes on below its end, so their rows don't belong
 * together.
 */
export function withoutLookupTable(sheet: Worksheet, block: CellRectangle, selected: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2 } = block
  const has = (cells: CellRectangle, test: (cell: Cell) => boolean): boolean =>
    sheet.visitExistingCells(cells, cell => test(cell) || undefined) === true
  const repeated = findRepeatedFormulas(sheet, block)
  for (const found of repeated) {
    const { formulas } = found
    for (const isLeft of [true, false]) {
      const table = tableBeside(sheet, block, found, isLeft)
      if (!table || table.r2 < formulas.r1 || formulas.r2 <= table.r2) continue
      // Cells beyond the table belong to it.
      const end = isLeft ? table.c2 : table.c1 - 1
      const left = new CellRectangle(c1, r1, end, r2)
      const right = new CellRectangle(end + 1, r1, c2, r2)
      const [beside, list] = isLeft ? [left, right] : [right, left]
      const below = (part: CellRectangle) => new CellRectangle(part.c1, table.r2 + 1, part.c2, formulas.r2)
      const goesOn = has(below(list), cell => !cell.isEmpty() && !cell.formula)
      if (!goesOn || has(below(beside), cell => !cell.isEmpty())) continue
      if (repeated.some(each => readsOwnRowAcross(each, end))) continue
      return [left, right].find(part => part.c1 <= selected.c1 && selected.c2 <= part.c2) ?? block
    }
  }
  return block
}

/**
 * Returns the cells on one side of the formulas that all of them read, without empty rows at the end. Undefined if there
 * are none, or only a column of them: it can belong to the list, and still have to be filled.
 */
function tableBeside(
  sheet: Worksheet,
  block: CellRectangle,
  { formulas, read }: RepeatedFormulas,
  isLeft: boolean,
): CellRectangle | undefined {
  // Functions such as XLOOKUP read each column of a table separately.
  const parts = read.flatMap(cells => {
    const isBeside = isLeft ? cells.c2 < formulas.c1 : formulas.c1 < cells.c1
    return (isBeside && isFixed(cells) && cells.intersection(block)) || []
  })
  if (parts.length === 0) return undefined
  const whole = boundsOf(parts)
  const isColumn = whole.width === 1 && parts.some(({ height }) => height > 1)
  return isColumn ? undefined : trimEmptyEdges(sheet, whole)
}

/** Whether the formulas are on one side of a column's end, and read cells of their own rows on the other side. */
const readsOwnRowAcross = ({ formulas, read }: RepeatedFormulas, column: number): boolean =>
  read.some(cells => !isFixed(cells) && formulas.c1 <= column !== cells.c1 <= column)

const fixedRows = AbsoluteEdge.R1 | AbsoluteEdge.R2

/** Whether copies of a formula in other rows read the same cells. */
const isFixed = ({ height, absolute }: CellRectangle): boolean =>
  height > lastSheetRow || (absolute & fixedRows) === fixedRows
