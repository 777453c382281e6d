/** Writes a laid-out pivot table into the cells of its sheet. */
import { CellAlignment, HorizontalAlign } from '../../format/cell-alignment'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { generalCode } from '../../format/numbers/format-tokens'
import { styleCache } from '../../format/style-cache'
import { CellRectangle } from '../../model/cell-rectangle'
import { type CellValue, emptyValue } from '../../model/cells/cell-value'
import { fillWithValues } from '../../model/fill/filled-values'
import { addMerge, removeMerge } from '../../model/range/area-changes'
import { changeCellFormats } from '../../model/range/cell-formats'
import { removeCells } from '../../model/range/cell-removal'
import type { Worksheet } from '../../model/worksheet'
import { type CellMember, type CellQuery, PivotFormatMap } from '../layout/area-formats'
import { type AxisLine, isOutline } from '../layout/axis-items'
import { cellValues, dataFieldOfCell } from '../layout/cell-values'
import type { PivotLayout } from '../layout/update-layout'
import type { PivotDraft } from '../pivot-draft'
import { DataConsolidateFunction, PivotAxis, ShowDataAs } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'
import { cellsOfLabels } from './label-formats'
import { isLeftAligned, lineMembers, type PivotLabel, pivotLabels } from './labels'
import type { PivotExtent } from './layout-areas'
import { pageLabels } from './page-cells'
import { leftCells, newCells, type PlacedTable } from './table-place'

/**
 * Builds the whole table in memory before touching its cells: one array of values and one of
 * format ids, both row by row over the width and height of the extent. Data cells are filled in
 * first, then labels, and formats for areas of the table are worked into the ids. The arrays are
 * then written in one go, labels are merged, and page fields follow cell by cell because they lie
 * outside the main range. Formats travel as ids of the style cache, which lets equal neighbours be
 * found by comparing numbers.
 */
const shareCode = '0.00%'
const { percent, percentDiff, percentOfRow, percentOfCol, percentOfTotal, percentOfParent } = ShowDataAs
/**
 * Ways of showing values that get a percentage format if the data field has no number format of
 * its own.
 */
const shares: ReadonlySet<ShowDataAs> = new Set([
  percent,
  percentDiff,
  percentOfRow,
  percentOfCol,
  percentOfTotal,
  percentOfParent,
  ShowDataAs.percentOfParentRow,
  ShowDataAs.percentOfParentCol,
  ShowDataAs.percentOfRunningTotal,
])

/** Format of each cell, as an id in `StyleCache`. 0 means no format. */
type FormatIds = Uint32Array

/**
 * Writes the values, labels and formats of a pivot table. Call it in an action, after checking that the cells may be
 * overwritten.
 */
export function writePivotTable(
  draft: PivotDraft,
  layout: PivotLayout,
  extent: PivotExtent,
  placed: PlacedTable,
): void {
  const { sheet, table } = draft
  // The location must already hold the new range, with the same width and height as the extent,
  // because the arrays are indexed by the extent but written to this range.
  const { ref } = table.location!
  // Merged areas are also removed from cells that the table keeps, since the new layout may need
  // other merges there. mergeLabels adds them again at the end.
  for (const cells of [...leftCells(placed), ...newCells(placed), ...placed.after]) {
    for (const { range } of sheet.merges.inside(cells)) removeMerge(sheet, range)
  }
  // Cells used both before and after aren't cleared here. They are overwritten below, with empty
  // values where the new layout has nothing.
  for (const cells of [...leftCells(placed), ...newCells(placed)]) removeCells(sheet, cells)
  const { width, height } = extent
  const formats = new PivotFormatMap(table.formats ?? [])
  const values = new Array<CellValue>(width * height).fill(emptyValue)
  const ids: FormatIds = new Uint32Array(width * height)
  writeData(draft, layout, extent, formats, values, ids)
  const labels = pivotLabels(draft, layout, extent)
  for (const label of labels) {
    const index = label.row * width + label.column
    values[index] = label.value
    ids[index] = formatOfLabel(label, undefined)
  }
  if (!formats.isEmpty) {
    for (const { row, column, label, offset } of cellsOfLabels(table, layout, extent, labels)) {
      const areaFormat = formats.getCellFormat({ ...label.query(), ...(offset && { offset }) })
      // A label can own more cells than the one with its text. Only the text cell gets the number
      // format, alignment and button of the label; the others just take the area format.
      const hasText = row === label.row && column === label.column
      if (areaFormat)
        ids[row * width + column] = hasText
          ? formatOfLabel(label, areaFormat)
          : formatId(undefined, undefined, areaFormat)
    }
  }
  fillWithValues(sheet, ref!, values)
  putFormats(sheet, ref!, ids)
  if (table.mergeItem) mergeLabels(draft, layout, extent)
  // Here row and column are positions on the sheet, while those of the labels above count from the
  // first cell of the table.
  for (const { row, column, ...label } of pageLabels(draft)) {
    const cell = new CellRectangle(column, row)
    fillWithValues(sheet, cell, [label.value])
    const areaFormat = formats.isEmpty ? undefined : formats.getCellFormat(label.query())
    putFormats(sheet, cell, Uint32Array.of(formatOfLabel({ row, column, ...label }, areaFormat)))
  }
}

