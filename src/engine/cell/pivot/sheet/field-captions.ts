/** Finds the cells with the names of fields, and the buttons that open the menus of fields. */
import { pageFieldCells } from '../table/page-cells'
import { PivotAxis, valuesField } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'
import { hasValuesAlone, type PivotExtent, rowLevelColumns } from './layout-areas'

type Table = Readonly<PivotTable>

export interface FieldCaption {
  /** Row, counted from the first cell of the pivot table. */
  readonly row: number
  /** Column, counted from the first cell of the pivot table. */
  readonly column: number
  readonly axis: PivotAxis
  /** Fields of the caption. In compact form several fields can share one. */
  readonly fields: readonly number[]
  /** Whether the caption is "Row Labels" or "Column Labels" instead of a field name. */
  readonly isShared: boolean
}

/** Returns the captions of the row and column fields. */
export function fieldCaptions(
  table: Table,
  { firstHeaderRow, firstDataRow, firstDataCol }: Omit<PivotExtent, 'width' | 'height'>,
): readonly FieldCaption[] {
  const { rowFields = [], colFields = [], showHeaders, compact } = table
  if (showHeaders === false) return []
  const isCompact = compact !== false
  const levels = rowLevelColumns(table)
  const rows = [...new Set(levels)].map((column): FieldCaption => {
    const fields = rowFields.filter((_, level) => levels[level] === column)
    const isValuesAlone = rowFields.length === 1 && fields[0] === valuesField
    const isShared = isCompact && column === 0 && !isValuesAlone
    return { row: firstDataRow - 1, column, axis: PivotAxis.axisRow, fields, isShared }
  })
  if (firstHeaderRow === 0 || colFields.length === 0) return rows
  const ofColumns = { row: 0, axis: PivotAxis.axisCol }
  if (isCompact && !hasValuesAlone(table)) {
    return [...rows, { ...ofColumns, column: firstDataCol, fields: colFields, isShared: true }]
  }
  const columns = colFields.map((field, level) => {
    return { ...ofColumns, column: firstDataCol + level, fields: [field], isShared: false }
  })
  return [...rows, ...columns]
}

/** A button that opens the menu of one of its fields. */
export interface FieldButton {
  /** Row of the sheet. */
  readonly row: number
  /** Column of the sheet. */
  readonly column: number
  readonly axis: PivotAxis
  readonly fields: readonly number[]
}

/**
 * Returns the buttons of all fields that have a menu. The button of a page field is in the cell with its value, next to
 * its name.
 */
export function fieldButtons(table: Table): readonly FieldButton[] {
  const { location, pageFields = [], pivotFields = [] } = table
  const { ref, firstHeaderRow = 0, firstDataRow = 0, firstDataCol = 0 } = location ?? {}
  if (!ref) return []
  const hasMenu = (field: number): boolean => field !== valuesField && pivotFields[field]?.showDropDowns !== false
  const pages = pageFieldCells(table).map(({ row, column }, index) => {
    return { row, column: column + 1, axis: PivotAxis.axisPage, fields: [pageFields[index]?.fld ?? -1] }
  })
  const captions = fieldCaptions(table, { firstHeaderRow, firstDataRow, firstDataCol }).map(caption => {
    return { ...caption, row: ref.r1 + caption.row, column: ref.c1 + caption.column }
  })
  return [...pages, ...captions]
    .map(({ row, column, axis, fields }) => ({ row, column, axis, fields: fields.filter(hasMenu) }))
    .filter(({ fields }) => fields.length > 0)
}
