/** The cells with the names of fields. Their buttons open the menu of the field. */
import { pageFieldCells } from '../table/page-cells'
import { PivotAxis, valuesField } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'
import { hasValuesAlone, type PivotExtent, rowLevelColumns } from './layout-areas'

type Table = Readonly<PivotTable>

export interface FieldCaption {
  /** Counted from the first cell of the table. */
  readonly row: number
  readonly column: number
  readonly axis: PivotAxis
  /** Several fields share a caption in compact form. */
  readonly fields: readonly number[]
  /** It says "Row Labels" or "Column Labels". */
  readonly isShared: boolean
}

/** Those of the row and column fields. */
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

/** Opens the menu of one of the fields. */
export interface FieldButton {
  /** Of the sheet. */
  readonly row: number
  readonly column: number
  readonly axis: PivotAxis
  readonly fields: readonly number[]
}

/** Those of page fields stand beside their values. */
export function fieldButtons(table: Table): readonly FieldButton[] {
  const { location, pageFields = [], pivotFields = [] } = table
  const { ref, firstHeaderRow = 0, firstDataRow = 0, firstDataCol = 0 } = location ?? {}
  if (!ref) return []
  const hasMenu = (field: number): boolean => field !== valuesField && pivotFields[field]?.showDropDowns !== false
  const pages = pageFieldCells(table).map(({ row, column }, place) => {
    return { row, column: column + 1, axis: PivotAxis.axisPage, fields: [pageFields[place]?.fld ?? -1] }
  })
  const captions = fieldCaptions(table, { firstHeaderRow, firstDataRow, firstDataCol }).map(caption => {
    return { ...caption, row: ref.r1 + caption.row, column: ref.c1 + caption.column }
  })
  return [...pages, ...captions]
    .map(({ row, column, axis, fields }) => ({ row, column, axis, fields: fields.filter(hasMenu) }))
    .filter(({ fields }) => fields.length > 0)
}
