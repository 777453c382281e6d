/** Creates the labels around the values of a pivot table: captions, items and totals. */
import { translate } from '../../../common/base/translate'
import { CellValueType } from '../../model/cells/cell-access'
import { CellValue } from '../../model/cells/cell-value'
import type { CellMember, CellQuery } from '../layout/area-formats'
import { functionOfLine } from '../layout/aggregate'
import type { AxisLine } from '../layout/axis-items'
import { linePaths } from '../layout/line-paths'
import type { PivotLayout } from '../layout/update-layout'
import type { PivotDraft } from '../pivot-draft'
import { displayName, namedAfter } from '../table/data-fields'
import { codeOfValue, textOfValue } from '../table/item-texts'
import {
  DataConsolidateFunction,
  PivotAreaType,
  PivotAxis,
  pivotCaptions,
  subtotalCaption,
  valuesField,
} from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'
import { fieldCaptions } from './field-captions'
import { type PivotExtent, rowLevelColumns } from './layout-areas'

const { data, blank, grand } = DataConsolidateFunction

/**
 * Row and column are relative to the table for labels from `pivotLabels`, but are sheet positions
 * for those from `pageLabels`. Nothing in the label tells which, so the caller has to know its
 * source.
 */
export interface PivotLabel {
  /** Row, counted from the first cell of the pivot table. */
  readonly row: number
  /** Column, counted from the first cell of the pivot table. */
  readonly column: number
  /**
   * Keeps the type of the item, so a number or date isn't turned into text unless the item has a
   * caption of its own.
   */
  readonly value: CellValue
  /** Code of the number format. */
  readonly code?: string | undefined
  /**
   * Steps of indentation. A missing value counts as 0.
   */
  readonly indent?: number
  /** Position of the label's field among the fields of its axis. Undefined for captions. */
  readonly level?: number
  /**
   * True for captions that stand for at least one real field, not just for the data fields.
   */
  readonly isButton?: boolean
  /**
   * Returns a description of the cell for finding its format. Called only if the pivot table has formats for its cells.
   */
  readonly query: () => CellQuery
}

type Source = Pick<PivotDraft, 'table' | 'cache'>

interface ItemLabel {
  readonly value: CellValue
  readonly text: string
  /** Code of the number format. */
  readonly code?: string | undefined
}

/** Texts and values of items as a pivot table shows them. Numbers and dates keep their types. */
export class ItemLabels {
  private readonly source: Source
  /**
   * Labels by field, then by item. Entries are never dropped, so an instance must not be used
   * beyond a change of the table or its cache. The callers here create a new one for each run.
   */
  private readonly known = new Map<number, Map<number, ItemLabel>>()

  constructor(source: Source) {
    this.source = source
  }

  /** Returns the code of the number format of an item, or undefined if it has none. */
  codeOf(field: number, item: number): string | undefined {
    return this.labelOf(field, item).code
  }

  valueOf(field: number, item: number): CellValue {
    return this.labelOf(field, item).value
  }

  textOf(field: number, item: number): string {
    return this.labelOf(field, item).text
  }

  /**
   * Creates a label on first use and keeps it, since the same inner item can occur below many
   * outer items and is asked for its value and its code separately.
   */
  private labelOf(field: number, item: number): ItemLabel {
    let ofField = this.known.get(field)
    if (!ofField) this.known.set(field, (ofField = new Map()))
    let label = ofField.get(item)
    if (!label) ofField.set(item, (label = this.createLabel(field, item)))
    return label
  }

