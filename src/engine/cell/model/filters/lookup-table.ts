/** Finds a lookup table directly beside the list that uses it, such as a key of marks. */
import { AbsoluteEdge, CellRectangle, lastSheetRow } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import type { Worksheet } from '../worksheet'
import { trimEmptyEdges } from './current-region'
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
    const distanceTo = ({ c1, c2 }: CellRectangle): number => Math.max(c1 - formulas.c1, formulas.c1 - c2)
    // Functions such as XLOOKUP read each column of the table separately, and the nearest one is at its edge.
    for (const cells of read.toSorted((one, other) => distanceTo(one) - distanceTo(other))) {
      const isFixed = cells.height > lastSheetRow || (cells.absolute & fixedRows) === fixedRows
      const inBlock = isFixed && cells.intersection(block)
      const table = inBlock && trimEmptyEdges(sheet, inBlock)
      if (!table || table.r2 < formulas.r1 || formulas.r2 <= table.r2) continue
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
