import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { ObjectLock } from '../../common/base/co-editing/object-lock'
import { insertAt } from '../../common/base/history/content-change'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject, type RegisteredObject } from '../../common/base/object-registry'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { CTableRowProps } from '../text/props/row-props'
import type { CTableMeasure } from '../text/props/shading-border-measure'
import { trackChanges } from '../text/props/track-changes-state'
import { noRowProps, rowCells, rowFields } from './row-cell-changes'
import type { Table } from './table'
import { CDocTableCell } from './table-cell'
import { TableDFH } from './table-dfh'

/** What a row takes of a page, in mm. */
export interface RowPart {
  readonly y: number
  readonly height: number
  /** From the row's top to where text can begin, margins left out. */
  readonly textTop: number
}

const noParts: readonly RowPart[] = []

export class CDocTableRow implements RecordedObject {
  readonly classNumber = TableDFH.Row
  readonly id: string
  /** Undefined while the row stands nowhere. */
  table: Table | undefined
  index = 0
  /** The row's own formatting. The recorded setters put another record here. */
  pr: Readonly<CTableRowProps> = noRowProps
  /** How the row was added or removed. */
  reviewInfo: Readonly<CReviewInfo> | undefined = undefined
  readonly lock = new ObjectLock()
  private readonly list: CDocTableCell[] = []
  /** `rowCells` changes it. */
  readonly cells: readonly CDocTableCell[] = this.list

  /** Layout: the table's first page with a part of the row, and a part for each page from there on. */
  firstPage = 0
  parts: readonly RowPart[] = noParts
  /** The last row that shares a merged cell with this one, or with one that does. */
  lastLinked = 0

  /** Widths of the cells are in mm. One with an id is read, and gets its cells then. */
  constructor(table?: Table, cellCount = 0, widths: readonly number[] = [], id?: string) {
    this.id = id ?? objectRegistry.newId()
    this.table = table
    objectRegistry.register(this)
    if (id !== undefined) return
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

  /** The columns of the grid that stay empty in front of the first cell. */
  getBefore(): { readonly count: number; readonly width: Readonly<CTableMeasure> | undefined } {
    return { count: this.pr.GridBefore ?? 0, width: this.pr.WBefore }
  }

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

  /** Only for `rowCells`, which records it, and for what no change knows yet. */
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

  // What other instances get of a new row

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
