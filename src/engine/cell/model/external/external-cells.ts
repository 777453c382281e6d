import { enumeration, int32, list, nested, record, string } from '../../../common/base/records/records'
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { CellValue, emptyValue } from '../cells/cell-value'
import { displayedText } from '../cells/displayed-text'
import { isDateCell } from '../filters/filtered-cell'
import type { Worksheet } from '../worksheet'

export const ExternalValueType = { boolean: 0, date: 1, error: 2, number: 3, text: 4 } as const
export type ExternalValueType = (typeof ExternalValueType)[keyof typeof ExternalValueType]

/** Copy of a cell in another workbook. */
export class ExternalCell extends record({
  /** Cell address in A1 style. */
  reference: string,
  /** Value as written in files, such as "0.5" or "TRUE", whatever the user's language. Undefined for an empty cell. */
  value: string,
  /** Type of `value`. Files leave it out for numbers. */
  valueType: enumeration(ExternalValueType),
}) {}

/** Copied cells of one row. `rowNumber` counts from 1. */
export class ExternalRow extends record({ rowNumber: int32, cells: list(nested(ExternalCell)) }) {}

/** Copies of the cells that formulas read on one sheet of another workbook. */
export class ExternalSheetData extends record({ rows: list(nested(ExternalRow)) }) {}

/** Name that is defined in the other workbook. */
export class ExternalDefinedName extends record({
  name: string,
  /** Index of the name's sheet among the linked sheets, or undefined for a name of the whole workbook. */
  sheetIndex: int32,
  reference: string,
}) {}

const errorText = '#REF!'

/** Returns a copy of the cell. With `isLost`, the copy contains the reference error instead of the value. */
function copyOfCell(cell: CellAccess, { isLost = false } = {}): ExternalCell {
  const reference = new CellRectangle(cell.column, cell.row).toA1()
  if (isLost) return new ExternalCell({ reference, value: errorText, valueType: ExternalValueType.error })
  if (cell.valueType === CellValueType.Empty) return new ExternalCell({ reference })
  return new ExternalCell({ reference, value: valueText(cell), valueType: typeOf(cell) })
}

function valueText(cell: CellAccess): string {
  const { valueType, number, text = '' } = cell
  if (valueType === CellValueType.Number) return String(number)
  if (valueType === CellValueType.Bool) return number ? 'TRUE' : 'FALSE'
  return valueType === CellValueType.Error ? text : displayedText(cell)
}

function typeOf(cell: CellAccess): ExternalValueType {
  switch (cell.valueType) {
    case CellValueType.Number:
      return isDateCell(cell) ? ExternalValueType.date : ExternalValueType.number
    case CellValueType.Bool:
      return ExternalValueType.boolean
    case CellValueType.Error:
      return ExternalValueType.error
    default:
      return ExternalValueType.text
  }
}

/** Returns the value of a copied cell. Its type decides, not its characters: the text "001" stays a text. */
export function valueOfCopy({ value, valueType }: Readonly<ExternalCell>): CellValue {
  if (value === undefined) return emptyValue
  const number = value.trim() === '' ? NaN : Number(value)
  if (valueType === ExternalValueType.boolean) return CellValue.bool(/^(true|1)$/i.test(value))
  if (valueType === ExternalValueType.error) return CellValue.error(value)
  return valueType !== ExternalValueType.text && Number.isFinite(number)
    ? CellValue.number(number)
    : CellValue.text(value)
}

/** Returns `data` with new copies of all cells that exist in `ranges`. They replace the older copies there. */
export function withCopies(
  data: Readonly<ExternalSheetData> | undefined,
  sheet: Worksheet,
  ranges: readonly CellRectangle[],
): ExternalSheetData {
  const rows = new Map<number, Map<string, Readonly<ExternalCell>>>()
  const put = (rowNumber: number, cell: Readonly<ExternalCell>): void => {
    const cells = rows.get(rowNumber)
    if (cells) cells.set(cell.reference ?? '', cell)
    else rows.set(rowNumber, new Map([[cell.reference ?? '', cell]]))
  }
  // A set, because formulas can read thousands of single cells.
  const singleCells = new Set(ranges.filter(range => range.isOneCell()).map(range => range.toA1()))
  const areas = ranges.filter(range => !range.isOneCell())
  for (const { rowNumber = 0, cells = [] } of data?.rows ?? []) {
    for (const cell of cells) {
      const rectangle = CellRectangle.fromA1(cell.reference ?? '')
      if (!rectangle || singleCells.has(rectangle.toA1())) continue
      if (!areas.some(area => area.contains(rectangle))) put(rowNumber, cell)
    }
  }
  for (const range of ranges) sheet.visitExistingCells(range, cell => put(cell.row + 1, copyOfCell(cell)))
  const sorted = [...rows].sort(([one], [other]) => one - other)
  return new ExternalSheetData({
    rows: sorted.map(
      ([rowNumber, cells]) => new ExternalRow({ rowNumber, cells: [...cells.values()].sort(compareColumns) }),
    ),
  })
}

/** Compares the columns of two cells in the same row. "Z1" is before "AA1". */
function compareColumns(
  { reference: one = '' }: Readonly<ExternalCell>,
  { reference: other = '' }: Readonly<ExternalCell>,
): number {
  return one.length - other.length || (one < other ? -1 : 1)
}

/**
 * Returns `data` with the current contents of its cells, or `data` itself if nothing has changed. Without a `sheet`,
 * all cells contain the reference error.
 */
export function refreshedCopies(
  data: Readonly<ExternalSheetData>,
  sheet: Worksheet | undefined,
): Readonly<ExternalSheetData> {
  const refresh = (cell: Readonly<ExternalCell>): Readonly<ExternalCell> => {
    const rectangle = CellRectangle.fromA1(cell.reference ?? '')
    const { reference } = cell
    const next =
      (rectangle && sheet?.visitCell(rectangle.r1, rectangle.c1, found => found && copyOfCell(found))) ??
      new ExternalCell(sheet ? { reference } : { reference, value: errorText, valueType: ExternalValueType.error })
    return next.isEqual(cell) ? cell : next
  }
  const rows = data.rows?.map(row => {
    const cells = row.cells?.map(refresh)
    return cells?.every((cell, i) => cell === row.cells?.[i]) === false ? Object.assign(row.copy(), { cells }) : row
  })
  return rows?.every((row, i) => row === data.rows?.[i]) === false ? new ExternalSheetData({ rows }) : data
}
