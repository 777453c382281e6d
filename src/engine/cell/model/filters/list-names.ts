/** Finds the row that has the names of the columns of a list. */
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { quantityOf } from '../cells/typed-value'
import { isFirstRowEmphasized } from '../fill/header-detection'
import type { Worksheet } from '../worksheet'

/** Largest number of rows with titles and constants above the names of a list. */
const mostRowsAboveNames = 10

/** Kinds of values that are rarely added up, but often name columns. */
const nameKinds: ReadonlySet<string> = new Set(['text', 'year', 'day'])

/** Kinds of values by column. */
type Kinds = ReadonlyMap<number, ReadonlySet<string>>

/**
 * Returns the row that has the names of the columns, or a title. Undefined if there is none. `added` contains the cells
 * that totals add up.
 */
export function findNames(sheet: Worksheet, list: CellRectangle, added: readonly CellRectangle[]): number | undefined {
  const { c1, r1, c2, r2 } = list
  const [firstAdded] = added.filter(({ height }) => height > 1).toSorted((one, other) => one.r1 - other.r1)
  const headerRow = headerRowBeside(sheet, list)
  const lastRow = Math.min((headerRow ?? r1) + mostRowsAboveNames, r2 - 1)
  const below = new Map<number, Set<string>>()
  const addKind = (cell: CellAccess): void => {
    const kind = kindOf(cell)
    if (kind) below.set(cell.column, (below.get(cell.column) ?? new Set()).add(kind))
  }
  sheet.visitExistingByColumn(new CellRectangle(c1, lastRow + 1, c2, r2), addKind)
  for (let row = lastRow; row >= r1; row--) {
    if (row === headerRow || hasNames(sheet, list, row, below, firstAdded)) return row
    sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), addKind)
  }
  const isAdded = added.some(range => range.r1 <= r1 && r1 <= range.r2)
  const hasTitle = isTitle(sheet, new CellRectangle(c1, r1, c2, r1), new CellRectangle(c1, r1 + 1, c2, r1 + 1))
  return !isAdded && hasTitle ? r1 : undefined
}

/** Returns the first row of the filter or table in these rows to which the cells or their neighbours belong. */
function headerRowBeside({ autoFilters }: Worksheet, { c1, r1, c2, r2 }: CellRectangle): number | undefined {
  const wider = new CellRectangle(c1 - 1, r1, c2 + 1, r2)
  return autoFilters.owners.find(
    ({ ref, table }) => ref.r1 >= r1 && ref.intersects(wider) && table?.hasHeaderRow !== false,
  )?.ref.r1
}

function hasNames(
  sheet: Worksheet,
  list: CellRectangle,
  row: number,
  below: Kinds,
  firstAdded: CellRectangle | undefined,
): boolean {
  const { c1, r1, c2, r2 } = list
  const names = valuesIn(sheet, new CellRectangle(c1, row, c2, row))
  const [firstName] = names
  if (!firstName) return false
  // Above several names, rows with a single cell are titles.
  const areTitlesAbove = countFilled(sheet, new CellRectangle(c1, r1, c2, row - 1)) <= row - r1
  const isFirst = row === r1 || (names.length > 1 && areTitlesAbove)
  if (isFirst && isFirstRowEmphasized(sheet, new CellRectangle(c1, row, c2, row))) return true
  const isBlankAbove = (column: number, from = r1): boolean =>
    !sheet.hasContents(new CellRectangle(column, from, column, row - 1))
  // The row above cells that are added up names them, or has names below blank cells. Otherwise, it is the heading of a
  // group or the first row of the data.
  const isName = ({ column }: Value): boolean =>
    firstAdded?.containsCell(row + 1, column) || isBlankAbove(column, row - 1)
  if (firstAdded?.r1 === row + 1 && areOnlyNames(names) && names.some(isName)) return true
  const kindsBelow = (column: number): readonly string[] => [...(below.get(column) ?? [])]
  const isOnlyNumber = names.filter(({ number }) => number !== undefined).length === 1
  // Below the first row, a single amount above one with a unit is data, such as "12" above "2 kg".
  const isLoneAmount = ({ column, kind }: Value): boolean =>
    row > r1 && isOnlyNumber && kind === 'amount' && hasUnits(sheet, new CellRectangle(column, row + 1, column, r2))
  const areAboveOthers = names.some(name => {
    const isAboveOther = kindsBelow(name.column).some(kind => kind !== name.kind)
    return isAboveOther && (isFirst || isBlankAbove(name.column)) && !isLoneAmount(name)
  })
  if (!areAboveOthers && !(isFirst && firstName.column > c1)) return false
  // Numbers in data have others of their kind below them.
  const areData = names.some(
    ({ column, kind, number }) =>
      number !== undefined && kindsBelow(column).some(other => yearAsAmount(other) === yearAsAmount(kind)),
  )
  if (!areData || countUp(names)) return true
  const isAboveNumber = (column: number): boolean =>
    sheet.visitCell(row + 1, column, cell => cell?.number !== undefined)
  return isFirst && names.some(({ column, kind }) => kind === 'text' && isAboveNumber(column))
}

/** Whether one of the cells has an amount with a unit, such as "2 kg". */
const hasUnits = (sheet: Worksheet, cells: CellRectangle): boolean =>
  sheet.visitExistingByColumn(cells, ({ text }) => /^\d/.test(text ?? '') || undefined) === true

/** Whether all values can name columns: texts, days, years, or numbers that count up. */
const areOnlyNames = (values: readonly Value[]): boolean =>
  values.every(({ kind }) => nameKinds.has(kind)) || countUp(values)

function countUp(values: readonly Value[]): boolean {
  const numbers = values.flatMap(({ number }) => number ?? [])
  // Two successive numbers are also found in data.
  const areMany = numbers.length > (values.some(({ kind }) => kind === 'year') ? 1 : 2)
  return areMany && numbers.every((number, i) => number === numbers[0]! + i)
}

interface Value {
  readonly column: number
  readonly kind: string
  /** Undefined for texts. */
  readonly number: number | undefined
}

function valuesIn(sheet: Worksheet, cells: CellRectangle): readonly Value[] {
  const values: Value[] = []
  sheet.visitExistingCells(cells, cell => {
    const kind = kindOf(cell)
    if (kind) values.push({ column: cell.column, kind, number: cell.number })
  })
  return values
}

/** Returns "amount" for "year", because amounts such as 2000 look like years. Other kinds stay the same. */
const yearAsAmount = (kind: string): string => (kind === 'year' ? 'amount' : kind)

/** Returns the kind of a value. Calculated texts have their own kind. Undefined for blank cells and errors. */
function kindOf({ valueType, number, format, formula }: CellAccess): string | undefined {
  if (valueType === CellValueType.Empty || valueType === CellValueType.Error) return undefined
  if (number === undefined) return formula ? '=text' : 'text'
  const quantity = quantityOf(format)
  return quantity === 'amount' && Number.isInteger(number) && number >= 1900 && number < 2200 ? 'year' : quantity
}

/** Whether a row or column contains a single cell with contents, and the next one has more. */
export function isTitle(sheet: Worksheet, line: CellRectangle, next: CellRectangle): boolean {
  return countFilled(sheet, line) === 1 && countFilled(sheet, next) > 1
}

function countFilled(sheet: Worksheet, cells: CellRectangle): number {
  let count = 0
  sheet.visitExistingCells(cells, cell => void (count += Number(!cell.isEmpty())))
  return count
}
