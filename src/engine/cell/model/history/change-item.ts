import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { Change } from '../../../common/base/history/change'
import { HistoryItem } from '../../../common/base/history/history-point'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import type { ChangeData, ChangeKind } from './change-kinds'
import { moveRange } from './data-transforms'
import { readData, writeData } from './typed-values'
import { RangeMovedData, type MovingData } from './undo-data'
import { findKind, rulesOf } from './undo-handlers'

/** One change of a workbook, as its history keeps and sends it. */
export class SheetChangeItem<Data extends ChangeData = ChangeData> {
  readonly kind: ChangeKind<Data>
  /** Undefined for changes of the workbook itself. */
  readonly sheetId: string | undefined
  /** The cells that the change touched. */
  range: CellRectangle | undefined
  /** The old and the new value, and what undo needs besides. */
  data: Data
  /** Every user's copy makes the change by itself: it is not sent. */
  readonly isLocalOnly: boolean
  /** Where its bytes stand in the history's stream; 0 bytes when it is not sent. */
  spanStart = 0
  spanLength = 0

  constructor(
    kind: ChangeKind<Data>,
    sheetId: string | undefined,
    range: CellRectangle | undefined,
    data: Data,
    isLocalOnly = false,
  ) {
    this.kind = kind
    this.sheetId = sheetId
    this.range = range
    this.data = data
    this.isLocalOnly = isLocalOnly
  }
}

/** What a workbook's history holds: drawings and texts on sheets record changes of their own. */
export type WorkbookItem = SheetChangeItem | HistoryItem

/** In front of every item, behind its length, so that other messages are told apart. */
const itemMark = new TextEncoder().encode('SheetChanges')

/** Puts the item's bytes at the end of the stream. */
export function writeItem(stream: MemoryStream, item: WorkbookItem): void {
  item.spanStart = stream.pos
  stream.skip(4)
  stream.writeInt32(itemMark.length)
  stream.writeBytes(itemMark)
  if (item instanceof HistoryItem) writeObjectChange(stream, item.change)
  else writeSheetChange(stream, item)
  stream.writeLengthAt(item.spanStart)
  item.spanLength = stream.pos - item.spanStart
}

function writeObjectChange(stream: MemoryStream, change: Change): void {
  stream.writeBool(false)
  stream.writeString(change.target.id)
  stream.writeInt32(change.type)
  change.writeBody(stream)
}

function writeSheetChange(stream: MemoryStream, item: SheetChangeItem): void {
  const { kind, sheetId, range, data } = item
  stream.writeBool(true)
  stream.writeByte(kind.handler)
  stream.writeByte(kind.number)
  stream.writeBool(sheetId !== undefined)
  if (sheetId !== undefined) stream.writeString(sheetId)
  stream.writeBool(range !== undefined)
  if (range) {
    const { c1, r1, c2, r2 } = range
    stream.writeInt32(c1)
    stream.writeInt32(r1)
    stream.writeInt32(c2)
    stream.writeInt32(r2)
  }
  writeData(stream, data)
}

/** Gives the rows and columns that the item names other places. True when some have moved. */
export function moveItem(item: SheetChangeItem, places: PlaceMap): boolean {
  const { sheetId, range, data } = item
  if (sheetId === undefined) return false
  item.range = range && moveRange(range, sheetId, places)
  if (isMoving(data)) item.data = data.transform(sheetId, places)
  return item.range !== range || item.data !== data
}

/** The cells to show when another user has made the change. */
export function changedRanges({ range, data }: SheetChangeItem): readonly CellRectangle[] {
  if (data instanceof RangeMovedData) return [data.from, data.to].filter(moved => moved !== undefined)
  return range ? [range] : []
}

function isMoving(data: ChangeData): data is MovingData {
  return data !== undefined && 'transform' in data
}

/** A change of a drawing or a text that another user sent. It is built when it is applied: its object may come just before. */
export class ReceivedObjectChange {
  /** Stands in front of the object's id. */
  readonly reader: BinaryStreamReader

  constructor(reader: BinaryStreamReader) {
    this.reader = reader
  }
}

export type ReceivedItem = SheetChangeItem | ReceivedObjectChange

/**
 * Reads an item that another user sent; afterwards the reader stands behind it. Undefined for anything else, and for items of
 * an unknown kind or with damaged data.
 */
export function readItem(reader: BinaryStreamReader): ReceivedItem | undefined {
  reader.damaged = false
  const item = reader.readWithin(reader.readUInt32(), () => {
    const mark = reader.readBytes(reader.readUInt32())
    if (mark.length !== itemMark.length || mark.some((byte, i) => byte !== itemMark[i])) return undefined
    if (reader.readBool()) return readSheetChange(reader)
    return new ReceivedObjectChange(new BinaryStreamReader(reader.readBytes(reader.left)))
  })
  return reader.damaged ? undefined : item
}

function readSheetChange(reader: BinaryStreamReader): SheetChangeItem | undefined {
  const kind = findKind(reader.readByte(), reader.readByte())
  const sheetId = reader.readBool() ? reader.readString() : undefined
  const range = reader.readBool() ? readRange(reader) : undefined
  const data = readData(reader)
  if (!kind || !isDataOf(kind, data)) return undefined
  return new SheetChangeItem(kind, sheetId, range, data)
}

/** Undefined for cells that no sheet has. */
function readRange(reader: BinaryStreamReader): CellRectangle | undefined {
  const [c1, r1, c2, r2] = [reader.readInt32(), reader.readInt32(), reader.readInt32(), reader.readInt32()]
  if (c1 < 0 || r1 < 0 || c2 < c1 || r2 < r1 || c2 > lastSheetColumn || r2 > lastSheetRow) return undefined
  return new CellRectangle(c1, r1, c2, r2)
}

/** Others may send any data for a kind. */
function isDataOf(kind: ChangeKind, data: ChangeData): boolean {
  const { data: dataClass } = rulesOf(kind)
  return data ? Object.getPrototypeOf(data) === dataClass?.prototype : !dataClass
}
