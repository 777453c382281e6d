/** The binary form of tables in frames: the columns, and rows of cells with their merges and texts. */
import { runWithoutHistory } from '../../base/history/run-without-history'
import { attributeBlock, attributesAlone, countedRecords } from '../../base/records/forms'
import { bool, byte, nested, record, string, uint32 } from '../../base/records/records'
import { CFillSpec } from '../../drawing/format/fills'
import type { CDrawingProps } from '../../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { CellMerge, CTableCellProps } from '../../../word/text/props/cell-props'
import { CTableRowProps } from '../../../word/text/props/row-props'
import { CTableRowHeight, HRule, millimetres } from '../../../word/text/props/shading-border-measure'
import { CTableProps, TableLayout } from '../../../word/text/props/table-props'
import { Table } from '../../../word/tables/table'
import { CDocTableCell } from '../../../word/tables/table-cell'
import { CTableLook } from '../../../word/tables/table-look'
import { CDocTableRow } from '../../../word/tables/table-row'
import { mostColumns } from '../../../word/tables/table-structure'
import { copyFields } from '../stored-fields'
import { cellProps, fillOfShading, shadingOfFill, tableProps } from './cell-records'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { storedFill } from './fill-records'
import { emu, oneAttribute } from './kind-records'
import { readForm } from './object-children'
import { computeTableGridSpans, type GridEntry } from './table-grid-spans'
import { readParagraphs } from './text-bodies'

/**
 * These numbers are the record types in the file. The readers and writers below compare against
 * them, so changing one breaks tables that are already saved.
 */
const tableChild = { Props: 0, Grid: 1, Rows: 2 } as const

/**
 * `writeTable` fills the six flags from the look of the table and `readTable` copies them back the
 * same way, so their names have to match the fields of `CTableLook`.
 */
class CStoredTable extends record({
  styleId: string,
  direction: byte,
  FirstRow: bool,
  FirstColumn: bool,
  LastRow: bool,
  LastColumn: bool,
  BandedRows: bool,
  BandedColumns: bool,
  fill: nested(CFillSpec),
  /** Borders and margins of the whole table. Other programs only have them in cells and styles. */
  pr: nested(CTableProps),
}) {}

const storedTable = attributeBlock(
  CStoredTable,
  {
    styleId: 0,
    direction: 1,
    FirstRow: 2,
    FirstColumn: 3,
    LastRow: 4,
    LastColumn: 5,
    BandedRows: 6,
    BandedColumns: 7,
  },
  { fill: [0, storedFill], pr: [1, tableProps] },
)

/**
 * The column widths, one record for each column with the width as its only attribute.
 */
const grid = countedRecords(oneAttribute(emu))

const rowHeight = 0
const rowCells = 0
/** Row height in mm if the file has none. */
const usualHeight = 5

class CStoredCell extends record({
  /** Only read, never written. Attributes have no length, so unknown ones can't be skipped. */
  id: string,
  rowSpan: uint32,
  gridSpan: uint32,
  isMergedLeft: bool,
  isMergedUp: bool,
}) {}

/**
 * The cell attributes come without child records here, because `writeCell` and `readCell` handle
 * the children themselves: they need the state for the paragraphs.
 */
const storedCell = attributesAlone(CStoredCell, { id: 0, rowSpan: 1, gridSpan: 2, isMergedLeft: 3, isMergedUp: 4 })
const cellChild = { Props: 0, Text: 1 } as const

// Writing

export function writeTable(state: DrawingWriteState, { props }: GraphicObjectBase): void {
  // Without a naming function in the state, the style id is written as it is. `readTable` does the
  // same with `findTableStyle`.
  const { writer, stream, nameTableStyle = id => id } = state
  const { table, tableDirection } = props
  if (!table) return
  const { look, pr, styleId } = table
  const stored = copyFields(CStoredTable, look)
  stored.styleId = styleId && nameTableStyle(styleId)
  stored.direction = tableDirection
  stored.fill = fillOfShading(pr.Shd)
  // Left out if the table has no borders or margins of its own. `readTable` then starts from empty
  // table properties.
  if (pr.TableBorders.hasAny() || pr.TableCellMar.hasAny()) stored.pr = pr
  writer.writeChild(tableChild.Props, stored, () => storedTable.write(stream, stored))
  writer.writeChild(tableChild.Grid, table, () => grid.write(stream, table.grid))
  const spans = computeTableGridSpans(table)
  writer.writeArray(tableChild.Rows, table.rows, row => {
    // An automatic height is written as 0 and not left out, because `readRow` takes a missing
    // height as 5 mm but gives a row with height 0 no height at all.
    const { Value = 0, HRule: rule = HRule.Auto } = row.pr.Height ?? {}
    writer.startAttributes()
    writer.writeAttribute(rowHeight, emu, rule === HRule.Auto ? 0 : Value)
    writer.endAttributes()
    // The spans are found by `row.index`, so the index has to agree with the position of the row
    // in `table.rows`. A row without spans is written with no cells.
    writer.writeArray(rowCells, spans[row.index] ?? [], entry => writeCell(state, entry))
  })
}

