/** Finds a lookup table directly beside the list that uses it, such as a key of marks. */
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import type { Worksheet } from '../worksheet'
import { findRepeatedFormulas } from './running-columns'

const fixedRows = AbsoluteEdge.R1 | AbsoluteEdge.R2

/**
 * Returns the block of cells without the lookup table beside its list, or that table alone if the selected cells are in
 * it. The formulas of the list read the table as a whole, and the list goes on below its end, so their rows don't belong
 * together.
 */
export function withoutLookupTable(sheet: Worksheet, block: CellRectangle, selected: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2 } = block
  const has = (cells: CellRectangle, test: (cell: Cell) => boolean): boolean =>
    sheet.visitExistingCells(cells, cell => test(cell) || undefined) === true
  for (const { formulas, read } of findRepeatedFormulas(sheet, block)) {
    for (const cells of read) {
      const table = cells.intersection(block)
      const isTable = table && table.width > 1 && table.height > 1 && (cells.absolute & fixedRows) === fixedRows
      if (!isTable || table.r2 < formulas.r1 || formulas.r2 <= table.r2) continue
      const isLeft = table.c2 < formulas.c1
      if (!isLeft && table.c1 <= formulas.c1) continue
      // Cells beyond the table belong to it.
      const end = isLeft ? table.c2 : table.c1 - 1
      const left = new CellRectangle(c1, r1, end, r2)
      const right = new CellRectangle(end + 1, r1, c2, r2)
      const [beside, list] = isLeft ? [left, right] : [right, left]
      const below = (part: CellRectangle) => new CellRectangle(part.c1, table.r2 + 1, part.c2, formulas.r2)
      const goesOn = has(below(list), cell => !cell.isEmpty() && !cell.formula)
      if (!goesOn || has(below(beside), cell => !cell.isEmpty())) continue
      return [left, right].find(part => part.c1 <= selected.c1 && selected.c2 <= part.c2) ?? block
    }
  }
  return block
}
