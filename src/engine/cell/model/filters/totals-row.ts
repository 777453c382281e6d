/** Keeps the totals row of a table consistent with the totals settings of its columns. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import { getValueData } from '../cells/cell-changes'
import { displayedText } from '../cells/displayed-text'
import { replaceTable } from '../tables/table-changes'
import { writeHeader } from '../tables/table-column-names'
import { TableColumn, type TablePart, TotalsRowFunction } from '../tables/table-part'
import { totalsFormula } from '../tables/table-totals'
import type { Worksheet } from '../worksheet'

type TotalsContent = Pick<TableColumn, 'totalsRowFunction' | 'totalsRowFormula' | 'totalsRowLabel'>

/**
 * Updates the columns whose totals cells are in `range`, either from these cells or with the given content. Returns the
 * formulas for the cells, with an empty text for each cell without one. Returns null if `range` contains no totals
 * cell, and false if the table has no totals row.
 */
export function setTotalsRowCells(
  sheet: Worksheet,
  table: Readonly<TablePart> | undefined,
  range: CellRectangle | undefined,
  content?: Partial<TotalsContent>,
): readonly string[] | null | false {
  const { ref, columns = [], hasTotalsRow = false } = table ?? {}
  if (!table || !ref || !range || !hasTotalsRow) return false
  const cells = ref.intersection(range)
  if (!cells || cells.r2 !== ref.r2) return null
  const changed: TablePart = table.copy()
  changed.columns = columns.map((column, index) => {
    const at = ref.c1 + index
    if (at < cells.c1 || at > cells.c2) return column
    const next = content ?? sheet.visitCell(ref.r2, at, cell => contentOf(table, column, cell))
    const { totalsRowFunction, totalsRowFormula, totalsRowLabel } = next
    const isSame =
      (column.totalsRowFunction ?? TotalsRowFunction.none) === (totalsRowFunction ?? TotalsRowFunction.none) &&
      column.totalsRowFormula === totalsRowFormula &&
      (column.totalsRowLabel ?? '') === (totalsRowLabel ?? '')
    return isSame ? column : Object.assign(column.copy(), { totalsRowFunction, totalsRowFormula, totalsRowLabel })
  })
  if (changed.columns.some((column, index) => column !== columns[index])) replaceTable(sheet, table, changed)
  changed.columns.forEach(({ totalsRowLabel }, index) => {
    const at = ref.c1 + index
    if (!content && totalsRowLabel && at >= cells.c1 && at <= cells.c2) writeHeader(sheet, ref.r2, at, totalsRowLabel)
  })
  return changed.columns.slice(cells.c1 - ref.c1, cells.c2 - ref.c1 + 1).map(column => {
    const formula = totalsFormula(changed, column, 'screen')
    return formula === undefined ? '' : `=${formula}`
  })
}

/** Converts the contents of a totals cell to the settings of its column. */
function contentOf(
  table: Readonly<TablePart>,
  column: Readonly<TableColumn>,
  cell: Cell | undefined,
): Partial<TotalsContent> {
  const { formula } = cell?.formula ? getValueData(cell) : {}
  if (formula === undefined) return { totalsRowLabel: cell ? displayedText(cell) || undefined : undefined }
  const isWritten = (totalsRowFunction: TotalsRowFunction): boolean =>
    totalsFormula(table, Object.assign(column.copy(), { totalsRowFunction })) === formula
  const { custom } = TotalsRowFunction
  const known = Object.values(TotalsRowFunction).find(each => each !== custom && isWritten(each))
  return known === undefined ? { totalsRowFunction: custom, totalsRowFormula: formula } : { totalsRowFunction: known }
}

/** Writes the names of the columns into the header row, and their labels and formulas into the totals row. */
export function writeTableCells(sheet: Worksheet, table: Readonly<TablePart>): void {
  const { ref, columns = [], hasHeaderRow, hasTotalsRow } = table
  if (!ref) return
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    columns.forEach((column, index) => {
      const at = ref.c1 + index
      if (hasHeaderRow) writeHeader(sheet, ref.r1, at, column.name ?? '')
      if (!hasTotalsRow) return
      const formula = totalsFormula(table, column, 'screen')
      if (formula !== undefined) sheet.getRangeByIndexes(ref.r2, at).setValueText(`=${formula}`)
      else if (column.totalsRowLabel) writeHeader(sheet, ref.r2, at, column.totalsRowLabel)
    })
  })
}
