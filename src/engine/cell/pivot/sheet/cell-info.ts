/** Describes what a cell of a laid-out pivot table shows. */
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import { linePaths } from '../layout/line-paths'
import { DataConsolidateFunction, PivotAxis, valuesField } from '../table/pivot-codes'
import type { PivotRowItem, PivotTable } from '../table/pivot-table'
import { isInnermost } from '../table/values-place'
import { fieldButtons } from './field-captions'
import { layoutAreas, rowLevelColumns } from './layout-areas'

type Table = Readonly<PivotTable>

/** A row or column label of a pivot table. */
export interface LabelCell {
  readonly axis: PivotAxis
  /** Position of the label's field among the fields of its axis. */
  readonly level: number
  readonly type: DataConsolidateFunction
  /** Position of the field, or `valuesField` for the label of a data field. */
  readonly field: number
  /** Position of the item in its field, or of the data field. Undefined if the cell doesn't show a member. */
  readonly item: number | undefined
}

/** Returns the label in a cell, or undefined if the cell isn't a row or column label. */
export function labelAt(table: Table, { row, column }: CellPosition): LabelCell | undefined {
  const { rowItems = [], colItems = [], rowFields = [], colFields = [] } = table
  const areas = layoutAreas(table)
  if (areas?.rowItems?.containsCell(row, column)) {
    const line = rowItems[row - areas.rowItems.r1]
    const levels = rowLevelColumns(table)
    const offset = column - areas.rowItems.c1
    const { r = 0 } = line ?? {}
    // In compact form a line has a single label, whatever its level is.
    const level = levels[r] === offset ? r : levels.indexOf(offset, r)
    return line && labelOf(PivotAxis.axisRow, rowFields, line, level)
  }
  if (areas?.columnItems?.containsCell(row, column)) {
    const line = colItems[column - areas.columnItems.c1]
    return line && labelOf(PivotAxis.axisCol, colFields, line, row - areas.columnItems.r1)
  }
  return undefined
}

function labelOf(
  axis: PivotAxis,
  fields: readonly number[],
  { t = DataConsolidateFunction.data, r = 0, x = [] }: Readonly<PivotRowItem>,
  level: number,
): LabelCell | undefined {
  const field = fields[level]
  return field === undefined ? undefined : { axis, level, type: t, field, item: x[level - r] }
}

/** Returns the members from the outermost one to that of the label, as positions of items or of a data field. */
function pathAt(table: Table, cell: CellPosition): readonly number[] {
  const { rowItems = [], colItems = [] } = table
  const label = labelAt(table, cell)
  const areas = layoutAreas(table)
  if (!label || !areas) return []
  const [items, line] =
    label.axis === PivotAxis.axisRow
      ? [rowItems, cell.row - areas.rowItems!.r1]
      : [colItems, cell.column - areas.columnItems!.c1]
  const lines = items.slice(0, line + 1).map(({ r = 0, x = [] }) => ({ repeated: r, members: x }))
  return (linePaths(lines).at(-1) ?? []).slice(0, label.level + 1)
}

/** An item that can be collapsed. */
export interface FoldableItem {
  readonly field: number
  /** Position of the item in its field. */
  readonly item: number
}

/**
 * Returns the item to collapse for a label. This is the outer item if the label's own item can't be collapsed or is
 * already collapsed. Returns undefined if there is no such item.
 */
export function collapseTarget(table: Table, cell: CellPosition): FoldableItem | undefined {
  const { rowFields = [], colFields = [], pivotFields = [] } = table
  const label = labelAt(table, cell)
  if (!label || label.item === undefined || label.type !== DataConsolidateFunction.data) return undefined
  const { level, field, item } = label
  const fields = label.axis === PivotAxis.axisRow ? rowFields : colFields
  const isFolded = pivotFields[field]?.items?.[item]?.sd === false
  const [outer, around] = [fields[level - 1], pathAt(table, cell)[level - 1]]
  const usesOuter = isInnermost(fields, level) || isFolded
  const target =
    usesOuter && outer !== undefined && around !== undefined ? { field: outer, item: around } : { field, item }
  return target.field === valuesField || isInnermost(fields, fields.indexOf(target.field)) ? undefined : target
}

/** Returns the field of a label, or undefined for labels of data fields and for other cells. */
export function fieldAtLabelCell(table: Table, cell: CellPosition): number | undefined {
  const { field } = labelAt(table, cell) ?? {}
  return field === valuesField ? undefined : field
}

/** The field that a cell belongs to. */
export interface CellField {
  readonly field: number
  /** Undefined if the cell doesn't show a data field. */
  readonly dataField: number | undefined
}