/**
 * Writes one place of the grid. Places under a wider cell are written too, because other programs count the columns by
 * them.
 */
function writeCell(
  { writer, stream, paragraphs }: DrawingWriteState,
  { cell, gridSpan, isMergedUp, rowSpan }: GridEntry,
): void {
  // For a cell over 3 rows and 2 columns, the first place gets rowSpan 3 and gridSpan 2, and the
  // place on its right rowSpan 3 and isMergedLeft. In the next row, the computed rowSpan of 2 is
  // left out because the place is merged up, so it gets gridSpan 2 and isMergedUp. Values that are
  // undefined aren't set, which keeps ordinary cells short.
  const stored = new CStoredCell({
    rowSpan: rowSpan > 1 && !isMergedUp ? rowSpan : undefined,
    gridSpan: gridSpan > 1 ? gridSpan : undefined,
    isMergedLeft: cell ? undefined : true,
    isMergedUp: isMergedUp || undefined,
  })
  storedCell.write(stream, stored)
  // A covered place has attributes only. Its formatting and text are those of the cell on the
  // left.
  if (!cell) return
  writer.writeChild(cellChild.Props, cell.pr, pr => cellProps.write(stream, pr))
  writer.writeArray(cellChild.Text, cell.content.content.filter(isParagraph), paragraph =>
    paragraphs.write(stream, paragraph),
  )
}

// Reading

/** Reads a table into `props`, up to the end of the stream. */
export function readTable(state: DrawingReadState, props: CDrawingProps): void {
  const { stream, reader, findTableStyle = name => name } = state
  let stored = new CStoredTable()
  let widths: readonly number[] = []
  let rows: number | undefined
  reader.readChildren(type => {
    // Rows can't be read before the table exists with its columns, so only their position is kept
    // here. That makes the order of the child records in the file unimportant.
    if (type === tableChild.Props) stored = readForm(state, storedTable) ?? stored
    else if (type === tableChild.Grid) widths = readForm(state, grid)?.slice(0, mostColumns) ?? []
    else if (type === tableChild.Rows) rows = stream.pos
  })
  // A table without a grid gets a single column as wide as its frame, or of width 0 if the frame
  // has no width.
  if (widths.length === 0) widths = [props.spPr.xfrm.extX ?? 0]
  const { styleId, direction, fill } = stored
  const table = runWithoutHistory(() => new Table(undefined, { inline: false, presentation: true, grid: widths }))
  const pr = stored.pr?.copy() ?? new CTableProps()
  // The fill only counts if the stored properties bring no shading of their own.
  if (fill) pr.Shd ??= shadingOfFill(fill)
  pr.TableLayout = TableLayout.Fixed
  table.pr = pr.share()
  table.look = copyFields(CTableLook, stored).share()
  table.styleId = styleId && findTableStyle(styleId)
  if (rows !== undefined) {
    // Goes back to the rows now that the table has its columns. The cell limit is taken from this
    // position, so it covers the rows and whatever follows them.
    stream.seek(rows)
    const room = new CellRoom(stream.bytesLeft)
    runWithoutHistory(() => {
      table.putIn(
        0,
        reader.readArray(() => readRow(state, table, room)),
      )
    })
    // The rows that were read so far are kept, but the stream is marked as damaged because cells
    // are missing.
    if (room.isFull) stream.damaged = true
  }
  table.currentCell = table.rows[0]?.cells[0]
  props.tableDirection = direction
  props.table = table
}

/** Limits the number of cells by the bytes that are left, because damaged files can ask for far too many. */
class CellRoom {
  /**
   * Becomes true at the first refused claim, not when the last place is taken. With 2 bytes, two
   * claims succeed and the third sets it.
   */
  isFull = false
  private remaining: number

