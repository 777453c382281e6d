/** Names for table columns. They are unique within a table, regardless of case. */
import { translate } from '../../../common/base/translate'
import { CellRectangle } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import { displayedText } from '../cells/displayed-text'
import { setValueData } from '../cells/cell-values'
import { CellValue, CellValueData, textOfRuns } from '../cells/cell-value'
import type { Worksheet } from '../worksheet'
import { TableColumn } from './table-part'

type Columns = readonly Readonly<TableColumn>[]

const maximumLength = 255

/** Returns "Column" in the user's language. New columns are called "Column1" and so on. */
function columnNamePrefix(): string {
  return translate('Column')
}

/** Returns "Column" with the smallest unused number. */
export function makeUniqueColumnName(columns: Columns): string {
  const prefix = columnNamePrefix()
  const usedNames = namesOf(columns)
  for (let number = 1; ; number++) if (!usedNames.has(keyOf(prefix + number))) return prefix + number
}

/** Returns the name for a new column after the one at `index`. Between "Column3" and "Column4" it is "Column32". */
export function nextInsertedColumnName(columns: Columns, index?: number): string {
  const prefix = columnNamePrefix()
  if (index === undefined) return makeUniqueColumnName(columns)
  const indexBefore = Math.max(0, index)
  const before = numberIn(columns[indexBefore]?.name, prefix)
  const after = numberIn(columns[indexBefore + 1]?.name, prefix)
  if (before === undefined || after !== before + 1) return makeUniqueColumnName(columns)
  const usedNames = namesOf(columns)
  let digits = String(after)
  // If 4 is taken, 32 is tried next, and then 312.
  while (usedNames.has(keyOf(prefix + digits))) digits = `${BigInt(digits) - 1n}2`
  return prefix + digits
}

function numberIn(name: string | undefined, prefix: string): number | undefined {
  if (!name?.startsWith(prefix)) return undefined
  const digits = name.slice(prefix.length)
  return /^[1-9]\d{0,14}$/.test(digits) ? Number(digits) : undefined
}

/** Returns a name for a new column with this header text that none of `columns` has. */
export function uniqueNameFromHeader(text: string, columns: Columns): string {
  return reserveColumnName(text, new Map(columns.map(({ name = '' }) => [keyOf(name), 1])))
}

/**
 * Returns the text, followed by a number if it is taken, and marks the result as taken. `usedNames` maps the key of
 * each name to the last number that was tried after it.
 */
export function reserveColumnName(text: string, usedNames: Map<string, number>): string {
  const base = text.slice(0, maximumLength)
  let name = base
  let number = usedNames.get(keyOf(base)) ?? 1
  while (usedNames.has(keyOf(name))) name = base.slice(0, maximumLength - String(++number).length) + number
  usedNames.set(keyOf(base), number)
  if (name !== base) usedNames.set(keyOf(name), 1)
  return name
}

/** Returns the displayed text of a header cell, or "" without a cell. */
export function headerText(cell: CellAccess | undefined): string {
  return cell ? displayedText(cell) : ''
}

/**
 * Creates table columns named by the cells of the first row. Missing and duplicate names get numbers from a common
 * counter. Call it in an action, because a header that is too long is also shortened in its cell.
 */
export function columnNamesFromHeader(sheet: Worksheet, { r1, c1, c2 }: CellRectangle): TableColumn[] {
  const headers: string[] = []
  for (let column = c1; column <= c2; column++) headers.push(sheet.visitCell(r1, column, headerText))
  const headerKeys = new Set(headers.map(keyOf))
  const usedNames = new Set<string>()
  let counter = 1
  return headers.map((header, i) => {
    const base = header === '' ? columnNamePrefix() : header
    let name = header === '' ? base + counter++ : header
    if (usedNames.has(keyOf(name))) {
      do name = base + ++counter
      while (usedNames.has(keyOf(name)) || headerKeys.has(keyOf(name)))
    }
    if (name.length >= maximumLength) {
      name = uniqueCut(name, usedNames)
      writeHeader(sheet, r1, c1 + i, name)
    }
    usedNames.add(keyOf(name))
    return new TableColumn({ name })
  })
}

function uniqueCut(name: string, usedNames: ReadonlySet<string>): string {
  let cut = name.slice(0, maximumLength - 1)
  for (let number = 2; usedNames.has(keyOf(cut)); number++) {
    cut = name.slice(0, maximumLength - 1 - String(number).length) + number
  }
  return cut
}

/** Whether the cell contains exactly this text, in one or several fonts. */
export function containsText(cell: CellAccess | undefined, text: string | undefined): boolean {
  if (!cell || cell.formula) return false
  return (cell.runs ? textOfRuns(cell.runs) : cell.text) === text
}

/** Writes the name of a column into its header cell as text. Other programs refuse files in which the two differ. */
export function writeHeader(sheet: Worksheet, row: number, column: number, name: string): void {
  sheet.changeCell(row, column, cell => {
    if (!containsText(cell, name)) setValueData(cell, new CellValueData(CellValue.text(name)))
  })
}

function namesOf(columns: Columns): Set<string> {
  return new Set(columns.map(({ name = '' }) => keyOf(name)))
}

export function keyOf(name: string): string {
  return name.toLowerCase()
}
