/**
 * Implements `GETPIVOTDATA("Sales",A3,"Region","East")`, which returns a value that a pivot table shows, wherever its
 * cell is.
 */
import { errorValue } from '../../formula/error-value'
import { type Reference, singleValue } from '../../formula/function-arguments'
import { registerFunctionSeams } from '../../formula/functions/function-seams'
import { type Operand, OperandType } from '../../formula/operand-types'
import { RefOperand } from '../../formula/reference-operands'
import { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import { findItemByText, findItemOfFormula } from '../edits/item-lookup'
import { hasSubtotalOnTop } from '../layout/axis-items'
import { linePaths } from '../layout/line-paths'
import type { PivotDraft } from '../pivot-draft'
import { findPivotCache, findPivotTable } from '../pivot-store'
import { dataFieldIndexByName, fieldIndexByName } from '../table/data-fields'
import { onlyPageItem } from '../table/page-fields'
import { DataConsolidateFunction, valuesField } from '../table/pivot-codes'
import type { PivotRowItem, PivotTable } from '../table/pivot-table'

type Source = Pick<PivotDraft, 'table' | 'cache'>

/**
 * Names as written in a formula. `resolvePivotDataArguments` turns them into positions.
 */
export interface PivotDataArguments {
  readonly dataField: string
  readonly items: readonly (readonly [field: string, item: string])[]
}

const name = String.raw`[\p{L}\p{N}_]+`
/**
 * Splits a text such as `Region[North]` into Region and North. Names with spaces don't match and
 * are then looked up as a whole.
 */
const fieldWithItem = new RegExp(String.raw`^(${name})\[(${name})\]`, 'u')

/**
 * Interprets texts that name data fields, fields with an item, or just items. Returns undefined if a text is ambiguous
 * or unknown.
 */
export function parsePivotDataArguments(
  { table, cache }: Source,
  texts: readonly string[],
): PivotDataArguments | undefined {
  const { dataFields = [], pivotFields = [] } = table
  const { cacheFields = [] } = cache
  const items = new Map<number, string>()
  let dataField: string | undefined
  for (const text of texts) {
    const [, named, item] = fieldWithItem.exec(text) ?? []
    let field = named === undefined ? -1 : fieldIndexByName({ table, cache }, named)
    // Names of data fields are tried before items, so a text that could be both counts as the data
    // field.
    if (named === undefined && isDataField({ table, cache }, text)) {
      // A second data field makes the request ambiguous.
      if (dataField !== undefined) return undefined
      dataField = text
      continue
    }
    if (named === undefined) {
      // A text without a field belongs to the first field that has such an item. For example,
      // "2023" selects the field with the years.
      field = pivotFields.findIndex((each, index) => findItemByText(each, cacheFields[index], text) !== undefined)
    }
    // The text is unknown, or its field already has an item.
    if (field < 0 || items.has(field)) return undefined
    items.set(field, item ?? text)
  }
  // The data field can be left out only if the table has exactly one.
  if (dataField === undefined && dataFields.length !== 1) return undefined
  return {
    dataField: dataField ?? dataFields[0]!.name ?? '',
    items: Array.from(items, ([field, item]) => [cacheFields[field]?.name ?? '', item] as const),
  }
}

function isDataField(source: Source, text: string): boolean {
  const { dataFields = [] } = source.table
  // Accepts the name of the summarized source field as well as that of the data field, such as
  // "Sales" and "Sum of Sales".
  const field = fieldIndexByName(source, text)
  return dataFieldIndexByName(source.table, text) >= 0 || dataFields.some(({ fld }) => fld === field)
}

/**
 * Returns the shared item for each field. If there are several data fields, `valuesField` has the data field. Returns
 * undefined if a name is unknown.
 */
export function resolvePivotDataArguments(
  source: Source,
  { dataField: dataFieldName, items }: PivotDataArguments,
): ReadonlyMap<number, number> | undefined {
  const { table, cache } = source
  const { dataFields = [], pivotFields = [] } = table
  const summed = fieldIndexByName(source, dataFieldName)
  // A source field name selects the first data field that summarizes it. The name of the data
  // field itself is tried only if this finds none.
  const ofField = summed < 0 ? -1 : dataFields.findIndex(({ fld }) => fld === summed)
  const dataField = ofField >= 0 ? ofField : dataFieldIndexByName(table, dataFieldName)
  if (dataField < 0) return undefined
  const resolved = new Map<number, number>()
  // `byMembers` adds the data field to its keys under the same condition. Both must agree, or no
  // key would match.
  if (dataFields.length > 1) resolved.set(valuesField, dataField)
  for (const [fieldName, text] of items) {
    const field = fieldIndexByName(source, fieldName)
    const pivotField = pivotFields[field]
    const item = pivotField && findItemOfFormula(pivotField, cache.cacheFields?.[field], text)
    // Converts the position in the pivot field to that of the shared item, which is what the keys
    // of the lines are made of.
    const shared = item === undefined ? undefined : pivotField?.items?.[item]?.x
    if (shared === undefined) return undefined
    resolved.set(field, shared)
  }
  return resolved
}

/** Positions of the lines and columns of a pivot table by their members. */
interface LinesByMembers {
  readonly rows: ReadonlyMap<string, number>
  readonly columns: ReadonlyMap<string, number>
}

/** Lines of each table, kept because many formulas can refer to the same table. */
const known = new WeakMap<Readonly<PivotTable>, LinesByMembers>()

/**
 * Follows the order of `fields`, so the order in which members were added doesn't matter. Members
 * of other fields are ignored and missing ones skipped: for fields [0, 1], members 2=1 and 0=3
 * give "0=3", which is the key of a subtotal. A grand total has an empty key.
 */
const keyOf = (members: ReadonlyMap<number, number>, fields: readonly number[]): string =>
  fields.flatMap(field => (members.has(field) ? `${field}=${members.get(field)}` : [])).join()

/** Whether a line of an outer item shows no values, because its subtotal is below it or missing. */
function isHeading(table: Readonly<PivotTable>, fields: readonly number[], path: readonly number[]): boolean {
  const level = path.length - 1
  // Grand totals and items of the innermost field have values on their own line.
  if (level < 0 || level === fields.length - 1) return false
  const field = fields[level]!
  // A collapsed item shows its value on its own line, wherever its subtotal would be.
  const isFolded = table.pivotFields?.[field]?.items?.[path[level]!]?.sd === false
  // With the values field at this level or further inside, a single line can't show the values of
  // all data fields.
  return fields.indexOf(valuesField) >= level || !(isFolded || hasSubtotalOnTop(table, field))
}

function byMembers(
  table: Readonly<PivotTable>,
  fields: readonly number[],
  lines: readonly Readonly<PivotRowItem>[],
): ReadonlyMap<string, number> {
  const { pivotFields = [], dataFields = [] } = table
  const { data, blank, grand } = DataConsolidateFunction
  const lineIndexes = new Map<string, number>()
  const paths = linePaths(lines.map(({ r = 0, x = [] }) => ({ repeated: r, members: x })))
  lines.forEach(({ t = data, i = 0 }, line) => {
    // Skipping headings lets the subtotal line below the items take the key instead.
    if (t === blank || (t === data && isHeading(table, fields, paths[line]!))) return
    const members = new Map<number, number>()
    if (t !== grand) {
      paths[line]!.forEach((itemIndex, level) => {
        const field = fields[level]!
        // Items without a shared item get -1, which no resolved argument can have.
        if (field !== valuesField) members.set(field, pivotFields[field]?.items?.[itemIndex]?.x ?? -1)
      })
    }
    // If there are several data fields, lines with the same items can differ only in the data field.
    if (dataFields.length > 1 && fields.includes(valuesField)) members.set(valuesField, i)
    const key = keyOf(members, fields)
    // The first line wins if several have the same members, as with subtotals by different
    // functions.
    if (!lineIndexes.has(key)) lineIndexes.set(key, line)
  })
  return lineIndexes
}

function linesOf(table: Readonly<PivotTable>): LinesByMembers {
  // Found by the identity of the table object, so a table that was changed in place after its
  // first lookup would keep its old lines. Changes have to arrive as a new object.
  let lines = known.get(table)
  if (!lines) {
    const { rowFields = [], colFields = [], rowItems = [], colItems = [] } = table
    lines = { rows: byMembers(table, rowFields, rowItems), columns: byMembers(table, colFields, colItems) }
    known.set(table, lines)
  }
  return lines
}

/** Whether a field above the table lets only records with this shared item through. */
function isOnlyPageItem(table: Readonly<PivotTable>, field: number, shared: number): boolean {
  const page = table.pageFields?.find(({ fld }) => fld === field)
  const only = page && onlyPageItem(table, page)
  // An item counts only if it is the single one that the page field lets through. Otherwise the
  // values shown would include other records.
  return only !== undefined && table.pivotFields?.[field]?.items?.[only]?.x === shared
}

/** Returns the cell that shows the value for exactly these members, or undefined if there is none. */
export function cellOfMembers(
  table: Readonly<PivotTable>,
  members: ReadonlyMap<number, number>,
): CellRectangle | undefined {
  const { rowFields = [], colFields = [], location } = table
  const { ref, firstDataRow = 0, firstDataCol = 0 } = location ?? {}
  // Needed because `keyOf` ignores fields that aren't on its axis. Without this check, a condition
  // on such a field would be dropped and the value of a wider group returned.
  const isShown = ([field, shared]: readonly [number, number]): boolean =>
    rowFields.includes(field) || colFields.includes(field) || isOnlyPageItem(table, field, shared)
  if (!ref || ![...members].every(isShown)) return undefined
  const { rows, columns } = linesOf(table)
  const [row, column] = [rows.get(keyOf(members, rowFields)), columns.get(keyOf(members, colFields))]
  if (row === undefined || column === undefined) return undefined
  return new CellRectangle(ref.c1 + firstDataCol + column, ref.r1 + firstDataRow + row)
}

function tableAt(sheet: Worksheet, { r1, c1 }: CellRectangle): Source | undefined {
  // Only the first cell of the reference counts, and it can be any cell of the table.
  const table = findPivotTable(sheet, sheet.getPivotTableAt(r1, c1)?.id)
  const cache = findPivotCache(sheet.workbook, table?.cache)
  return table && cache && { table, cache }
}

function getPivotData(field: string, reference: Reference, items: readonly Operand[]): Operand {
  const { sheet, range } = reference
  const source = tableAt(sheet, range)
  const texts: string[] = []
  for (const item of items) {
    const text = singleValue(item, range).toText()
    // Errors in arguments are returned before the missing table is reported.
    if (text.type === OperandType.Error) return text
    texts.push(text.value)
  }
  if (!source) return errorValue('ref')
  const pairs = texts.flatMap((text, index) => (index % 2 === 0 ? [[text, texts[index + 1] ?? ''] as const] : []))
  // The texts are read as pairs only if their number is even and each first one names a field. No
  // texts at all also count as pairs, which asks for the grand total.
  const arePairs = texts.length % 2 === 0 && pairs.every(([named]) => fieldIndexByName(source, named) >= 0)
  // Without pairs, the first argument is interpreted like the others, since it needn't be the data
  // field then.
  const parsed = arePairs ? { dataField: field, items: pairs } : parsePivotDataArguments(source, [field, ...texts])
  const members = parsed && resolvePivotDataArguments(source, parsed)
  const cell = members && cellOfMembers(source.table, members)
  return cell ? new RefOperand(cell, sheet, true).getValue() : errorValue('ref')
}

// Runs when the module is loaded, so the function works only after this module was imported.
registerFunctionSeams({ getPivotData })
