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

/** Single change of a workbook. It is kept in the history and sent to other users. */
export class SheetChangeItem<Data extends ChangeData = ChangeData> {
  readonly kind: ChangeKind<Data>
  /** Id of the changed sheet, or undefined for changes of the workbook itself. */
  readonly sheetId: string | undefined
  /** Cells that were changed. */
  range: CellRectangle | undefined
  /** Old and new value, and other data that undo needs. */
  data: Data
  /** Whether the change isn't sent because every user's copy of the workbook makes it by itself. */
  readonly isLocalOnly: boolean
  /** Start of the item in the stream of the history. */
  spanStart = 0
  /** Number of bytes in the stream. 0 if the item isn't sent. */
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

/** Item in the history of a workbook. Drawings and texts on sheets record their changes as `HistoryItem`. */
export type WorkbookItem = SheetChangeItem | HistoryItem

/** Bytes that follow the length of every item. They distinguish items from other messages. */
const itemMark = new TextEncoder().encode('SheetChanges')

/** Appends the item to the stream, and stores its position there in the item. */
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

/** Moves the rows and columns in the item to their positions in `places`. Returns whether anything has moved. */
export function moveItem(item: SheetChangeItem, places: PlaceMap): boolean {
  const { sheetId, range, data } = item
  if (sheetId === undefined) return false
  item.range = range && moveRange(range, sheetId, places)
  if (isMoving(data)) item.data = data.transform(sheetId, places)
  return item.range !== range || item.data !== data
}

/** Returns the cells that have to be drawn again after another user has made the change. */
export function changedRanges({ range, data }: SheetChangeItem): readonly CellRectangle[] {
  if (data instanceof RangeMovedData) return [data.from, data.to].filter(moved => moved !== undefined)
  return range ? [range] : []
}

function isMoving(data: ChangeData): data is MovingData {
  return data !== undefined && 'transform' in data
}

/**
 * Change of a drawing or text that was received from another user. It is only read when it is applied, because a
 * preceding change can create its object.
 */
export class ReceivedObjectChange {
  /** Reader at the start of the object's id. */
  readonly reader: BinaryStreamReader

  constructor(reader: BinaryStreamReader) {
    this.reader = reader
  }
}

export type ReceivedItem = SheetChangeItem | ReceivedObjectChange

/**
 * Reads an item that another user has sent, and moves the reader to its end. Returns undefined for other messages,
 * unknown kinds of changes and damaged data.
 */
export function readItem(reader: BinaryStreamReader): ReceivedItem | undefined {
  reader.damaged = false
  const item = reader.readWithin(reader.readUInt32(), () => {
    const mark = reader.readBytes(reader.readUInt32())
    if (mark.length !== itemMark.length || mark.some((byte, i) => byte !== itemMark[i])) return undefined
    if (reader.readBool()) return readSheetChange(reader)
    return new ReceivedObjectChange(new BinaryStreamReader(reader.readBytes(reader.bytesLeft)))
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

/** Reads a range. Returns undefined if it is invalid or not on a sheet. */
function readRange(reader: BinaryStreamReader): CellRectangle | undefined {
  const [c1, r1, c2, r2] = [reader.readInt32(), reader.readInt32(), reader.readInt32(), reader.readInt32()]
  if (c1 < 0 || r1 < 0 || c2 < c1 || r2 < r1 || c2 > lastSheetColumn || r2 > lastSheetRow) return undefined
  return new CellRectangle(c1, r1, c2, r2)
}

/** Whether the data have the right type for a change of this kind. Other users could send any data. */
function isDataOf(kind: ChangeKind, data: ChangeData): boolean {
  const { data: dataClass } = rulesOf(kind)
  return data ? Object.getPrototypeOf(data) === dataClass?.prototype : !dataClass
}
