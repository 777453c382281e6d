import { insertAt } from '../../common/base/history/content-change'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject, type RegisteredObject } from '../../common/base/object-registry'
import { double, list, record } from '../../common/base/records/records'
import { BlockElementType } from '../text/block-element'
import { CDrawingPositionH, CDrawingPositionV } from '../text/floating/drawing-position'
import type { ParagraphContainer } from '../text/item-contract'
import { CDocElementBase } from '../text/paragraph/doc-element-base'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { CTableProps } from '../text/props/table-props'
import { TableLayoutState } from './layout-state'
import { validateCurrentCell } from './selected-cells'
import type { CDocTableCell } from './table-cell'
import { TableDFH } from './table-dfh'
import { CTableLook, defaultLook } from './table-look'
import { CDocTableRow } from './table-row'

/** Distances between a floating table and the text around it, in mm. */
export class CTableDistances extends record({ Left: double, Top: double, Right: double, Bottom: double }) {}

export interface TableOptions {
  /** False for a floating table, which has its own position on the page. */
  readonly inline?: boolean
  readonly rows?: number
  readonly columns?: number
  /** Column widths in mm. */
  readonly grid?: readonly number[]
  /** Whether the table is on a slide or a sheet. */
  readonly presentation?: boolean
  /** Id of a table that is being loaded, whose rows are added later. */
  readonly id?: string
}

/** Position of a cell: the index of its row, and its index in that row. */
export interface CellPlace {
  readonly row: number
  readonly cell: number
}

/** The selected cells. If `isOfCells` is false, only text in the current cell can be selected. */
export class TableSelection {
  isOfCells = false
  start: CellPlace = { row: 0, cell: 0 }
  end: CellPlace = { row: 0, cell: 0 }
  /** Selected cells in reading order, without those that continue a merged cell. */
  cells: readonly CellPlace[] = []
}

export const noTableProps = new CTableProps().share()

/**
 * A table in a text: rows of cells, each with its own text. Most of its behaviour is in the other modules of this
 * directory, as functions with the table as their first parameter.
 */
export class Table extends CDocElementBase implements RecordedObject {
  readonly classNumber = TableDFH.Table
  readonly elementType = BlockElementType.Table
  isInline: boolean
  presentation: boolean
  styleId: string | undefined = undefined
  look: Readonly<CTableLook> = defaultLook
  /** The table's own formatting. The record is shared and never changed: the recorded setters replace it. */
  pr: Readonly<CTableProps> = noTableProps
  distances: Readonly<CTableDistances> = new CTableDistances().share()
  positionH: Readonly<CDrawingPositionH> = new CDrawingPositionH().share()
  positionV: Readonly<CDrawingPositionV> = new CDrawingPositionV().share()
  /** Stored column widths, in mm. Layout computes its own widths and doesn't change these. */
  grid: readonly number[]

  /** Results of the table's layout, and which of them are out of date. */
  readonly layout = new TableLayoutState()

  private readonly list: CDocTableRow[] = []
  /** Rows of the table. They are changed with `tableRows`, which records the change. */
  readonly rows: readonly CDocTableRow[] = this.list
  /** The cell with the cursor. */
  currentCell: CDocTableCell | undefined = undefined
  readonly selection = new TableSelection()
  /** Whether commands currently apply to the whole table, whatever is selected. */
  applyToAll = false

  constructor(parent?: ParagraphContainer, options: TableOptions = {}) {
    super(parent, options.id)
    const { inline = true, rows = 0, columns = 0, grid = [], presentation = false } = options
    this.isInline = inline
    this.presentation = presentation
    this.grid = grid
    this.putIn(
      0,
      Array.from({ length: rows }, () => new CDocTableRow(this, columns, grid)),
    )
    this.currentCell = this.rows[0]?.cells[0]
  }

  /**
   * Whether the table has its own position on the page. A table on a slide is never floating, because the frame around
   * it has the position.
   */
  get isFloating(): boolean {
    return !this.isInline && !this.presentation
  }

  getRow(index: number): CDocTableRow | undefined {
    return this.rows[index]
  }

  /**
   * Inserts rows without recording the change. Only for `tableRows`, which records it, and for tables that aren't part
   * of a document yet.
   */
  putIn(position: number, added: readonly CDocTableRow[]): void {
    insertAt(this.list, position, added)
    for (const row of added) row.table = this
    this.link(position)
  }

  takeOut(position: number, count: number): void {
    for (const row of this.list.splice(position, count)) row.table = undefined
    this.link(position)
  }

  private link(position: number): void {
    this.layout.forget()
    for (let i = position; i < this.list.length; i++) this.list[i]!.index = i
  }

  /** Called when the text of a cell has changed. */
  onTextChanged(cell: CDocTableCell): void {
    this.layout.changedCells.add(cell)
    this.layout.unmeasured.add(cell)
    this.parent?.onElementChanged(this)
  }

  /** Called when formatting, rows or cells have changed, so that everything computed from them is out of date. */
  onFormattingChanged(): void {
    this.layout.forget()
    this.parent?.onElementChanged(this)
  }

  /** Called when rows or cells were added or removed, also by undo. Moves the cursor if its cell was removed. */
  onStructureChanged(): void {
    validateCurrentCell(this)
    // Paragraphs were added or removed with the cells.
    containerOf(this.parent)?.forgetListNumbers(this.rows[0]?.cells[0]?.content)
    this.onFormattingChanged()
  }

  /** Called when the appearance of the table has changed, but no position in it. */
  onLooksChanged(): void {
    this.parent?.onElementChanged(this)
  }

  // Data of a new table for other users

  writeRecord(stream: MemoryStream): void {
    stream.writeString(this.styleId ?? '')
    stream.writeBool(this.isInline)
    tableGrid.write(stream, this.grid)
    for (const record of [this.look, this.distances, this.positionH, this.positionV, this.pr]) record.write(stream)
    objectRegistry.writeReferences(stream, this.rows)
    stream.writeBool(this.presentation)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.styleId = stream.readString() || undefined
    this.isInline = stream.readBool()
    this.grid = tableGrid.read(stream) ?? []
    this.look = new CTableLook().read(stream).share()
    this.distances = new CTableDistances().read(stream).share()
    this.positionH = new CDrawingPositionH().read(stream).share()
    this.positionV = new CDrawingPositionV().read(stream).share()
    this.pr = new CTableProps().read(stream).share()
    this.putIn(0, [...new Set(objectRegistry.readReferences(stream).filter(isFreeRow))])
    this.presentation = stream.readBool()
    this.currentCell = this.rows[0]?.cells[0]
  }
}

export { Table as CDocTable }

/** Column widths in mm. */
export const tableGrid = list(double)

function isFreeRow(object: RegisteredObject): object is CDocTableRow {
  return object instanceof CDocTableRow && object.table === undefined
}

registerObjectClass(TableDFH.Table, id => new Table(undefined, { id }))
