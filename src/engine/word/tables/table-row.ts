import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { ObjectLock } from '../../common/base/co-editing/object-lock'
import { insertAt } from '../../common/base/history/content-change'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject, type RegisteredObject } from '../../common/base/object-registry'
import { checkScriptTime } from '../../common/base/script-limits'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { CTableRowProps } from '../text/props/row-props'
import type { CTableMeasure } from '../text/props/shading-border-measure'
import { trackChanges } from '../text/props/track-changes-state'
import { noRowProps, rowCells, rowFields } from './row-cell-changes'
import type { Table } from './table'
import { CDocTableCell } from './table-cell'
import { TableDFH } from './table-dfh'

/** The part of a row that is in one part of the table. Lengths are in mm. */
export interface RowPart {
  readonly y: number
  readonly height: number
  /** Distance from the top of the row to its text, without the cell margins. */
  readonly textTop: number
}

const noParts: readonly RowPart[] = []

export class CDocTableRow implements RecordedObject {
  readonly classNumber = TableDFH.Row
  readonly id: string
  /** The table that holds the row. Undefined while the row isn't in a table. */
  table: Table | undefined
  index = 0
  /** The row's own formatting. The record is shared and never changed: the recorded setters replace it. */
  pr: Readonly<CTableRowProps> = noRowProps
  /** How the row was added or removed while changes were tracked. */
  reviewInfo: Readonly<CReviewInfo> | undefined = undefined
  readonly lock = new ObjectLock()
  private readonly list: CDocTableCell[] = []
  /** Cells of the row. They are changed with `rowCells`, which records the change. */
  readonly cells: readonly CDocTableCell[] = this.list

  /** Index of the table's first part with a part of the row. */
  firstPart = 0
  /** Parts of the row, one for each part of the table from `firstPart` on. */
  parts: readonly RowPart[] = noParts
  /** Index of the last row that shares a merged cell with this one. */
  lastLinked = 0

  /**
   * Creates a row with `cellCount` cells and optional cell widths in mm. With an `id`, the row is being loaded, and
   * gets its cells later.
   */
  constructor(table?: Table, cellCount = 0, widths: readonly number[] = [], id?: string) {
    this.id = id ?? objectRegistry.newId()
    this.table = table
    objectRegistry.register(this)
    if (id !== undefined) return
    checkScriptTime()
    this.putIn(
      0,
      Array.from({ length: cellCount }, (_, i) => new CDocTableCell(this, widths[i])),
    )
    if (trackChanges.isOn && !objectRegistry.isLoading && table?.presentation !== true) {
      this.reviewInfo = new CReviewInfo({ Type: ReviewType.Added }).stamp().share()
    }
  }

  get previous(): CDocTableRow | undefined {
    return this.table?.rows[this.index - 1]
  }

  get next(): CDocTableRow | undefined {
    return this.table?.rows[this.index + 1]
  }

  get cellCount(): number {
    return this.cells.length
  }

  getCell(index: number): CDocTableCell | undefined {
    return this.cells[index]
  }

  removeCell(index: number): void {
    rowCells.remove(this, index)
  }

  /** Returns the empty grid columns before the first cell. */
  getBefore(): { readonly count: number; readonly width: Readonly<CTableMeasure> | undefined } {
    return { count: this.pr.GridBefore ?? 0, width: this.pr.WBefore }
  }

  /** Returns the empty grid columns after the last cell. */
  getAfter(): { readonly count: number; readonly width: Readonly<CTableMeasure> | undefined } {
    return { count: this.pr.GridAfter ?? 0, width: this.pr.WAfter }
  }

  setBefore(count: number, width?: Readonly<CTableMeasure>): void {
    rowFields.GridBefore.set(this, count || undefined)
    rowFields.WBefore.set(this, width)
  }

  setAfter(count: number, width?: Readonly<CTableMeasure>): void {
    rowFields.GridAfter.set(this, count || undefined)
    rowFields.WAfter.set(this, width)
  }

  /**
   * Inserts cells without recording the change. Only for `rowCells`, which records it, and for rows that aren't part of
   * a document yet.
   */
  putIn(position: number, added: readonly CDocTableCell[]): void {
    insertAt(this.list, position, added)
    for (const cell of added) cell.row = this
    this.link(position)
  }

  takeOut(position: number, count: number): void {
    for (const cell of this.list.splice(position, count)) cell.row = undefined
    this.link(position)
  }

  private link(position: number): void {
    this.table?.layout.forget()
    for (let i = position; i < this.list.length; i++) this.list[i]!.index = i
  }

  onStructureChanged(): void {
    this.table?.onStructureChanged()
  }

  // Data of a new row for other users

  writeRecord(stream: MemoryStream): void {
    this.pr.write(stream)
    stream.writeBool(this.reviewInfo !== undefined)
    this.reviewInfo?.write(stream)
    objectRegistry.writeReferences(stream, this.cells)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.pr = new CTableRowProps().read(stream).share()
    this.reviewInfo = stream.readBool() ? new CReviewInfo().read(stream).share() : undefined
    this.putIn(0, [...new Set(objectRegistry.readReferences(stream).filter(isFreeCell))])
  }
}

function isFreeCell(object: RegisteredObject): object is CDocTableCell {
  return object instanceof CDocTableCell && object.row === undefined
}

registerObjectClass(TableDFH.Row, id => new CDocTableRow(undefined, 0, [], id))
