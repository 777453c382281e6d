/*
 * Connects the change types of `TableDFH` with the parts of a table that they alter: its rows, its
 * properties as a whole, single fields or borders of these, and values such as its style, look,
 * column widths and position. A binding names how the value is read, how it is put back and which
 * method of the table is called afterwards. That call depends on what changed: structure for rows,
 * looks for a few fields, formatting for the rest. The setters accept undefined, and except for
 * the style they store a default instead, so the table's other fields keep a usable value.
 */
import { RecordedList } from '../../common/base/history/content-change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedFields, recordedValue, type Accessor } from '../../common/base/records/recorded-fields'
import { bool, nested, reference, string } from '../../common/base/records/records'
import { CDrawingPositionH, CDrawingPositionV } from '../text/floating/drawing-position'
import { CTableBorders, CTableProps } from '../text/props/table-props'
import { CTableDistances, noTableProps, tableGrid, type Table } from './table'
import { TableDFH } from './table-dfh'
import { CTableLook, defaultLook } from './table-look'
import type { CDocTableRow } from './table-row'

const isTarget = ofClass(TableDFH.Table)
const isRow = ofClass(TableDFH.Row)
const after = (table: Table): void => table.onFormattingChanged()

function isRowObject(object: RegisteredObject): object is CDocTableRow {
  return isRow(object)
}

/** Recorded changes of the list of rows in a table. */
export const tableRows = new RecordedList<Table, CDocTableRow>({
  addType: TableDFH.AddRows,
  removeType: TableDFH.RemoveRows,
  isTarget,
  form: reference(isRowObject),
  items: table => table.rows,
  // A row that still belongs to a table is not accepted, so one row cannot end up in two tables.
  // Callers therefore clear `row.table` before they insert, as `addTableRow` does.
  accepts: (_, row) => row.table === undefined,
  insert: (table, position, rows) => table.putIn(position, rows),
  remove: (table, position, count) => table.takeOut(position, count),
  after: table => table.onStructureChanged(),
})

/**
 * Shared by `tableProps` and `tableFields`, so replacing all properties and changing one of them
 * both end in the same assignment to `table.pr`.
 */
const accessor: Accessor<Table, Readonly<CTableProps>> = {
  isTarget,
  get: table => table.pr,
  // A damaged change can lack its value.
  put(table, props: Readonly<CTableProps> | undefined) {
    table.pr = props ?? noTableProps
  },
  after,
}

export const tableProps = recordedValue(TableDFH.TablePr, nested(CTableProps), accessor)

/**
 * Named beside the change type for fields such as shading and caption. Entries without a pair,
 * such as width or indent, have only the `after` of the accessor.
 */
const onLooksChanged = (table: Table): void => table.onLooksChanged()

export const tableFields = recordedFields(CTableProps, accessor, {
  TableStyleRowBandSize: TableDFH.RowBandSize,
  TableStyleColBandSize: TableDFH.ColumnBandSize,
  Jc: TableDFH.Jc,
  Shd: [TableDFH.Shd, onLooksChanged],
  TableBorders: TableDFH.Borders,
  TableCellMar: TableDFH.CellMargins,
  TableCellSpacing: TableDFH.CellSpacing,
  TableInd: TableDFH.Indent,
  TableW: TableDFH.Width,
  TableLayout: TableDFH.Layout,
  TableCaption: [TableDFH.Caption, onLooksChanged],
  TableDescription: [TableDFH.Description, onLooksChanged],
  PrChange: [TableDFH.TableTrackedPr, onLooksChanged],
})

/**
 * Built on the `TableBorders` field rather than on the table, so a change of one side passes
 * through the borders and then the properties that hold them.
 */
export const tableBorderFields = recordedFields(CTableBorders, tableFields.TableBorders, {
  Left: TableDFH.BorderLeft,
  Top: TableDFH.BorderTop,
  Right: TableDFH.BorderRight,
  Bottom: TableDFH.BorderBottom,
  InsideH: TableDFH.BorderInsideH,
  InsideV: TableDFH.BorderInsideV,
})

export const tableInline = recordedValue(TableDFH.Inline, bool, {
  isTarget,
  get: (table: Table) => table.isInline,
  // Only a lacking value becomes true; a recorded false is kept, because `??` does not replace it.
  put(table, isInline: boolean | undefined) {
    table.isInline = isInline ?? true
  },
  after,
})

export const tableStyle = recordedValue(TableDFH.StyleId, string, {
  isTarget,
  get: (table: Table) => table.styleId,
  // Undefined is a valid value here and means that the table has no style of its own, so no
  // default is put in.
  put(table, styleId) {
    table.styleId = styleId
  },
  after,
})

export const tableLook = recordedValue(TableDFH.Look, nested(CTableLook), {
  isTarget,
  get: (table: Table) => table.look,
  put(table, look: Readonly<CTableLook> | undefined) {
    table.look = look ?? defaultLook
  },
  after,
})

/** Recorded changes of the stored column widths. */
export const storedGrid = recordedValue(TableDFH.Grid, tableGrid, {
  isTarget,
  get: (table: Table) => table.grid,
  put(table, grid: readonly number[] | undefined) {
    table.grid = grid ?? []
  },
  after,
})

export const tableDistances = recordedValue(TableDFH.Distances, nested(CTableDistances), {
  isTarget,
  get: (table: Table) => table.distances,
  put(table, distances: Readonly<CTableDistances> | undefined) {
    table.distances = distances ?? new CTableDistances().share()
  },
  after,
})

export const tablePositionH = recordedValue(TableDFH.PositionH, nested(CDrawingPositionH), {
  isTarget,
  get: (table: Table) => table.positionH,
  put(table, position: Readonly<CDrawingPositionH> | undefined) {
    table.positionH = position ?? new CDrawingPositionH().share()
  },
  after,
})

export const tablePositionV = recordedValue(TableDFH.PositionV, nested(CDrawingPositionV), {
  isTarget,
  get: (table: Table) => table.positionV,
  put(table, position: Readonly<CDrawingPositionV> | undefined) {
    table.positionV = position ?? new CDrawingPositionV().share()
  },
  after,
})
