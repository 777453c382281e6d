import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import type { MemoryStream } from '../../../base/memory-stream'
import { Kind, list } from '../../../base/records/records'
import { hasSameItems } from '../../../base/same-items'

/** Greatest index of a point. Points after it are left out, because no sheet has as many rows. */
export const greatestIndex = 1_048_576

/** A point as files, cells and scripts provide it. Missing points and numbers that aren't finite are gaps. */
export interface CachedPoint<Value> {
  readonly index: number
  readonly value: Value
  /** Number format of the point, if it differs from that of the other points. */
  readonly formatCode?: string | undefined
}

/** Point indexes of the values, ascending. Undefined if they are 0, 1, 2 and so on. */
type PointIndexes = Uint32Array | undefined

/** Returns the position of the point's value in the list of values, or -1 for a gap. */
function positionOf(pointIndexes: PointIndexes, length: number, index: number): number {
  if (!pointIndexes) return index >= 0 && index < length && Number.isInteger(index) ? index : -1
  let [low, high] = [0, pointIndexes.length - 1]
  while (low <= high) {
    const middle = (low + high) >> 1
    const at = pointIndexes[middle] ?? 0
    if (at === index) return middle
    if (at < index) low = middle + 1
    else high = middle - 1
  }
  return -1
}

/** Sorts points by index and leaves out invalid indexes. If several points have the same index, the last one counts. */
function sortPoints<Point extends CachedPoint<unknown>>(points: Iterable<Point>): readonly Point[] {
  const validPoints: Point[] = []
  let isSorted = true
  for (const point of points) {
    const { index } = point
    if (!Number.isInteger(index) || index < 0 || index > greatestIndex) continue
    isSorted &&= index > (validPoints.at(-1)?.index ?? -1)
    validPoints.push(point)
  }
  if (isSorted) return validPoints
  return [...new Map(validPoints.map(point => [point.index, point])).values()].sort((a, b) => a.index - b.index)
}

function pointIndexesOf(points: readonly CachedPoint<unknown>[]): PointIndexes {
  const last = points.at(-1)
  return !last || last.index === points.length - 1 ? undefined : Uint32Array.from(points, ({ index }) => index)
}

/** Corrects a given number of points: it includes at least all points with values, and is not above the limit. */
function countPoints(count: number, pointIndexes: PointIndexes, length: number): number {
  const least = pointIndexes ? (pointIndexes.at(-1) ?? -1) + 1 : length
  return Math.max(Math.min(count, greatestIndex + 1), least)
}

interface CacheOptions {
  /** Number of points as given in a file, including gaps at the end. */
  readonly count?: number | undefined
  readonly formatCode?: string | undefined
}

const noFormats: ReadonlyMap<number, string> = new Map()

/** Numbers of a series, as they were last read from its cells. Immutable, so that copies share it. */
export class NumberCache {
  readonly formatCode: string | undefined
  /** Number of points including gaps. Gaps need no memory. */
  readonly count: number
  /** Existing numbers, in the order of their points. */
  readonly values: Float64Array
  /** Number formats of points that have their own, by point index. */
  readonly formats: ReadonlyMap<number, string>
  private readonly pointIndexes: PointIndexes

  constructor(
    values: Float64Array,
    { formatCode, count = 0 }: CacheOptions = {},
    pointIndexes?: PointIndexes,
    formats: ReadonlyMap<number, string> = noFormats,
  ) {
    this.formatCode = formatCode
    this.values = values
    this.pointIndexes = pointIndexes
    this.formats = formats
    this.count = countPoints(count, pointIndexes, values.length)
  }

  /** Creates a cache from the numbers of points 0, 1, 2 and so on. */
  static of(numbers: readonly (number | null | undefined)[], options: CacheOptions = {}): NumberCache {
    const cacheOptions = { count: numbers.length, ...options }
    if (numbers.every(isNumber)) return new NumberCache(Float64Array.from(numbers), cacheOptions)
    return NumberCache.from(
      numbers.flatMap((value, index) => (isNumber(value) ? [{ index, value }] : [])),
      cacheOptions,
    )
  }