function writeData(
  draft: PivotDraft,
  layout: PivotLayout,
  { width, firstDataRow, firstDataCol }: PivotExtent,
  formats: PivotFormatMap,
  values: CellValue[],
  ids: FormatIds,
): void {
  const { table } = draft
  const { dataFields = [], rowFields = [], colFields = [] } = table
  const { rows, columns } = layout
  if (dataFields.length === 0) return
  const valueAt = cellValues(draft, layout)
  const codes = dataFields.map((_, dataField) => codeOfData(draft, dataField))
  // Without area formats, the format of a value depends only on its data field, so one id per
  // field is enough and no query is built for each cell.
  const ownIds = codes.map(code => formatId(code, undefined))
  const members = formats.isEmpty ? undefined : [lineMembers(rows, rowFields), lineMembers(columns, colFields)]
  for (let r = 0; r < rows.length; r++) {
    for (let c = 0; c < columns.length; c++) {
      // With width 5, firstDataRow 2 and firstDataCol 1, the value at r = 1, c = 2 has index (2 +
      // 1) * 5 + 1 + 2 = 18.
      const index = (firstDataRow + r) * width + firstDataCol + c
      values[index] = valueAt(r, c)
      const dataField = dataFieldOfCell(table, rows[r]!, columns[c]!)
      // The value stays in place, but without a data field there is no number format to choose, so
      // the id remains 0.
      if (dataField === undefined) continue
      if (!members) {
        ids[index] = ownIds[dataField]!
        continue
      }
      const query = dataQuery(rows[r]!, columns[c]!, dataField, [...members[0]![r]!, ...members[1]![c]!])
      ids[index] = formatId(codes[dataField], undefined, formats.getCellFormat(query))
    }
  }
}

function dataQuery(row: AxisLine, column: AxisLine, dataField: number, members: readonly CellMember[]): CellQuery {
  const { grand } = DataConsolidateFunction
  const [isGrandRow, isGrandColumn] = [row.type === grand, column.type === grand]
  return { isData: true, dataField, isGrandRow, isGrandColumn, members }
}

/**
 * Returns the number format of a data field. If it has none of its own, shares are percentages, and plain values other
 * than counts have the format of their source field.
 */
function codeOfData({ table, cache }: PivotDraft, dataField: number): string | undefined {
  const { numFmt, showDataAs = ShowDataAs.normal, fld = -1, subtotal } = table.dataFields![dataField]!
  if (numFmt !== undefined) return numFmt
  // Checked after the field's own format, so a share with the format "0.0" keeps it.
  if (shares.has(showDataAs)) return shareCode
  // Counts don't use the number format of the source field, which may be a currency.
  const isCount = subtotal === 2 || subtotal === 3
  return isCount || showDataAs !== ShowDataAs.normal ? undefined : cache.cacheFields?.[fld]?.numFmt
}

/**
 * One alignment per indent, kept across calls and shared by the labels of all tables.
 */
const leftAlignments = new Map<number, Readonly<CellAlignment>>()

function leftAlignment(indent: number): Readonly<CellAlignment> {
  let known = leftAlignments.get(indent)
  if (!known) {
    known = new CellAlignment({ horizontal: HorizontalAlign.left, indent: indent || undefined }).share()
    leftAlignments.set(indent, known)
  }
  return known
}

function formatOfLabel(label: PivotLabel, areaFormat: Readonly<CellFormat> | undefined): number {
  const align = isLeftAligned(label) ? leftAlignment(label.indent ?? 0) : undefined
  return formatId(label.code, align, areaFormat, label.isButton)
}

