/** References to the columns of a table, such as "Sales[Price]" or "Sales[[#Totals],[Price]:[Sum]]". */
import { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import { errorValue } from '../error-value'
import { formulaSeams, type TableInfo } from '../formula-seams'
import { type Operand, OperandType } from '../operand-types'
import { type AreaOperand, type RefOperand, referenceTo } from '../reference-operands'
import type { FormulaNotation } from './formula-language'

/** Parts of a table, with their names in formulas. */
const itemNames = {
  all: '#All',
  data: '#Data',
  headers: '#Headers',
  totals: '#Totals',
  thisRow: '#This Row',
} as const
type TableItem = keyof typeof itemNames
const items = Object.keys(itemNames) as readonly TableItem[]

/** A column that a reference selects. */
interface TableColumnSlot {
  readonly name: string
  /** Position in the table, or -1 if the table hasn't had the column so far. */
  readonly index: number
}

export interface TableSelection {
  /** Selected parts of the table. Empty if only the data rows are selected. */
  readonly items: readonly TableItem[]
  /** Selected column, or first and last column of a range. Empty if all columns are selected. */
  readonly columns: readonly [] | readonly [TableColumnSlot] | readonly [TableColumnSlot, TableColumnSlot]
}

export class StructuredReference {
  readonly type = OperandType.Table
  /** Table name as written in the formula. Empty for the table that contains the formula's cell. */
  readonly tableName: string
  readonly selection: TableSelection
  readonly sheet: Worksheet

  constructor(tableName: string, selection: TableSelection, sheet: Worksheet) {
    this.tableName = tableName
    this.selection = selection
    this.sheet = sheet
  }

  /** Returns the selected cells, #REF! if the table lacks them, or #VALUE! if "this row" is outside the data rows. */
  resolveToArea(cell: CellRectangle): Operand {
    const table = this.findTable(cell)
    if (!table) return errorValue('ref')
    const columns = this.selection.columns.map(({ name }) => findColumn(table, name))
    const first = columns[0] ?? 0
    const last = columns.at(-1) ?? table.columnNames.length - 1
    if (first < 0 || last < 0) return errorValue('ref')
    const rows = selectRows(table, this.selection.items, cell)
    if (typeof rows === 'string') return errorValue(rows)
    const left = table.range.c1
    const range = new CellRectangle(left + Math.min(first, last), rows[0], left + Math.max(first, last), rows[1])
    return referenceTo(range, table.sheet, { isNamed: table.sheet !== this.sheet })
  }

  private findTable(cell: CellRectangle): TableInfo | undefined {
    return this.tableName === ''
      ? formulaSeams.findTableAt(this.sheet, cell)
      : formulaSeams.findTable(this.tableName, this.sheet)
  }

  /**
   * Returns the cells that a formula in a row of the table reads in this row. Undefined if the reference selects
   * anything else, or if the cell of the formula is not in the table.
   */
  resolveInRow(cell: CellRectangle, sheet: Worksheet): RefOperand | AreaOperand | undefined {
    const { items } = this.selection
    const table = items.length === 1 && items[0] === 'thisRow' ? this.findTable(cell) : undefined
    if (table?.sheet !== sheet || !table.range.contains(cell)) return undefined
    const cells = this.resolveToArea(cell)
    return 'range' in cells ? cells : undefined
  }

  /** Returns a reference to all cells that this one can mean: "this row" becomes all data rows. */
  inAnyRow(): StructuredReference {
    const { items, columns } = this.selection
    if (!items.includes('thisRow')) return this
    return new StructuredReference(this.tableName, { items: ['data'], columns }, this.sheet)
  }

  withTable(tableName: string, sheet = this.sheet): StructuredReference {
    return new StructuredReference(tableName, this.selection, sheet)
  }

  /** Returns the reference after looking up columns that weren't found before, so that it follows them from now on. */
  withFoundColumns(table: TableInfo): StructuredReference {
    const isMissing = ({ name, index }: TableColumnSlot): boolean => index < 0 && findColumn(table, name) >= 0
    return this.selection.columns.some(isMissing) ? (this.withoutColumns(table, new Set()) ?? this) : this
  }

  /** Returns the reference after columns were removed, or undefined if a selected column no longer exists. */
  withoutColumns(table: TableInfo, removed: ReadonlySet<string>): StructuredReference | undefined {
    return this.withColumns(slot => {
      const { name } = slot
      if (removed.has(name)) return undefined
      const index = findColumn(table, name)
      if (index >= 0) return { name: table.columnNames[index]!, index }
      return slot.index < 0 ? slot : undefined
    })
  }

  /** Returns the reference after columns were renamed, or undefined if the table no longer has a selected column. */
  withNewColumnNames(table: TableInfo): StructuredReference | undefined {
    return this.withColumns(slot => {
      const index = slot.index < 0 ? findColumn(table, slot.name) : slot.index
      const name = table.columnNames[index]
      if (name !== undefined) return { name, index }
      return slot.index < 0 ? slot : undefined
    })
  }

  /**
   * Returns the reference with its columns shifted by an offset, for a formula that is copied sideways. After the last
   * column comes the first. A plain range "[A]:[B]" doesn't move.
   */
  moveColumns(table: TableInfo, offset: number): StructuredReference {
    const { items: selected, columns } = this.selection
    if (selected.length === 0 && columns.length === 2) return this
    const count = table.columnNames.length
    const moved = this.withColumns(slot => {
      const index = (((slot.index + offset) % count) + count) % count
      const name = table.columnNames[index]
      return name === undefined ? slot : { name, index }
    })
    return moved ?? this
  }

  private withColumns(change: (slot: TableColumnSlot) => TableColumnSlot | undefined): StructuredReference | undefined {
    const [first, last] = this.selection.columns
    const changed = [first && change(first), last && change(last)]
    if ((first && !changed[0]) || (last && !changed[1])) return undefined
    const [from, to] = changed
    const columns: TableSelection['columns'] = from ? (to ? [from, to] : [from]) : []
    return new StructuredReference(this.tableName, { items: this.selection.items, columns }, this.sheet)
  }
}

/**
 * Returns a reference to the data of a table whose name is written alone: "Sales" means "Sales[]". Returns undefined if
 * there is no such table, or if a defined name has the same name and takes precedence, which happens in files.
 */
export function wholeTable(name: string, sheet: Worksheet): StructuredReference | undefined {
  if (!formulaSeams.findTable(name, sheet) || sheet.workbook.dependencyGraph.findName(name, sheet.id)) return undefined
  return new StructuredReference(name, { items: [], columns: [] }, sheet)
}

/** Returns the position of a column in the table, or -1 if there is no such column. Ignores case. */
function findColumn(table: TableInfo, name: string): number {
  const upperCaseName = name.toUpperCase()
  return table.columnNames.findIndex(column => column.toUpperCase() === upperCaseName)
}

function selectRows(
  { range, hasHeaders, hasTotals }: TableInfo,
  selected: readonly TableItem[],
  cell: CellRectangle,
): [number, number] | 'ref' | 'value' {
  const firstData = range.r1 + Number(hasHeaders)
  const lastData = range.r2 - Number(hasTotals)
  let first = Infinity
  let last = -1
  const add = (from: number, to: number) => {
    first = Math.min(first, from)
    last = Math.max(last, to)
  }
  for (const item of selected.length === 0 ? (['data'] as const) : selected) {
    if (item === 'all') add(range.r1, range.r2)
    else if (item === 'data') add(firstData, lastData)
    else if (item === 'thisRow') {
      if (cell.r1 < firstData || cell.r1 > lastData) return 'value'
      add(cell.r1, cell.r1)
    } else if (item === 'headers') {
      if (!hasHeaders) return 'ref'
      add(range.r1, range.r1)
    } else {
      if (!hasTotals) return 'ref'
      add(range.r2, range.r2)
    }
  }
  return [first, last]
}

/** Reads the bracketed part that begins at `start`. Returns it with the position after its closing bracket. */
export function scanTableSelection(text: string, start: number): [TableSelection, number] | undefined {
  const end = findClosingBracket(text, start)
  if (end === undefined) return undefined
  let inner = text.slice(start + 1, end).trim()
  const selected: TableItem[] = []
  if (inner.startsWith('@')) {
    selected.push('thisRow')
    inner = inner.slice(1).trim()
  }
  const columns: string[] = []
  if (inner.startsWith('[')) {
    // A list such as "[#Headers],[A]:[B]".
    for (let at = 0; at < inner.length;) {
      const close = inner[at] === '[' ? findClosingBracket(inner, at) : undefined
      if (close === undefined) return undefined
      const part = inner.slice(at + 1, close)
      const item = readItem(part)
      if (item) selected.push(item)
      else columns.push(unescapeColumn(part))
      const separator = /\s*([,;:]?)\s*/y
      separator.lastIndex = close + 1
      const [blank = '', sign] = separator.exec(inner) ?? []
      at = close + 1 + blank.length
      const isRange = sign === ':'
      if ((sign === '' && at < inner.length) || (isRange && (item !== undefined || columns.length !== 1)))
        return undefined
      if (!isRange && columns.length > 0 && at < inner.length) return undefined
    }
  } else if (inner !== '') {
    const item = readItem(inner)
    if (item) selected.push(item)
    else columns.push(unescapeColumn(inner))
  }
  const [first, last] = columns.map(name => ({ name, index: -1 }))
  if (columns.length > 2) return undefined
  return [{ items: selected, columns: first ? (last ? [first, last] : [first]) : [] }, end + 1]
}

function findClosingBracket(text: string, start: number): number | undefined {
  let depth = 0
  for (let i = start; i < text.length; i++) {
    const character = text[i]
    if (character === "'") i++
    else if (character === '[') depth++
    else if (character === ']' && --depth === 0) return i
  }
  return undefined
}

function readItem(text: string): TableItem | undefined {
  const lowerCaseText = text.trim().toLowerCase()
  return items.find(item => itemNames[item].toLowerCase() === lowerCaseText)
}

function unescapeColumn(text: string): string {
  return text.replace(/'(.)/gs, '$1')
}

/**
 * Returns the text of a reference. On the screen, "this row" is written as "@", and a whole table as its name alone.
 */
export function structuredReferenceText(
  { tableName, selection }: StructuredReference,
  notation: FormulaNotation,
): string {
  const isWhole = selection.items.length === 0 && selection.columns.length === 0
  if (isWhole && tableName !== '' && notation.form === 'screen') return tableName
  return tableName + tableSelectionText(selection, notation)
}

/** Returns the bracketed part of a reference, including the brackets. */
export function tableSelectionText(
  { items: selected, columns }: TableSelection,
  { form, separators }: FormulaNotation,
): string {
  const names = columns.map(({ name }) => name.replace(/[[\]#']/g, "'$&"))
  const bracketed = names.map(name => `[${name}]`).join(':')
  const [item] = selected
  if (item === undefined) {
    if (names.length === 2) return `[${bracketed}]`
    // Without a second pair of brackets, outer blanks and a leading "@" would not be read as part of the name.
    return /^[\s@]|\s$/.test(names[0] ?? '') ? `[${bracketed}]` : `[${names[0] ?? ''}]`
  }
  if (form === 'screen' && item === 'thisRow' && selected.length === 1) {
    return names.length === 1 && /^[\p{L}\p{N}_]+$/u.test(names[0]!) ? `[@${names[0]}]` : `[@${bracketed}]`
  }
  const parts = [...selected.map(part => `[${itemNames[part]}]`), ...(bracketed ? [bracketed] : [])]
  return parts.length === 1 ? `[${itemNames[item]}]` : `[${parts.join(separators.argument)}]`
}