/** Returns the field whose settings apply to a cell, or undefined if there is none. */
export function fieldOfLayoutCell(table: Table, cell: CellPosition): CellField | undefined {
  const { dataFields = [] } = table
  const ofValues = (dataField: number | undefined): CellField | undefined => {
    const field = dataFields[dataField ?? -1]?.fld
    return field === undefined ? undefined : { field, dataField }
  }
  const { field, item } = labelAt(table, cell) ?? {}
  if (field !== undefined) return field === valuesField ? ofValues(item) : { field, dataField: undefined }
  const button = fieldButtons(table).find(({ row, column, axis }) => {
    const isName = axis === PivotAxis.axisPage && column - 1 === cell.column
    return row === cell.row && (column === cell.column || isName)
  })
  if (button) return { field: button.fields.at(-1)!, dataField: undefined }
  const isCaption = dataFields.length === 1 && layoutAreas(table)?.ref.r1 === cell.row
  return ofValues(dataFieldAt(table, cell) ?? (isCaption ? 0 : undefined))
}

/**
 * Returns the selected items of the field whose label is active, as positions of shared items. Returns undefined if no
 * item is active.
 */
export function selectedItems(
  table: Table,
  { activeCell, ranges }: Pick<SheetSelection, 'activeCell' | 'ranges'>,
): { readonly field: number; readonly items: ReadonlySet<number> } | undefined {
  const active = labelAt(table, activeCell)
  const area = layoutAreas(table)?.ref
  if (!active || !area || active.field === valuesField || active.item === undefined) return undefined
  const { field, axis } = active
  const items = new Set<number>()
  const add = (cell: CellPosition): void => {
    const label = labelAt(table, cell)
    const x = label?.field === field ? table.pivotFields?.[field]?.items?.[label.item ?? -1]?.x : undefined
    if (x !== undefined) items.add(x)
  }
  for (const range of ranges) {
    const cells = range.intersection(area)
    if (!cells) continue
    const { row, column } = activeCell
    if (axis === PivotAxis.axisRow) for (let at = cells.r1; at <= cells.r2; at++) add({ row: at, column })
    else for (let at = cells.c1; at <= cells.c2; at++) add({ row, column: at })
  }
  return { field, items }
}

/** An item that selects the records of a cell. */
export interface MemberItem {
  readonly field: number
  /** Position among the shared items of the field. */
  readonly item: number
}

/**
 * Returns the items that a value belongs to: first the row items, then the column items, each from the outermost on.
 * Returns undefined in blank lines and outside the values.
 */
export function cellMembers(table: Table, { row, column }: CellPosition): readonly MemberItem[] | undefined {
  const { rowItems = [], colItems = [], rowFields = [], colFields = [], pivotFields = [] } = table
  const data = layoutAreas(table)?.data
  if (!data?.containsCell(row, column)) return undefined
  const membersOf = (
    items: readonly Readonly<PivotRowItem>[],
    fields: readonly number[],
    line: number,
  ): readonly MemberItem[] | undefined => {
    const { t } = items[line] ?? {}
    if (t === undefined || t === DataConsolidateFunction.blank) return undefined
    if (t === DataConsolidateFunction.grand) return []
    const lines = items.slice(0, line + 1).map(({ r = 0, x = [] }) => ({ repeated: r, members: x }))
    return linePaths(lines)
      .at(-1)!
      .flatMap((itemIndex, level) => {
        const field = fields[level] ?? valuesField
        const item = pivotFields[field]?.items?.[itemIndex]?.x
        return item === undefined ? [] : { field, item }
      })
  }
  const ofRow = membersOf(rowItems, rowFields, row - data.r1)
  const ofColumn = membersOf(colItems, colFields, column - data.c1)
  return ofRow && ofColumn ? [...ofRow, ...ofColumn] : undefined
}

/** Returns the data field whose value a cell shows, or undefined in blank lines and outside the values. */
export function dataFieldAt(table: Table, { row, column }: CellPosition): number | undefined {
  const { rowItems = [], colItems = [], dataFields = [] } = table
  const data = layoutAreas(table)?.data
  if (!data?.containsCell(row, column)) return undefined
  const [line, across] = [rowItems[row - data.r1], colItems[column - data.c1]]
  const isBlank = [line, across].some(item => !item || item.t === DataConsolidateFunction.blank)
  const dataField = Math.max(line?.i ?? 0, across?.i ?? 0)
  return isBlank || !dataFields[dataField] ? undefined : dataField
}