  /**
   * Accepts positions without an item: they get the blank caption and still have the number format
   * of the field, which `pageLabels` relies on when it passes -1.
   */
  private createLabel(field: number, item: number): ItemLabel {
    const { table, cache } = this.source
    // For the values field, the item is a position among the data fields, not among items of a
    // pivot field.
    if (field === valuesField) {
      const name = table.dataFields?.[item]?.name ?? ''
      return { value: CellValue.text(name), text: name }
    }
    const pivotField = table.pivotFields?.[field]
    const cacheField = cache.cacheFields?.[field]
    // The format set in the pivot table wins over the one of the cached source field.
    const code = pivotField?.numFmt ?? cacheField?.numFmt
    // `n` is a caption that replaces the value, and `x` is the position of the value among the
    // shared items of the cache field.
    const { n, x } = pivotField?.items?.[item] ?? {}
    const value = x === undefined ? undefined : cacheField?.items?.get(x)
    const text = n ?? (value ? undefined : pivotCaptions.blank())
    // A captioned item becomes text even if its value is a number or date. Past this line, `value`
    // is defined.
    if (text !== undefined || !value) return { value: CellValue.text(text ?? ''), text: text ?? '', code }
    return { value: value.toCellValue(), text: textOfValue(value, code), code: code && codeOfValue(value, code) }
  }
}

export const dataCaptionOf = ({ dataCaption }: Readonly<PivotTable>): string => dataCaption ?? translate('Values')

const captionQuery = (field: number, axis: PivotAxis): CellQuery => ({
  isData: false,
  type: PivotAreaType.button,
  field,
  axis,
  members: [],
})

/** Returns all labels of a pivot table, in no particular order. */
export function pivotLabels(draft: PivotDraft, layout: PivotLayout, extent: PivotExtent): readonly PivotLabel[] {
  // Shared by rows and columns, so that both use the same kept labels.
  const items = new ItemLabels(draft)
  return [
    ...captions(draft, extent),
    ...rowLabels(draft, layout, extent, items),
    ...columnLabels(draft, layout, extent, items),
  ]
}

function captions(draft: PivotDraft, extent: PivotExtent): PivotLabel[] {
  const { firstDataCol } = extent
  const { table } = draft
  const { rowFields = [], colFields = [], dataFields = [], showHeaders } = table
  const labels: PivotLabel[] = []
  const add = (row: number, column: number, text: string, query: CellQuery, isButton = false): void => {
    labels.push({ row, column, value: CellValue.text(text), query: () => query, isButton })
  }
  const [onlyData] = dataFields
  // With several data fields, their names appear as items of the values field instead, so no
  // caption is needed for them here.
  if (dataFields.length === 1) {
    const query = { isData: false, type: PivotAreaType.origin, dataField: 0, members: [] }
    const name = onlyData?.name ?? ''
    // Without column fields the name heads the only column of values. Otherwise it goes to the top
    // left corner, unless there are no row fields and headers are hidden. In that last case
    // `rowLabels` shows the name beside the values.
    if (colFields.length === 0) add(0, firstDataCol, name, { isData: false, dataField: 0, members: [] })
    else if (rowFields.length > 0 || showHeaders !== false) add(0, 0, name, query)
  }
  for (const { row, column, axis, fields, isShared } of fieldCaptions(table, extent)) {
    const [field = valuesField] = fields
    const shared =
      axis === PivotAxis.axisRow
        ? (table.rowHeaderCaption ?? translate('Row Labels'))
        : (table.colHeaderCaption ?? translate('Column Labels'))
    const ownCaption = field === valuesField ? dataCaptionOf(table) : displayName(draft, field)
    // A caption that stands for the values field alone gets no button.
    const isButton = fields.some(each => each !== valuesField)
    add(row, column, isShared ? shared : ownCaption, captionQuery(field, axis), isButton)
  }
  return labels
}

