/** Size of a laid-out pivot table, and the ranges of its parts. */
import { CellRectangle } from '../../model/cell-rectangle'
import { valuesField } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'

type Table = Readonly<PivotTable>

/** Whether the next row field is in the same column as this one, indented. */
export function isCompact({ pivotFields = [], compactData, outlineData }: Table, field: number): boolean {
  if (field === valuesField) return compactData !== false && outlineData === true
  const { compact, outline } = pivotFields[field] ?? {}
  return compact !== false && outline !== false
}

/** Returns the label column of each row field, counted from the first column of the pivot table. */
export function rowLevelColumns(table: Table): readonly number[] {
  let column = 0
  return (table.rowFields ?? []).map((_, level, fields) =>
    level > 0 && !isCompact(table, fields[level - 1]!) ? ++column : column,
  )
}

/** Whether the data fields are the only column field. They then don't need a caption line in some forms. */
export const hasValuesAlone = ({ colFields = [] }: Table): boolean =>
  colFields.length === 1 && colFields[0] === valuesField

export interface PivotExtent {
  readonly firstHeaderRow: number
  readonly firstDataRow: number
  readonly firstDataCol: number
  readonly width: number
  readonly height: number
}

/** Returns the extent of a pivot table whose layout has the given numbers of lines and columns. */
export function extentOf(table: Table, lines: number, columns: number): PivotExtent {
  const { rowFields = [], colFields = [], dataFields = [], extension } = table
  if (rowFields.length + colFields.length + dataFields.length === 0) {
    return { firstHeaderRow: 0, firstDataRow: 1, firstDataCol: 0, width: 3, height: 18 }
  }
  const isAlone = hasValuesAlone(table)
  const hasNoCaption = isAlone && (table.compact !== false || extension?.hideValuesRow === true)
  const firstHeaderRow = hasNoCaption ? 0 : 1
  const firstDataRow = isAlone ? firstHeaderRow + 1 : 1 + colFields.length
  const hasLabels = rowFields.length > 0 || colFields.some(field => field !== valuesField)
  const firstDataCol = rowFields.length > 0 ? rowLevelColumns(table).at(-1)! + 1 : Number(hasLabels)
  const hasData = dataFields.length > 0
  const captions = table.showHeaders === false || table.compact !== false ? 0 : colFields.length
  return {
    firstHeaderRow,
    firstDataRow,
    firstDataCol,
    // Each column field has its own caption in the first row.
    width: firstDataCol + (hasData || colFields.length > 0 ? Math.max(columns, captions) : 0),
    height: firstDataRow + (hasData || rowFields.length > 0 ? lines : 0),
  }
}

/** Ranges of the parts of a pivot table. Undefined for parts that the table doesn't have. */
export interface PivotLayoutAreas {
  readonly ref: CellRectangle
  readonly data: CellRectangle | undefined
  /** Captions of the row fields, above their labels. */
  readonly rowHeader: CellRectangle | undefined
  readonly rowItems: CellRectangle | undefined
  readonly columnHeader: CellRectangle | undefined
  readonly columnItems: CellRectangle | undefined
}

export function layoutAreas(table: Table): PivotLayoutAreas | undefined {
  const { location, rowFields = [], colFields = [], dataFields = [] } = table
  const { ref, firstHeaderRow = 0, firstDataRow = 0, firstDataCol = 0 } = location ?? {}
  if (!ref) return undefined
  const { c1, r1, c2, r2 } = ref
  const part = (left: number, top: number, right: number, bottom: number): CellRectangle | undefined =>
    left <= right && top <= bottom ? new CellRectangle(left, top, right, bottom) : undefined
  const [row, column] = [r1 + firstDataRow, c1 + firstDataCol]
  const hasColumnFields = colFields.length > 0
  const hasFields = rowFields.length + colFields.length + dataFields.length > 0
  return {
    ref,
    data: hasFields && dataFields.length > 0 ? part(column, row, c2, r2) : undefined,
    rowHeader: rowFields.length > 0 ? part(c1, row - 1, column - 1, row - 1) : undefined,
    rowItems: rowFields.length > 0 ? part(c1, row, column - 1, r2) : undefined,
    columnHeader: hasColumnFields ? part(column, r1, c2, r1 + firstHeaderRow - 1) : undefined,
    columnItems: hasColumnFields ? part(column, r1 + firstHeaderRow, c2, row - 1) : undefined,
  }
}