  static from(points: Iterable<CachedPoint<number>>, options: CacheOptions = {}): NumberCache {
    const sorted = sortPoints(points).filter(({ value }) => Number.isFinite(value))
    const formats = new Map<number, string>()
    for (const { index, formatCode } of sorted) {
      if (formatCode !== undefined && formatCode !== options.formatCode) formats.set(index, formatCode)
    }
    const values = Float64Array.from(sorted, ({ value }) => value)
    return new NumberCache(values, options, pointIndexesOf(sorted), formats.size > 0 ? formats : undefined)
  }

  /** Returns the number of a point, or undefined for a gap. */
  at(index: number): number | undefined {
    return this.values[positionOf(this.pointIndexes, this.values.length, index)]
  }

  formatAt(index: number): string | undefined {
    return this.formats.get(index) ?? this.formatCode
  }

  /** Returns the same numbers with another common number format. Points with their own format keep it. */
  withFormat(formatCode: string): NumberCache {
    return new NumberCache(this.values, { formatCode, count: this.count }, this.pointIndexes, this.formats)
  }

  /** Returns a cache with another number at one point. If `value` is undefined, the point becomes a gap. */
  with(index: number, value: number | undefined): NumberCache {
    const points: CachedPoint<number>[] = []
    const add = (number: number, at: number): void =>
      void points.push({ index: at, value: number, formatCode: this.formats.get(at) })
    this.forEach((number, at) => at !== index && add(number, at))
    if (value !== undefined) add(value, index)
    return NumberCache.from(points, { formatCode: this.formatCode, count: this.count })
  }

  /** Calls `visit` for each point that has a value. */
  forEach(visit: (value: number, index: number) => void): void {
    const { values, pointIndexes } = this
    for (let position = 0; position < values.length; position++)
      visit(values[position] ?? 0, pointIndexes?.[position] ?? position)
  }

  isEqual(other: NumberCache): boolean {
    return (
      this.formatCode === other.formatCode &&
      this.count === other.count &&
      hasSameItems(this.values, other.values) &&
      hasSameItems(this.pointIndexes ?? [], other.pointIndexes ?? []) &&
      this.formats.size === other.formats.size &&
      [...this.formats].every(([index, format]) => other.formats.get(index) === format)
    )
  }
}

function isNumber(value: number | null | undefined): value is number {
  return Number.isFinite(value)
}

/** Texts of a series, such as its name or its categories. Immutable, so that copies share it. */
export class TextCache {
  /** Number of points including gaps. Gaps need no memory. */
  readonly count: number
  /** Existing texts, in the order of their points. */
  readonly texts: readonly string[]
  private readonly pointIndexes: PointIndexes

  constructor(texts: readonly string[], { count = 0 }: Pick<CacheOptions, 'count'> = {}, pointIndexes?: PointIndexes) {
    this.texts = texts
    this.pointIndexes = pointIndexes
    this.count = countPoints(count, pointIndexes, texts.length)
  }

  /** Creates a cache from the texts of points 0, 1, 2 and so on. */
  static of(...texts: readonly string[]): TextCache {
    return new TextCache(texts)
  }

  static from(points: Iterable<CachedPoint<string>>, options: Pick<CacheOptions, 'count'> = {}): TextCache {
    const sorted = sortPoints(points)
    return new TextCache(
      sorted.map(({ value }) => value),
      options,
      pointIndexesOf(sorted),
    )
  }

  /** Returns the text of a point, or undefined for a gap. */
  at(index: number): string | undefined {
    return this.texts[positionOf(this.pointIndexes, this.texts.length, index)]
  }

  /** Returns the texts of the first points. If there are fewer, the others are gaps. */
  first(count: number): TextCache {
    const points: CachedPoint<string>[] = []
    this.forEach((value, index) => index < count && points.push({ index, value }))
    return TextCache.from(points, { count })
  }

  /** Returns a copy of the cache with a different text at one point. */
  with(index: number, text: string): TextCache {
    const points: CachedPoint<string>[] = []
    this.forEach((value, at) => at !== index && points.push({ index: at, value }))
    return TextCache.from([...points, { index, value: text }], { count: this.count })
  }

  /** Calls `visit` for each point that has a text. */
  forEach(visit: (text: string, index: number) => void): void {
    this.texts.forEach((text, position) => visit(text, this.pointIndexes?.[position] ?? position))
  }

  isEqual(other: TextCache): boolean {
    return (
      this.count === other.count &&
      hasSameItems(this.texts, other.texts) &&
      hasSameItems(this.pointIndexes ?? [], other.pointIndexes ?? [])
    )
  }
}