/** Returns the text of a total or subtotal line. */
function totalText(
  draft: PivotDraft,
  fields: readonly number[],
  { type, dataField, repeated, members }: AxisLine,
  items: ItemLabels,
): string {
  const { table } = draft
  const { name = '', fld = -1 } = table.dataFields?.[dataField] ?? {}
  if (type === grand) {
    // With the values field on this axis there is a grand total for each data field, so the text
    // must name the data field to tell them apart.
    if (fields.includes(valuesField)) return `${subtotalCaption(grand)} ${name}`
    return table.grandTotalCaption ?? translate('Grand Total')
  }
  // `repeated` is the level of the field whose item is totalled, and the first member is that
  // item.
  const field = fields[repeated]!
  const { subtotalCaption: fieldCaption } = table.pivotFields?.[field] ?? {}
  const item = items.textOf(field, members[0]!)
  // The values field is further inside, so the item has one subtotal line per data field. If the
  // values field isn't on this axis, `indexOf` gives -1 and the condition is false.
  if (fields.indexOf(valuesField) > repeated) {
    const code = functionOfLine(type)
    // A line with a function of its own is named after that function and the source field, and
    // other lines use the name of the data field.
    return `${item} ${code === undefined ? name : namedAfter(code, displayName(draft, fld))}`
  }
  // A caption set for the field replaces the whole text, including the name of the item.
  return fieldCaption ?? `${item} ${subtotalCaption(type)}`
}

/**
 * Only the innermost level gets the type of the line, and outer levels are plain items. The values
 * field is left out because its item is a data field. For example, fields [3, 5] with path [1, 4]
 * and a subtotal type give field 3 as data and field 5 with the subtotal type.
 */
const membersOf = (fields: readonly number[], path: readonly number[], type: DataConsolidateFunction): CellMember[] =>
  path.flatMap((item, level) => {
    const field = fields[level]!
    return field === valuesField ? [] : { field, item, type: level === path.length - 1 ? type : data }
  })

/** Returns the members of each line, which are used to find the formats of its cells. */
export function lineMembers(lines: readonly AxisLine[], fields: readonly number[]): readonly (readonly CellMember[])[] {
  // A line holds only the members that follow its repeated levels, so full paths need all lines in
  // their order.
  const paths = linePaths(lines)
  return lines.map(({ type }, index) => (type === grand ? [] : membersOf(fields, paths[index]!, type)))
}

function* rowLabels(
  draft: PivotDraft,
  { rows }: PivotLayout,
  { firstDataRow, firstDataCol }: PivotExtent,
  items: ItemLabels,
): Generator<PivotLabel> {
  const { table } = draft
  const { rowFields = [], dataFields = [], indent = 1, showHeaders } = table
  const axis = PivotAxis.axisRow
  if (rowFields.length === 0) {
    // There is no label column, or there are no values to label.
    if (firstDataCol === 0 || dataFields.length === 0) return
    // This is the case in which `captions` leaves out the name of the single data field.
    const text = showHeaders === false && dataFields.length === 1 ? (dataFields[0]!.name ?? '') : subtotalCaption(grand)
    yield {
      row: firstDataRow,
      column: 0,
      value: CellValue.text(text),
      query: () => ({ isData: false, axis, members: [] }),
    }
    return
  }
  const columns = rowLevelColumns(table)
  // Levels are indented relative to the first level in their column. With an `indent` of 1 and
  // columns [0, 0, 1], the indents are 0, 2 and 0. The value 127 turns indentation off.
  const indents = columns.map((column, level) =>
    indent === 127 ? 0 : (level - columns.indexOf(column)) * (indent + 1),
  )
  const paths = linePaths(rows)
  for (const [index, line] of rows.entries()) {
    const { type, repeated, members, dataField } = line
    // Blank lines have no label but still count in `index`, so that the lines after them stay in
    // the right rows.
    if (type === blank) continue
    const row = firstDataRow + index
    const path = paths[index]!
    // Outer items that this line shares with the one before are labelled again only where they
    // fill down. Levels in the column of the line's own label are skipped, as both would need the
    // same cell.
    for (let level = 0; level < repeated && type !== grand; level++) {
      const field = rowFields[level]!
      if (columns[level] === columns[repeated] || !fillsDown(table, field)) continue
      yield itemLabel(row, columns[level]!, 0, level, path)
    }
    if (type === data) {
      // One line can start several levels. With `repeated` 1 and two members, it gets labels for
      // levels 1 and 2.
      for (let i = 0; i < members.length; i++) {
        const level = repeated + i
        yield itemLabel(row, columns[level]!, indents[level]!, level, path)
      }
      continue
    }
    const isGrandRow = type === grand
    const query = {
      isData: false,
      axis,
      isGrandRow,
      dataField,

      field: isGrandRow ? undefined : rowFields[repeated],
      members: isGrandRow ? [] : membersOf(rowFields, path, type),
    }
    const value = CellValue.text(totalText(draft, rowFields, line, items))
    yield {
      row,
      column: columns[repeated]!,
      indent: isGrandRow ? 0 : indents[repeated]!,
      level: repeated,
      value,
      query: () => query,
    }
  }

  function itemLabel(
    row: number,
    column: number,
    labelIndent: number,
    level: number,
    path: readonly number[],
  ): PivotLabel {
    const field = rowFields[level]!
    return {
      row,
      column,
      indent: labelIndent,
      level,
      value: items.valueOf(field, path[level]!),
      code: items.codeOf(field, path[level]!),
      // Built only on demand, which saves the work for tables without formats.
      query: () => queryOf(rowFields, path, level, axis),
    }
  }
}

