/*
 * Defines how rows and cells of tables are changed so that each change can be recorded. Every
 * definition links a change type to a way to read and write the value and to a notification that
 * follows. Whole property objects and their single fields share one accessor per class, so both
 * take the same path into `pr`. The notifications tell the row or its table whether structure,
 * formatting or only looks changed.
 */
import { RecordedList } from '../../common/base/history/content-change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedFields, recordedValue, type Accessor } from '../../common/base/records/recorded-fields'
import { nested, reference } from '../../common/base/records/records'
import { fieldChanges } from '../text/fields/field-changes'
import { CCellBorders, CTableCellProps } from '../text/props/cell-props'
import { CReviewInfo } from '../text/props/review-info'
import { CTableRowProps } from '../text/props/row-props'
import type { CDocTableCell } from './table-cell'
import { TableDFH } from './table-dfh'
import type { CDocTableRow } from './table-row'

const isRow = ofClass(TableDFH.Row)
const isCell = ofClass(TableDFH.Cell)

/**
 * Shared objects that stand in when a change carries no properties, so they must not be modified
 * in place.
 */
export const noRowProps = new CTableRowProps().share()
export const noCellProps = new CTableCellProps().share()

function isCellObject(object: RegisteredObject): object is CDocTableCell {
  return isCell(object)
}

/** Recorded changes of the list of cells in a row. */
export const rowCells = new RecordedList<CDocTableRow, CDocTableCell>({
  addType: TableDFH.AddCells,
  removeType: TableDFH.RemoveCells,
  isTarget: isRow,
  form: reference(isCellObject),
  items: row => row.cells,
  // A cell that is still in a row is refused, so moving one means removing it from its old row
  // first.
  accepts: (_, cell) => cell.row === undefined,
  insert: (row, position, cells) => row.putIn(position, cells),
  remove: (row, position, count) => row.takeOut(position, count),
  after: row => row.onStructureChanged(),
})

const rowAccessor: Accessor<CDocTableRow, Readonly<CTableRowProps>> = {
  isTarget: isRow,
  get: row => row.pr,
  // A damaged change can lack its value.
  put(row, props: Readonly<CTableRowProps> | undefined) {
    row.pr = props ?? noRowProps
  },
  // A row that isn't in a table yet has nobody to notify, so the change only sets its value.
  after: row => row.table?.onFormattingChanged(),
}

export const rowProps = recordedValue(TableDFH.RowPr, nested(CTableRowProps), rowAccessor)

export const rowFields = recordedFields(CTableRowProps, rowAccessor, {
  CantSplit: TableDFH.RowCantSplit,
  GridAfter: TableDFH.RowGridAfter,
  GridBefore: TableDFH.RowGridBefore,
  Jc: TableDFH.RowJc,
  TableCellSpacing: TableDFH.RowCellSpacing,
  Height: TableDFH.RowHeight,
  WAfter: TableDFH.RowWidthAfter,
  WBefore: TableDFH.RowWidthBefore,
  TableHeader: TableDFH.RowTableHeader,
  PrChange: [TableDFH.RowTrackedPr, row => row.table?.onLooksChanged()],
})

/** Recorded changes of the review state of a row: how it was added or removed. */
export const rowReviewInfo = recordedValue(TableDFH.RowReviewInfo, nested(CReviewInfo), {
  isTarget: isRow,
  get: (row: CDocTableRow) => row.reviewInfo,
  // Besides storing the state, this raises the shared counter of field changes, which the other
  // setters here don't do.
  put(row, info) {
    row.reviewInfo = info
    fieldChanges.count++
  },
  after: row => row.table?.onLooksChanged(),
})

const cellAccessor: Accessor<CDocTableCell, Readonly<CTableCellProps>> = {
  isTarget: isCell,
  get: cell => cell.pr,
  put(cell, props: Readonly<CTableCellProps> | undefined) {
    cell.pr = props ?? noCellProps
  },
  after: cell => cell.row?.table?.onFormattingChanged(),
}

export const cellProps = recordedValue(TableDFH.CellPr, nested(CTableCellProps), cellAccessor)

const onCellLooksChanged = (cell: CDocTableCell): void => cell.row?.table?.onLooksChanged()

/**
 * Entries with a function name their own notification: shading and tracked formatting report
 * changed looks, while `VMerge` reports a changed structure to the row.
 */
export const cellFields = recordedFields(CTableCellProps, cellAccessor, {
  GridSpan: TableDFH.CellGridSpan,
  Shd: [TableDFH.CellShd, onCellLooksChanged],
  TableCellMar: TableDFH.CellMargin,
  TableCellBorders: TableDFH.CellBorders,
  TableCellW: TableDFH.CellWidth,
  VAlign: TableDFH.CellVAlign,
  // The text of a cell that continues another one isn't part of the document, so this changes the structure.
  VMerge: [TableDFH.CellVMerge, cell => cell.row?.onStructureChanged()],
  TextDirection: TableDFH.CellTextDirection,
  NoWrap: TableDFH.CellNoWrap,
  HMerge: TableDFH.CellHMerge,
  PrChange: [TableDFH.CellTrackedPr, onCellLooksChanged],
})

/**
 * Builds on the recorded borders field instead of the cell itself, so changing one side goes
 * through the cell's `TableCellBorders` and leaves the other sides as they are.
 */
export const cellBorderFields = recordedFields(CCellBorders, cellFields.TableCellBorders, {
  Left: TableDFH.CellBorderLeft,
  Top: TableDFH.CellBorderTop,
  Right: TableDFH.CellBorderRight,
  Bottom: TableDFH.CellBorderBottom,
})