function formatId(
  code: string | undefined,
  align: Readonly<CellAlignment> | undefined,
  areaFormat?: Readonly<CellFormat>,
  isButton = false,
): number {
  // Most labels have no format.
  if (!areaFormat && !align && !isButton && (code === undefined || code === generalCode)) return 0
  // Works on a copy because the properties are assigned below, and the same area format can apply
  // to many cells.
  const format = areaFormat?.copy() ?? new CellFormat()
  // A number format in the area format takes precedence over the code of the label or data field.
  if (code !== undefined && code !== generalCode) format.num ??= new CellNumberFormat({ code })
  if (align) format.align = format.align ? format.align.over(align) : align
  if (isButton) format.pivotButton = true
  return format.isEmpty() ? 0 : styleCache.internFormat(format).id
}

/** Applies the formats. Cells with the same format are changed together if they form a rectangle. */
function putFormats(sheet: Worksheet, { c1, r1, width, height }: CellRectangle, ids: FormatIds): void {
  // Marks cells that already belong to a rectangle. Each rectangle grows to the right first and
  // then down. For the rows 7 7 0 and 7 7 0, this gives a 2 by 2 block of 7 and a column of two
  // zeros, so two changes instead of six.
  const done = new Uint8Array(ids.length)
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      const first = row * width + column
      if (done[first] === 1) continue
      const id = ids[first]!
      const isFree = (index: number): boolean => done[index] === 0 && ids[index] === id
      let right = column
      while (right + 1 < width && isFree(row * width + right + 1)) right++
      let bottom = row
      // A row is added only if all its cells between column and right are free and have the same
      // id. The labelled break leaves bottom at the last complete row.
      grow: for (; bottom + 1 < height; bottom++) {
        for (let at = column; at <= right; at++) if (!isFree((bottom + 1) * width + at)) break grow
      }
      for (let at = row; at <= bottom; at++) done.fill(1, at * width + column, at * width + right + 1)
      const cells = new CellRectangle(c1 + column, r1 + row, c1 + right, r1 + bottom)
      // Id 0 is applied too, because cells that the table keeps weren't cleared and may still have
      // a format from the previous layout.
      changeCellFormats(sheet, cells, () => styleCache.getFormat(id), { creates: id !== 0 })
    }
  }
}

/** Merges the label of each outer item over all lines of the item. */
function mergeLabels({ sheet, table }: PivotDraft, { rows, columns }: PivotLayout, extent: PivotExtent): void {
  const { c1, r1 } = table.location!.ref!
  const { firstHeaderRow, firstDataRow, firstDataCol } = extent
  // Row labels have one column per level and are merged downwards. With r1 = 4 and firstDataRow =
  // 1, a span from 0 to 2 covers rows 5 to 7.
  for (const span of spans(rows, table, PivotAxis.axisRow)) {
    const column = c1 + span.level
    addMerge(sheet, new CellRectangle(column, r1 + firstDataRow + span.from, column, r1 + firstDataRow + span.to))
  }
  // Column labels have one row per level, starting at the first header row, and are merged to the
  // right.
  for (const span of spans(columns, table, PivotAxis.axisCol)) {
    const row = r1 + firstHeaderRow + span.level
    addMerge(sheet, new CellRectangle(c1 + firstDataCol + span.from, row, c1 + firstDataCol + span.to, row))
  }
}

/**
 * Run of lines that share the label of one level. Both ends are line indexes counted from the
 * start of the data area, and `to` is included.
 */
interface LabelSpan {
  readonly level: number
  readonly from: number
  readonly to: number
}

function* spans(lines: readonly AxisLine[], table: Readonly<PivotTable>, axis: PivotAxis): Generator<LabelSpan> {
  const { rowFields = [], colFields = [] } = table
  const fields = axis === PivotAxis.axisRow ? rowFields : colFields
  // In outline form, outer labels share their column or lines with other labels and can't be merged.
  if (axis === PivotAxis.axisRow && fields.slice(0, -1).some(field => isOutline(table, field))) return
  for (const [from, { type, repeated, members }] of lines.entries()) {
    if (type !== DataConsolidateFunction.data) continue
    // A line introduces the levels from `repeated` on. The innermost of them is left out, as it
    // has no inner items to span.
    for (let level = repeated; level < repeated + members.length - 1; level++) {
      let to = from
      // The span goes on while the next line still repeats this level. If four lines with three
      // fields have the `repeated` values 0, 2, 1 and 0, the first line gives level 0 a span from
      // 0 to 2 and level 1 a span from 0 to 1.
      while (lines[to + 1] && lines[to + 1]!.repeated > level) to++
      // A label on a single line needs no merge.
      if (to > from) yield { level, from, to }
    }
  }
}
