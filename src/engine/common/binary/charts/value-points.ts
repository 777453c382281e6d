/**
 * Reads and writes the cell values that a chart caches. There can be a million, so this code does without record forms.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { double, int32, string } from '../../base/records/records'
import { UnreadRecords } from '../../base/records/forms'
import {
  BinaryCommonReader,
  BinaryCommonWriter,
  type BodyReader,
  ReadResult,
} from '../../base/records/type-length-records'
import {
  greatestIndex,
  NumberCache,
  type CachedPoint,
  type CategoryCache,
  type TextCache,
} from '../../charts/model/data/value-cache'
import { PointRecord } from './record-numbers'

// Lengths in bytes
const recordHead = 5
const intSize = 4
const doubleSize = 8
const numberPointSize = recordHead + doubleSize + recordHead + intSize

/** Writes a record for each number, in the order of their indexes. */
export function writeNumbers(stream: MemoryStream, cache: NumberCache, type: number): void {
  const { formats } = cache
  if (formats.size === 0) return writePlainNumbers(stream, cache, type)
  const writer = new BinaryCommonWriter(stream)
  cache.forEach((value, index) =>
    writer.writeItem(type, () => {
      writer.writeValue(PointRecord.Value, double, value)
      writer.writeValue(PointRecord.Index, int32, index)
      writer.writeValue(PointRecord.FormatCode, string, formats.get(index))
    }),
  )
}

/** Writes the records directly into reserved space, which is possible because they all have the same length. */
function writePlainNumbers(stream: MemoryStream, cache: NumberCache, type: number): void {
  let at = stream.pos
  stream.skip(cache.values.length * (recordHead + numberPointSize))
  const { buffer, byteOffset } = stream.data
  const view = new DataView(buffer, byteOffset)
  cache.forEach((value, index) => {
    view.setUint8(at, type)
    view.setUint32(at + 1, numberPointSize, true)
    view.setUint8(at + 5, PointRecord.Value)
    view.setUint32(at + 6, doubleSize, true)
    view.setFloat64(at + 10, value, true)
    view.setUint8(at + 18, PointRecord.Index)
    view.setUint32(at + 19, intSize, true)
    view.setUint32(at + 23, index, true)
    at += recordHead + numberPointSize
  })
}

export function writeTexts(stream: MemoryStream, cache: TextCache, type: number): void {
  const writer = new BinaryCommonWriter(stream)
  cache.forEach((text, index) =>
    writer.writeItem(type, () => {
      writer.writeValue(PointRecord.Value, string, text)
      writer.writeValue(PointRecord.Index, int32, index)
    }),
  )
}

/**
 * Collects the cached numbers of a chart while they are read. If their indexes simply count from 0, only the numbers
 * are stored.
 */
export class ReadNumbers {
  private values = new Float64Array(16)
  private count = 0
  private points: CachedPoint<number>[] | undefined = undefined

  /** Reads one point, up to the end of the stream. */
  add(stream: BinaryStreamReader): void {
    let [value, index, formatCode]: [number, number, string | undefined] = [NaN, -1, undefined]
    while (stream.bytesLeft >= recordHead) {
      const type = stream.readByte()
      const length = stream.readUInt32()
      if (type === PointRecord.Value && length === doubleSize) value = stream.readDouble()
      else if (type === PointRecord.Index && length === intSize) index = stream.readInt32()
      else if (type === PointRecord.FormatCode) formatCode = stream.readStringBytes(length)
      else stream.skip(length)
    }
    if (index > greatestIndex) return
    if (!this.points) {
      if (index === this.count && formatCode === undefined && Number.isFinite(value)) return this.append(value)
      this.points = Array.from(this.values.subarray(0, this.count), (known, pointIndex) => ({
        index: pointIndex,
        value: known,
      }))
    }
    this.points.push({ index, value, formatCode })
  }

  private append(value: number): void {
    if (this.count === this.values.length) {
      const larger = new Float64Array(2 * this.count)
      larger.set(this.values)
      this.values = larger
    }
    this.values[this.count++] = value
  }

  toCache(options: { readonly count?: number | undefined; readonly formatCode?: string | undefined }): NumberCache {
    const { points, values, count } = this
    return points ? NumberCache.from(points, options) : new NumberCache(values.slice(0, count), options)
  }
}

/** Reads one point, up to the end of the stream. */
export function readText(stream: BinaryStreamReader): CachedPoint<string> {
  let [value, index] = ['', -1]
  new BinaryCommonReader(stream).readRecords(stream.bytesLeft, (type, length) => {
    if (type === PointRecord.Value) value = stream.readStringBytes(length)
    else if (type === PointRecord.Index) index = stream.readInt32()
    else return ReadResult.ReadUnknown
    return ReadResult.ReadOk
  })
  return { index, value }
}

/** Unknown records of each cache, as bytes. A cache that is created again from the cells has none. */
const unread = new WeakMap<CategoryCache, Uint8Array>()

export function writeUnread(stream: MemoryStream, cache: CategoryCache): void {
  const bytes = unread.get(cache)
  if (bytes) stream.writeBytes(bytes)
}

/** Reads a cache. `read` is called for each record inside, and returns ReadUnknown for records to be kept unread. */
export function readCache<Cache extends CategoryCache>(
  stream: BinaryStreamReader,
  length: number,
  read: BodyReader,
  create: () => Cache,
): Cache {
  const unknown = new UnreadRecords(stream)
  new BinaryCommonReader(stream).readRecords(length, (type, size) => {
    const result = read(type, size)
    if (result !== ReadResult.ReadUnknown) return result
    // `add` has to start at the length of the record.
    stream.seek(stream.pos - 4)
    unknown.add()
    return ReadResult.ReadOk
  })
  const cache = create()
  const { bytes } = unknown
  if (bytes) {
    unread.set(cache, bytes)
    stream.pictures?.keepAll?.()
  }
  return cache
}
