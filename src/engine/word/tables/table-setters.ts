import { trackedPropsChange } from '../text/run/run-review'
import { CCellBorders } from '../text/props/cell-props'
import type { PropsChange } from '../text/props/review-info'
import { CCellMargins, CTableBorders } from '../text/props/table-props'
import { CTableMeasure, millimetres, noBorder, type MeasureType } from '../text/props/shading-border-measure'
import { trackChanges } from '../text/props/track-changes-state'
import type { FieldRecord } from '../../common/base/records/records'
import type { RecordedField } from '../../common/base/records/recorded-fields'
import { getBorder, Side, sideNames } from './cell-edges'
import { cellBorderFields, cellFields, rowFields } from './row-cell-changes'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { tableDistances, tableFields } from './table-changes'
import type { CDocTableRow } from './table-row'
import { mergedCells } from './table-structure'

/** Largest difference in mm between widths that count as equal. */
const sameWidth = 0.001

interface Tracked<Props extends FieldRecord> {
  readonly pr: Readonly<Props & { readonly PrChange: PropsChange<Props> | undefined }>
}

/** Runs a change of formatting. While changes are tracked, the formatting before the first change is stored. */
function track<Props extends FieldRecord, Target extends Tracked<Props>>(
  target: Target,
  field: RecordedField<Target, PropsChange<Props> | undefined>,
  isInDocument: boolean,
  change: () => void,
): void {
  const { pr: before } = target
  change()
  if (!trackChanges.isOn || !isInDocument || before.PrChange || target.pr === before) return
  field.set(target, trackedPropsChange<Props>(before))
}

/** Runs changes of the table's own formatting, which are made with `tableFields`, as a tracked change if necessary. */
export function changeTable(table: Table, change: () => void): void {
  track(table, tableFields.PrChange, !table.presentation, change)
}

export function changeRow(row: CDocTableRow, change: () => void): void {
  track(row, rowFields.PrChange, row.table?.presentation !== true, change)
}

export function changeCell(cell: CDocTableCell, change: () => void): void {
  track(cell, cellFields.PrChange, cell.table?.presentation !== true, change)
}

/** Sets the distances between a floating table and the text around it, in mm. Omitted ones do not change. */
export function setTableDistances(
  table: Table,
  left?: number | null,
  top?: number | null,
  right?: number | null,
  bottom?: number | null,
): void {
  const next = table.distances.copy()
  const newDistances = { Left: left, Top: top, Right: right, Bottom: bottom }
  for (const [side, distance] of Object.entries(newDistances)) {
    if (typeof distance === 'number') Object.assign(next, { [side]: distance })
  }
  tableDistances.set(table, next)
}

/** Sets the width of the table. Without `type`, the table has no width of its own. */
export function setTableWidth(table: Table, type?: MeasureType, width = 0): void {
  const { TableW: old } = table.pr
  if (type !== undefined && old?.Type === type && Math.abs((old.W ?? 0) - width) <= sameWidth) return
  const next = type === undefined ? undefined : new CTableMeasure({ Type: type, W: width })
  changeTable(table, () => tableFields.TableW.set(table, next))
}

/** Sets the margins for cells without their own, in mm. Omitted ones are removed. */
export function setTableCellMargins(table: Table, left?: number, top?: number, right?: number, bottom?: number): void {
  const margins = new CCellMargins()
  if (left !== undefined) margins.Left = millimetres(left)
  if (top !== undefined) margins.Top = millimetres(top)
  if (right !== undefined) margins.Right = millimetres(right)
  if (bottom !== undefined) margins.Bottom = millimetres(bottom)
  changeTable(table, () => tableFields.TableCellMar.set(table, margins))
}

/** Resets the table's formatting to that of its style. Widths are only kept if `clearsWidth` is false. */
export function clearTableFormatting(table: Table, clearsWidth?: boolean): void {
  changeTable(table, () => {
    tableFields.TableStyleRowBandSize.set(table, undefined)
    tableFields.TableStyleColBandSize.set(table, undefined)
    tableFields.Jc.set(table, undefined)
    tableFields.Shd.set(table, undefined)
    tableFields.TableBorders.set(table, new CTableBorders())
    tableFields.TableInd.set(table, undefined)
    tableFields.TableCellSpacing.set(table, undefined)
    tableFields.TableLayout.set(table, undefined)
    tableFields.TableCellMar.set(table, new CCellMargins())
    if (clearsWidth !== false) tableFields.TableW.set(table, undefined)
  })
  for (const row of table.rows) clearRowFormatting(row, clearsWidth)
}

/**
 * Removes the formatting of a row and its cells. Column spans and merged cells stay, and so do the settings for
 * repeating the row and for splitting it between pages.
 */
function clearRowFormatting(row: CDocTableRow, clearsWidth?: boolean): void {
  changeRow(row, () => {
    rowFields.Jc.set(row, undefined)
    rowFields.TableCellSpacing.set(row, undefined)
    rowFields.Height.set(row, undefined)
  })
  for (const cell of row.cells) {
    changeCell(cell, () => {
      cellFields.Shd.set(cell, undefined)
      cellFields.TableCellMar.set(cell, undefined)
      cellFields.TableCellBorders.set(cell, new CCellBorders())
      cellFields.VAlign.set(cell, undefined)
      cellFields.TextDirection.set(cell, undefined)
      cellFields.NoWrap.set(cell, undefined)
      if (clearsWidth !== false) cellFields.TableCellW.set(cell, undefined)
    })
  }
}

/** Removes the border on a side of a cell. On the left and right, this includes all rows that a merged cell covers. */
export function clearSideBorder(cell: CDocTableCell, side: Side): void {
  const name = sideNames[side]
  const merged = mergedCells(cell)
  const cells = side === Side.Top ? merged.slice(0, 1) : side === Side.Bottom ? merged.slice(-1) : merged
  for (const borderCell of cells) {
    if (getBorder(borderCell, side).hasLine)
      changeCell(borderCell, () => cellBorderFields[name].set(borderCell, noBorder))
  }
}