function queryOf(fields: readonly number[], path: readonly number[], level: number, axis: PivotAxis): CellQuery {
  // The path is cut after this level, so that the label of an outer item isn't described by the
  // inner items of the same line.
  const members = membersOf(fields, path.slice(0, level + 1), data)
  const field = fields[level]!
  // `membersOf` drops the values field, so its item is passed on as the data field.
  return { isData: false, axis, field, dataField: field === valuesField ? path[level] : undefined, members }
}

/** Whether the labels of outer items are repeated in each line. */
function fillsDown({ pivotFields = [], extension }: Readonly<PivotTable>, field: number): boolean {
  // A setting of the field wins over the default of the table, even if it is false.
  return pivotFields[field]?.extension?.fillDownLabels ?? extension?.fillDownLabelsDefault ?? false
}

function* columnLabels(
  draft: PivotDraft,
  { columns }: PivotLayout,
  { firstHeaderRow, firstDataCol }: PivotExtent,
  items: ItemLabels,
): Generator<PivotLabel> {
  const { colFields = [] } = draft.table
  const axis = PivotAxis.axisCol
  const paths = linePaths(columns)
  for (const [index, line] of columns.entries()) {
    // Without column fields there are still lines for the values, but no header rows to hold
    // labels.
    if (colFields.length === 0) return
    const { type, repeated, members, dataField } = line
    const column = firstDataCol + index
    if (type !== data) {
      const isGrandColumn = type === grand
      const ofMembers = isGrandColumn ? [] : membersOf(colFields, paths[index]!, type)
      const query = { isData: false, axis, isGrandColumn, dataField, members: ofMembers }
      const value = CellValue.text(totalText(draft, colFields, line, items))
      // The label of a total stands in the header row of the level that it totals.
      yield { row: firstHeaderRow + repeated, column, level: repeated, value, query: () => query }
      continue
    }
    // Repeated outer items get no label here, so only the first column of a group shows its item.
    for (let i = 0; i < members.length; i++) {
      const level = repeated + i
      const field = colFields[level]!
      yield {
        row: firstHeaderRow + level,
        column,
        level,
        value: items.valueOf(field, members[i]!),
        code: items.codeOf(field, members[i]!),
        query: () => queryOf(colFields, paths[index]!, level, axis),
      }
    }
  }
}

/**
 * Whether the label must be aligned to the left explicitly. This applies to indented labels, and to numbers and dates,
 * which then line up with texts.
 */
export const isLeftAligned = ({ value, indent = 0 }: PivotLabel): boolean =>
  indent > 0 || value.type === CellValueType.Number
