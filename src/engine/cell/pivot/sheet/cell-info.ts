/** What stands in a cell of a laid-out pivot table. */
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import { linePaths } from '../layout/line-paths'
import { DataConsolidateFunction, PivotAxis, valuesField } from '../table/pivot-codes'
import type { PivotRowItem, PivotTable } from '../table/pivot-table'
import { isInnermost } from '../table/values-place'
import { fieldButtons } from './field-captions'
import { layoutAreas, rowLevelColumns } from './layout-areas'

type Table = Readonly<PivotTable>

/** A label of the table. */
export interface LabelCell {
  readonly axis: PivotAxis
  /** Of the label among the fields of its axis. */
  readonly level: number
  readonly type: DataConsolidateFunction
  /** `valuesField` for a data field's. */
  readonly field: number
  /** Its place in the field, or that of the data field; undefined where the cell has no member of its own. */
  readonly item: number | undefined
}

/** Undefined for cells that are no row or column labels. */
export function labelAt(table: Table, { row, column }: CellPosition): LabelCell | undefined {
  const { rowItems = [], colItems = [], rowFields = [], colFields = [] } = table
  const areas = layoutAreas(table)
  if (areas?.rowItems?.containsCell(row, column)) {
    const line = rowItems[row - areas.rowItems.r1]
    const levels = rowLevelColumns(table)
    const offset = column - areas.rowItems.c1
    const { r = 0 } = line ?? {}
    // In compact form a line has one label, whatever its level.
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

/** The members of the label's line up to its own: places of items, or of a data field. */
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

/** An item that folds. */
export interface FoldedItem {
  readonly field: number
  /** Its place in the field. */
  readonly item: number
}

/** What is folded when the user asks for that at a label: the item around it, where it has nothing to fold itself, or has folded. */
export function collapseTarget(table: Table, cell: CellPosition): FoldedItem | undefined {
  const { rowFields = [], colFields = [], pivotFields = [] } = table
  const label = labelAt(table, cell)
  if (!label || label.item === undefined || label.type !== DataConsolidateFunction.data) return undefined
  const { level, field, item } = label
  const fields = label.axis === PivotAxis.axisRow ? rowFields : colFields
  const isFolded = pivotFields[field]?.items?.[item]?.sd === false
  const [outer, around] = [fields[level - 1], pathAt(table, cell)[level - 1]]
  const isOuterMeant = isInnermost(fields, level) || isFolded
  const target =
    isOuterMeant && outer !== undefined && around !== undefined ? { field: outer, item: around } : { field, item }
  return target.field === valuesField || isInnermost(fields, fields.indexOf(target.field)) ? undefined : target
}

/** Undefined for labels of data fields too. */
export function fieldAtLabelCell(table: Table, cell: CellPosition): number | undefined {
  const { field } = labelAt(table, cell) ?? {}
  return field === valuesField ? undefined : field
}

/** A field of the table, and its data field where the cell shows one. */
export interface CellField {
  readonly field: number
  readonly dataField: number | undefined
}

/** What settings mean at the cell; undefined where no field can be told. */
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

/** The items of the active label's field that are selected, as shared ones; undefined when no item is active. */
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

/** Items by which the records of a cell are found. */
export interface MemberItem {
  readonly field: number
  /** Among the shared items of the field. */
  readonly item: number
}

/** Row members first, from the outermost on; undefined in blank lines and outside of the values. */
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
      .flatMap((place, level) => {
        const field = fields[level] ?? valuesField
        const item = pivotFields[field]?.items?.[place]?.x
        return item === undefined ? [] : { field, item }
      })
  }
  const ofRow = membersOf(rowItems, rowFields, row - data.r1)
  const ofColumn = membersOf(colItems, colFields, column - data.c1)
  return ofRow && ofColumn ? [...ofRow, ...ofColumn] : undefined
}

/** Which data field the values of the cell are; undefined outside of the values and in blank lines. */
export function dataFieldAt(table: Table, { row, column }: CellPosition): number | undefined {
  const { rowItems = [], colItems = [], dataFields = [] } = table
  const data = layoutAreas(table)?.data
  if (!data?.containsCell(row, column)) return undefined
  const [line, across] = [rowItems[row - data.r1], colItems[column - data.c1]]
  const isBlank = [line, across].some(item => !item || item.t === DataConsolidateFunction.blank)
  const dataField = Math.max(line?.i ?? 0, across?.i ?? 0)
  return isBlank || !dataFields[dataField] ? undefined : dataField
}