  constructor(bytes: number) {
    this.remaining = bytes
  }

  /**
   * Has to be called before each cell is created, also for the cells that `readRow` adds to fill
   * up a row.
   */
  claimCell(): boolean {
    if (this.remaining-- > 0) return true
    this.isFull = true
    return false
  }
}

/** Reads a row, beginning with its length. It gets as many columns as the table, whatever the file says. */
function readRow(state: DrawingReadState, table: Table, room: CellRoom): CDocTableRow {
  const { stream, reader } = state
  const row = new CDocTableRow(table)
  const cells: CDocTableCell[] = []
  const columnCount = table.grid.length
  // `column` is the number of grid columns already taken, and `covered` the number of entries
  // still expected under the last cell. A first cell with span 2 sets them to 2 and 1.
  let column = 0
  let covered = 0
  const readNext = (): void => {
    if (covered > 0) covered--
    else if (column < columnCount && room.claimCell()) {
      const cell = new CDocTableCell(row, table.grid[column])
      // The columns that are left limit the span, so `column` can't pass `columnCount`.
      const { span, isMergedLeft } = readCell(state, cell, columnCount - column)
      // A covered place belongs to the cell on the left, which was already added.
      if (!isMergedLeft || cells.length === 0) cells.push(cell)
      column += span
      covered = span - 1
    }
  }
  let height = usualHeight
  reader.readRecord({
    attribute(index) {
      // Returns whether the attribute is known. A row that has no height attribute keeps the 5 mm
      // set above.
      if (index === rowHeight) height = emu.read(stream) ?? usualHeight
      return index === rowHeight
    },
    child(type) {
      if (type === rowCells) reader.readArray(readNext)
    },
  })
  // Fills up a row that has too few entries: with 4 columns and entries for 3, one empty cell is
  // added. These cells count against the limit too.
  for (; column < columnCount && room.claimCell(); column++) cells.push(new CDocTableCell(row, table.grid[column]))
  row.putIn(0, cells)
  // Height 0 stands for an automatic height, as `writeTable` stores it. The file has no rule for
  // other heights, so they are read as minimum heights.
  if (height > 0) {
    row.pr = new CTableRowProps({ Height: new CTableRowHeight({ Value: height, HRule: HRule.AtLeast }) }).share()
  }
  return row
}

/** Reads a cell, beginning with its length. It can cover up to `columnsLeft` columns. */
function readCell(
  state: DrawingReadState,
  cell: CDocTableCell,
  columnsLeft: number,
): { readonly span: number; readonly isMergedLeft: boolean } {
  const { stream, reader } = state
  const stored = new CStoredCell()
  let pr = new CTableCellProps()
  // The length keeps the reading inside this cell, so that a damaged cell doesn't run into the
  // next one.
  stream.readWithin(stream.readUInt32(), () => {
    storedCell.readFields(stream, stored)
    reader.readChildren(type => {
      if (type === cellChild.Props) pr = readForm(state, cellProps) ?? pr
      else if (type === cellChild.Text) {
        const { content } = cell
        const paragraphs = readParagraphs(state, () => content.createParagraph())
        // Without paragraphs in the file, the cell keeps the content that it was created with.
        // Otherwise the new paragraphs replace all of it.
        if (paragraphs.length === 0) return
        content.takeOut(0, content.content.length)
        content.putIn(0, paragraphs)
      }
    })
  })
  const { rowSpan = 1, gridSpan = 1, isMergedLeft = false, isMergedUp } = stored
  // Keeps the span between 1 and the columns that are left: 5 with 2 columns left becomes 2, and 0
  // becomes 1.
  const span = Math.max(1, Math.min(gridSpan, columnsLeft))
  if (span > 1) pr.GridSpan = span
  // A cell that covers several rows itself begins a merge, so it isn't marked as continuing one
  // even if the file says both.
  if (rowSpan <= 1 && isMergedUp) pr.VMerge = CellMerge.Continue
  // Takes the columns under the cell, counted from the end of the grid. With 4 columns, 3 of them
  // left and span 2, these are the second and third. `columnsLeft` must be at least 1, because
  // `slice(-0)` would return the whole grid; `readRow` ensures this.
  const widths = cell.row?.table?.grid.slice(-columnsLeft).slice(0, span) ?? []
  pr.TableCellW = millimetres(widths.reduce((sum, width) => sum + width, 0))
  cell.pr = pr.share()
  return { span, isMergedLeft }
}
