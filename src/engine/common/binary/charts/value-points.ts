/** The numbers and texts that a chart keeps of its cells. There can be a million: they are written and read without forms. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { string } from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { greatestIndex, NumberCache, type CachedPoint, type TextCache } from '../../charts/model/value-cache'
import { PointRecord } from './record-numbers'

const recordHead = 5
const [intSize, doubleSize] = [4, 8]
const numberPointSize = recordHead + doubleSize + recordHead + intSize

function writeIndex(stream: MemoryStream, index: number): void {
  stream.writeByte(PointRecord.Index)
  stream.writeInt32(intSize)
  stream.writeInt32(index)
}

/** A record for each number, in the order of their indexes. */
export function writeNumbers(stream: MemoryStream, cache: NumberCache, type: number): void {
  const { formats } = cache
  const hasFormats = formats.size > 0
  cache.forEach((value, index) => {
    const format = hasFormats ? formats.get(index) : undefined
    stream.writeByte(type)
    stream.writeInt32(format === undefined ? numberPointSize : numberPointSize + recordHead + 2 * format.length)
    stream.writeByte(PointRecord.Value)
    stream.writeInt32(doubleSize)
    stream.writeDouble(value)
    writeIndex(stream, index)
    if (format !== undefined) new BinaryCommonWriter(stream).writeValue(PointRecord.FormatCode, string, format)
  })
}

export function writeTexts(stream: MemoryStream, cache: TextCache, type: number): void {
  cache.forEach((text, index) => {
    stream.writeByte(type)
    stream.writeInt32(recordHead + 2 * text.length + recordHead + intSize)
    stream.writeByte(PointRecord.Value)
    stream.writeString(text)
    writeIndex(stream, index)
  })
}

/** Gathers the points of a cache while they are read. Where they follow each other from 0 on, only the numbers are kept. */
export class ReadNumbers {
  private values = new Float64Array(16)
  private count = 0
  private points: CachedPoint<number>[] | undefined = undefined

  /** Reads one point, up to the end of the stream. */
  add(stream: BinaryStreamReader): void {
    let [value, index, formatCode]: [number, number, string | undefined] = [NaN, -1, undefined]
    while (stream.left >= recordHead) {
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
      this.points = Array.from(this.values.subarray(0, this.count), (known, place) => ({ index: place, value: known }))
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
  new BinaryCommonReader(stream).readRecords(stream.left, (type, length) => {
    if (type === PointRecord.Value) value = stream.readStringBytes(length)
    else if (type === PointRecord.Index) index = stream.readInt32()
    else return ReadResult.ReadUnknown
    return ReadResult.ReadOk
  })
  return { index, value }
}
