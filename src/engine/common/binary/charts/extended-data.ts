/** Stores the numbers and names of extended charts, which files contain separately from the series. */
import { NumberFormatCache } from '../../../cell/format/numbers/number-format'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { childRecords, repeated } from '../../base/records/forms'
import { converted, enumeration, int32, Kind, list, record, string } from '../../base/records/records'
import { BinaryCommonWriter, type BodyReader, ReadResult } from '../../base/records/type-length-records'
import { DataDimension, FormulaDirection } from '../../charts/model/chart-codes'
import { CDataDimension, CExtendedData, CExtendedDataBlock } from '../../charts/model/parts/extended-parts'
import { CDataSource } from '../../charts/model/parts/records'
import { NumberCache, TextCache, type CachedPoint, type CategoryCache } from '../../charts/model/data/value-cache'
import { numbered } from '../stored-fields'
import { dataBlockNumbers, DataLevelRecord, dimensionNumbers, extendedDataNumbers } from './record-numbers'
import { readCache, ReadNumbers, readText, writeNumbers, writeTexts, writeUnread } from './value-points'

/** One level of the names or numbers of a chart. Only names can have several levels. */
interface DataLevel {
  readonly cache: NumberCache | TextCache
  readonly name: string | undefined
}

/**
 * Returns the numbers as texts, as the chart shows them. Files contain all category names as texts, including years and
 * dates.
 */
function textsOf(cache: NumberCache): TextCache {
  // The index of each point is kept, so a gap between numbers stays a gap between texts. A point
  // without a format of its own is formatted as "General", and the count is passed on, because it
  // can't be found from the points alone when the last ones are empty.
  const points: CachedPoint<string>[] = []
  cache.forEach((value, index) => {
    points.push({ index, value: NumberFormatCache.get(cache.formatAt(index) ?? 'General').formatToText(value) })
  })
  return TextCache.from(points, { count: cache.count })
}

/**
 * The records of a level don't tell whether its points are numbers or texts, so the flag has to.
 * It decides how points are read, and makes the writer turn numbers into texts where only texts
 * are expected.
 */
class LevelKind extends Kind<DataLevel> {
  private readonly holdsNumbers: boolean

  constructor(holdsNumbers: boolean) {
    super()
    this.holdsNumbers = holdsNumbers
  }

  write(stream: MemoryStream, { cache: original, name }: DataLevel): void {
    // The original is kept beside the converted cache, because `textsOf` builds a new one from
    // points and count only. What was left unread in the original has to be written from the
    // original.
    const cache = original instanceof NumberCache && !this.holdsNumbers ? textsOf(original) : original
    const writer = new BinaryCommonWriter(stream)
    writer.writeValue(DataLevelRecord.Count, int32, cache.count)
    if (cache instanceof NumberCache) {
      writeNumbers(stream, cache, DataLevelRecord.Point)
      writer.writeValue(DataLevelRecord.FormatCode, string, cache.formatCode)
    } else writeTexts(stream, cache, DataLevelRecord.Point)
    writer.writeValue(DataLevelRecord.Name, string, name)
    writeUnread(stream, original)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): DataLevel {
    const numbers = new ReadNumbers()
    const texts: CachedPoint<string>[] = []
    let count: number | undefined
    // Destructuring the empty array leaves both undefined until their records are found.
    let [formatCode, name]: (string | undefined)[] = []
    // Handles one record at a time, in whatever order the file has them. Types that aren't known
    // here are reported as such instead of being skipped silently.
    const read: BodyReader = (type, size) => {
      if (type === DataLevelRecord.Point) {
        if (this.holdsNumbers) numbers.add(stream)
        else texts.push(readText(stream))
      } else if (type === DataLevelRecord.Count) count = stream.readInt32()
      else if (type === DataLevelRecord.FormatCode) formatCode = stream.readStringBytes(size)
      else if (type === DataLevelRecord.Name) name = stream.readStringBytes(size)
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    }
    // This has to be a function, because points, count and format are only collected while `read`
    // handles the records. A cache built at this place would be empty.
    const create = (): NumberCache | TextCache =>
      this.holdsNumbers ? numbers.toCache({ count, formatCode }) : TextCache.from(texts, { count })
    return { cache: readCache(stream, length, read, create), name }
  }
}

const numberLevel = new LevelKind(true)
const textLevel = new LevelKind(false)

/**
 * The form in the file, with the formula and the levels side by side. The model holds both in a
 * `CDataSource` instead. Although the row names `numberLevel`, text levels are kept in it too, as
 * `dimensionOf` chooses the kind of level.
 */
class CStoredDimension extends record({
  type: CDataDimension.rows.type,
  f: string,
  dir: CDataDimension.rows.dir,
  levels: list(numberLevel),
}) {}

function levelsOf({ source, levelNames }: CDataDimension): readonly DataLevel[] {
  // A dimension without a source or without a cache gets no levels, though its formula is still
  // stored.
  const { cache = [] } = source ?? {}
  const caches = cache instanceof NumberCache || cache instanceof TextCache ? [cache] : cache
  // Names belong to caches by position. An empty name only fills a position in the model, so it
  // becomes undefined here: the names '' and 'City' give undefined and 'City'.
  return caches.map((level, i) => ({ cache: level, name: levelNames?.[i] || undefined }))
}

function cacheOf(levels: readonly DataLevel[]): CategoryCache | undefined {
  const [first, second] = levels
  // A single level gives its cache itself and no level gives undefined; a list is only made from
  // two levels on. All levels of a dimension are read by the same kind, so the filter can't shift
  // some of them against their names.
  return second ? levels.map(({ cache }) => cache).filter(cache => cache instanceof TextCache) : first?.cache
}

const dimensionOf = (level: Kind<DataLevel>): Kind<CDataDimension> =>
  converted<CDataDimension, CStoredDimension>(
    childRecords(
      CStoredDimension,
      numbered(dimensionNumbers, {
        type: enumeration(DataDimension),
        dir: enumeration(FormulaDirection),
        levels: repeated(level),
      }),
    ),
    dimension => {
      const { type, dir, source, unread } = dimension
      const stored = new CStoredDimension({ type, f: source?.f, dir, levels: levelsOf(dimension) })
      // Unread records are carried over by hand in both directions, because a new object is
      // created each time. Without this, they would be lost when the chart is saved again.
      return Object.assign(stored, unread && { unread })
    },
    ({ type, f, dir, levels = [], unread }) => {
      // Levels without a name get '' so that the positions still match the levels: undefined and
      // 'City' become '' and 'City'. If all names are empty, `levelNames` isn't set at all.
      // `levelsOf` does the reverse.
      const names = levels.map(({ name = '' }) => name)
      const dimension = new CDataDimension({
        type,
        dir,
        source: new CDataSource({ f, cache: cacheOf(levels) }),
        ...(names.some(name => name !== '') && { levelNames: names }),
      })
      return Object.assign(dimension, unread && { unread })
    },
  )

/**
 * Whether a level holds numbers follows from the record around it: those in `numDim` do, those in
 * `strDim` hold texts.
 */
export const extendedData = childRecords(
  CExtendedData,
  numbered(extendedDataNumbers, {
    data: repeated(
      childRecords(
        CExtendedDataBlock,
        numbered(dataBlockNumbers, { numDim: dimensionOf(numberLevel), strDim: dimensionOf(textLevel) }),
      ),
    ),
  }),
)
