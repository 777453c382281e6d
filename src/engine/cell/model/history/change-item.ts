import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { Change } from '../../../common/base/history/change'
import { HistoryItem } from '../../../common/base/history/history-point'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { CellRectangle } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import type { ChangeData, ChangeKind } from './change-kinds'
import { moveRange } from './data-transforms'
import { readData, writeData } from './typed-values'
import type { MovingData } from './undo-data'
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

/** In front of every item, so that other messages are told apart. */
const itemMark = 'SheetChanges'

/** Puts the item's bytes at the end of the stream. */
export function writeItem(stream: MemoryStream, item: WorkbookItem): void {
  item.spanStart = stream.pos
  stream.skip(4)
  stream.writeString(itemMark)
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

function isMoving(data: ChangeData): data is MovingData {
  return data !== undefined && 'transform' in data
}

/** A change of a drawing or a text that another user sent. It is built when it is applied: its object may come just before. */
export class ReceivedObjectChange {
  readonly objectId: string
  /** Stands in front of the number of the change's type. */
  readonly reader: BinaryStreamReader

  constructor(objectId: string, reader: BinaryStreamReader) {
    this.objectId = objectId
    this.reader = reader
  }
}

/**
 * Reads an item that another user sent; afterwards the reader stands behind it. Undefined for anything else, and for items of
 * an unknown kind or with damaged data.
 */
export function readItem(reader: BinaryStreamReader): SheetChangeItem | ReceivedObjectChange | undefined {
  reader.damaged = false
  const item = reader.readWithin(reader.readUInt32(), () => {
    if (reader.readString() !== itemMark) return undefined
    if (reader.readBool()) return readSheetChange(reader)
    const objectId = reader.readString()
    return new ReceivedObjectChange(objectId, new BinaryStreamReader(reader.readBytes(reader.left)))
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

function readRange(reader: BinaryStreamReader): CellRectangle {
  const c1 = reader.readInt32()
  const r1 = reader.readInt32()
  const c2 = reader.readInt32()
  return new CellRectangle(c1, r1, c2, reader.readInt32())
}

/** Others may send any data for a kind. */
function isDataOf(kind: ChangeKind, data: ChangeData): boolean {
  const { data: dataClass } = rulesOf(kind)
  return data ? Object.getPrototypeOf(data) === dataClass?.prototype : !dataClass
}
