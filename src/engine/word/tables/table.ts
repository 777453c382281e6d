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

/** What a floating table keeps free around it, in mm. */
export class CTableDistances extends record({ Left: double, Top: double, Right: double, Bottom: double }) {}

export interface TableOptions {
  /** False for a table that stands at a place of its own on the page. */
  readonly inline?: boolean
  readonly rows?: number
  readonly columns?: number
  /** Column widths in mm. */
  readonly grid?: readonly number[]
  /** The table stands on a slide or a sheet. */
  readonly presentation?: boolean
  /** Of a table that is read and gets its rows then. */
  readonly id?: string
}

/** A cell by its row and its place there. */
export interface CellPlace {
  readonly row: number
  readonly cell: number
}

/** Which cells are selected. Without `isOfCells`, only text in the current cell can be. */
export class TableSelection {
  isOfCells = false
  start: CellPlace = { row: 0, cell: 0 }
  end: CellPlace = { row: 0, cell: 0 }
  /** In reading order, without the cells that continue a merged one. */
  cells: readonly CellPlace[] = []
}

export const noTableProps = new CTableProps().share()

/**
 * A table in a text: rows of cells, each with a text of its own. The work stands in the modules beside this one, as functions
 * that take the table first.
 */
export class Table extends CDocElementBase implements RecordedObject {
  readonly classNumber = TableDFH.Table
  readonly elementType = BlockElementType.Table
  isInline: boolean
  presentation: boolean
  styleId: string | undefined = undefined
  look: Readonly<CTableLook> = defaultLook
  /** The table's own formatting. The recorded setters put another record here. */
  pr: Readonly<CTableProps> = noTableProps
  distances: Readonly<CTableDistances> = new CTableDistances().share()
  positionH: Readonly<CDrawingPositionH> = new CDrawingPositionH().share()
  positionV: Readonly<CDrawingPositionV> = new CDrawingPositionV().share()
  /** The stored widths of the columns, in mm. Layout computes others and leaves these. */
  grid: readonly number[]

  /** What layout has made of the table, and what of that is out of date. */
  readonly layout = new TableLayoutState()

  private readonly list: CDocTableRow[] = []
  /** `tableRows` changes it. */
  readonly rows: readonly CDocTableRow[] = this.list
  /** The cell with the cursor. */
  currentCell: CDocTableCell | undefined = undefined
  readonly selection = new TableSelection()
  /** While it is set, commands apply to the whole table, whatever is selected. */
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

  /** On slides, the frame around the table says where it stands. */
  get isFloating(): boolean {
    return !this.isInline && !this.presentation
  }

  getRow(index: number): CDocTableRow | undefined {
    return this.rows[index]
  }

  /** Only for the recorded list in `table-content`, and for what no change knows yet. */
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

  /** The text of a cell has changed. */
  onTextChanged(cell: CDocTableCell): void {
    this.layout.changedCells.add(cell)
    this.layout.unmeasured.add(cell)
    this.parent?.onElementChanged(this)
  }

  /** Formatting, rows or cells have changed: nothing that was computed from them holds. */
  onFormattingChanged(): void {
    this.layout.forget()
    this.parent?.onElementChanged(this)
  }

  /** Rows or cells have come or gone, by undo too. The cursor stands in a cell that is there. */
  onStructureChanged(): void {
    validateCurrentCell(this)
    // Paragraphs have come or gone with the cells.
    containerOf(this.parent)?.forgetListNumbers(this.rows[0]?.cells[0]?.content)
    this.onFormattingChanged()
  }

  /** The table looks different, and everything stays in its place. */
  onLooksChanged(): void {
    this.parent?.onElementChanged(this)
  }

  // What other instances get of a new table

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