/** Categories of a series: texts, numbers such as dates, or texts in several levels, with the innermost level first. */
export type CategoryCache = NumberCache | TextCache | readonly TextCache[]

/** Returns the levels of categories, with the innermost one first. */
export const levelsOf = (cache: CategoryCache): readonly (NumberCache | TextCache)[] =>
  cache instanceof NumberCache || cache instanceof TextCache ? [cache] : cache

export const haveSameDepth = (one: CategoryCache, other: CategoryCache): boolean =>
  levelsOf(one).length === levelsOf(other).length

// Kinds of record fields for the caches

/** Smallest stored size of a point, in bytes: its index and the length of an empty text. */
const leastPointSize = 8

class NumberCacheKind extends Kind<NumberCache> {
  write(stream: MemoryStream, cache: NumberCache): void {
    const { formatCode, count, values, formats } = cache
    stream.writeBool(formatCode !== undefined)
    if (formatCode !== undefined) stream.writeString(formatCode)
    stream.writeInt32(count)
    stream.writeInt32(values.length)
    cache.forEach((value, index) => {
      stream.writeInt32(index)
      stream.writeDouble(value)
    })
    stream.writeInt32(formats.size)
    for (const [index, format] of formats) {
      stream.writeInt32(index)
      stream.writeString(format)
    }
  }

  read(stream: BinaryStreamReader): NumberCache {
    const formatCode = stream.readBool() ? stream.readString() : undefined
    const count = stream.readUInt32()
    const numbers = readPoints(stream, () => stream.readDouble())
    const formats = new Map(readPoints(stream, () => stream.readString()).map(({ index, value }) => [index, value]))
    const points = numbers.map(point => ({ ...point, formatCode: formats.get(point.index) }))
    return NumberCache.from(points, { count, formatCode })
  }

  override isSame(a: NumberCache, b: NumberCache): boolean {
    return a.isEqual(b)
  }
}

class TextCacheKind extends Kind<TextCache> {
  write(stream: MemoryStream, cache: TextCache): void {
    stream.writeInt32(cache.count)
    stream.writeInt32(cache.texts.length)
    cache.forEach((text, index) => {
      stream.writeInt32(index)
      stream.writeString(text)
    })
  }

  read(stream: BinaryStreamReader): TextCache {
    const count = stream.readUInt32()
    return TextCache.from(
      readPoints(stream, () => stream.readString()),
      { count },
    )
  }

  override isSame(a: TextCache, b: TextCache): boolean {
    return a.isEqual(b)
  }
}

function readPoints<Value>(stream: BinaryStreamReader, read: () => Value): CachedPoint<Value>[] {
  const count = stream.available(stream.readUInt32() * leastPointSize) / leastPointSize
  const points: CachedPoint<Value>[] = []
  while (points.length < count && !stream.damaged) points.push({ index: stream.readUInt32(), value: read() })
  return points
}

export const numberCache = new NumberCacheKind()
export const textCache = new TextCacheKind()
const textLevels = list(textCache)

const CategoryKind = { numbers: 0, texts: 1, levels: 2 } as const

class CategoryCacheKind extends Kind<CategoryCache> {
  write(stream: MemoryStream, cache: CategoryCache): void {
    if (cache instanceof NumberCache) {
      stream.writeByte(CategoryKind.numbers)
      numberCache.write(stream, cache)
    } else if (cache instanceof TextCache) {
      stream.writeByte(CategoryKind.texts)
      textCache.write(stream, cache)
    } else {
      stream.writeByte(CategoryKind.levels)
      textLevels.write(stream, cache)
    }
  }

  read(stream: BinaryStreamReader): CategoryCache | undefined {
    const kind = stream.readByte()
    if (kind === CategoryKind.numbers) return numberCache.read(stream)
    return kind === CategoryKind.texts ? textCache.read(stream) : textLevels.read(stream)
  }

  override isSame(a: CategoryCache, b: CategoryCache): boolean {
    if (a instanceof NumberCache) return b instanceof NumberCache && a.isEqual(b)
    if (a instanceof TextCache) return b instanceof TextCache && a.isEqual(b)
    return !(b instanceof NumberCache || b instanceof TextCache) && textLevels.isSame(a, b)
  }
}

export const categoryCache = new CategoryCacheKind()
