/** Stores the data of series: names, categories and numbers. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { childRecords } from '../../base/records/forms'
import { converted, Kind, string } from '../../base/records/records'
import {
  BinaryCommonReader,
  BinaryCommonWriter,
  type BodyReader,
  ReadResult,
} from '../../base/records/type-length-records'
import { CDataSource, textSource } from '../../charts/model/parts/records'
import { NumberCache, TextCache, type CachedPoint, type CategoryCache } from '../../charts/model/data/value-cache'
import { intElement } from './chart-kinds'
import {
  CategoryRecord,
  extendedTextNumbers,
  levelPoint,
  LevelsRecord,
  NumbersRecord,
  numberReferenceNumbers,
  SeriesTextRecord,
  textReferenceNumbers,
  TextsRecord,
  ValueRecord,
} from './record-numbers'
import { numbered } from '../stored-fields'
import { readCache, ReadNumbers, readText, writeNumbers, writeTexts, writeUnread } from './value-points'

// Caches

class StoredNumbers extends Kind<CategoryCache> {
  /**
   * The three kinds of stored cache share one type, so each has to check what it is given. A cache
   * of another kind writes nothing at all.
   */
  write(stream: MemoryStream, cache: CategoryCache): void {
    if (!(cache instanceof NumberCache)) return
    const writer = new BinaryCommonWriter(stream)
    writer.writeValue(NumbersRecord.FormatCode, string, cache.formatCode)
    // The count is stored by itself because lists may have gaps: points at 1 and 4 do not tell
    // that the list has 9 places.
    writer.writeValue(NumbersRecord.Count, intElement, cache.count)
    writeNumbers(stream, cache, NumbersRecord.Point)
    // Records that were not understood when the cache was read go behind the known ones.
    writeUnread(stream, cache)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): NumberCache {
    const numbers = new ReadNumbers()
    let [formatCode, count]: [string | undefined, number | undefined] = [undefined, undefined]
    // Types without a branch are reported as unknown instead of being treated as errors, which
    // lets `readCache` keep them for the next write.
    const read: BodyReader = (type, size) => {
      if (type === NumbersRecord.Point) numbers.add(stream)
      else if (type === NumbersRecord.FormatCode) formatCode = stream.readStringBytes(size)
      else if (type === NumbersRecord.Count) count = intElement.read(stream)
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    }
    // The cache is only built once the records have been read, because format and count apply to
    // the whole list and may come after its points.
    return readCache(stream, length, read, () => numbers.toCache({ formatCode, count }))
  }
}

/**
 * Works like the numbers, but without a format code.
 */
class StoredTexts extends Kind<CategoryCache> {
  write(stream: MemoryStream, cache: CategoryCache): void {
    if (!(cache instanceof TextCache)) return
    new BinaryCommonWriter(stream).writeValue(TextsRecord.Count, intElement, cache.count)
    writeTexts(stream, cache, TextsRecord.Point)
    writeUnread(stream, cache)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): TextCache {
    const points: CachedPoint<string>[] = []
    let count: number | undefined
    const read: BodyReader = type => {
      if (type === TextsRecord.Point) points.push(readText(stream))
      else if (type === TextsRecord.Count) count = intElement.read(stream)
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    }
    return readCache(stream, length, read, () => TextCache.from(points, { count }))
  }
}

/**
 * Stores categories with several levels. All levels share a single count, and the record of a
 * level contains only its points.
 */
class StoredLevels extends Kind<CategoryCache> {
  write(stream: MemoryStream, cache: CategoryCache): void {
    if (cache instanceof NumberCache || cache instanceof TextCache) return
    const writer = new BinaryCommonWriter(stream)
    // Levels with counts of 2 and 1 are stored with 2. The 0 covers an empty list, for which the
    // maximum would otherwise be minus infinity.
    writer.writeValue(LevelsRecord.Count, intElement, Math.max(0, ...cache.map(({ count }) => count)))
    for (const level of cache) writer.writeItem(LevelsRecord.Level, () => writeTexts(stream, level, levelPoint))
    writeUnread(stream, cache)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): readonly TextCache[] {
    const levels: CachedPoint<string>[][] = []
    let count: number | undefined
    const read: BodyReader = (type, size) => {
      if (type === LevelsRecord.Count) count = intElement.read(stream)
      else if (type === LevelsRecord.Level) {
        const points: CachedPoint<string>[] = []
        // The list is added before its points are read, so a level without points still takes its
        // place and the order of the levels is kept.
        levels.push(points)
        // The result of the inner reader is passed on, so a failure inside a level also reaches
        // the outer reader.
        return new BinaryCommonReader(stream).readRecords(size, pointType => {
          if (pointType !== levelPoint) return ReadResult.ReadUnknown
          points.push(readText(stream))
          return ReadResult.ReadOk
        })
      } else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    }
    // Every level receives the common count, wherever the count stood among the records.
    return readCache(stream, length, read, () => levels.map(points => TextCache.from(points, { count })))
  }
}

/**
 * Used for a source without a cache. It is a text cache, so `StoredNumbers` writes no records for
 * it, and the list of numbers stays empty.
 */
const noPoints = TextCache.of()
const storedNumbers = new StoredNumbers()
const storedTexts = new StoredTexts()
const storedLevels = new StoredLevels()

// References

const numberReference = childRecords(CDataSource, numbered(numberReferenceNumbers, { cache: storedNumbers }))
/** Reference to the cell of a series name or of a text in a title. */
export const textReference = childRecords(CDataSource, numbered(textReferenceNumbers, { cache: storedTexts }))
/**
 * Has the same record numbers as a reference to texts and differs only in how the cache is stored.
 */
const levelReference = childRecords(CDataSource, numbered(textReferenceNumbers, { cache: storedLevels }))

/** A form in which a source can be stored, with its record type. */
interface SourceForm {
  readonly type: number
  readonly form: Kind<CDataSource>
}

/** Stores a source without a reference as its cached values only. */
const alone = (cache: Kind<CategoryCache>): Kind<CDataSource> =>
  converted<CDataSource, CategoryCache>(
    cache,
    source => source.cache ?? noPoints,
    points => new CDataSource({ cache: points }),
  )

/** A record that contains a source in exactly one of several forms. */
class SourceKind extends Kind<CDataSource> {
  private readonly forms: readonly SourceForm[]
  /**
   * Returns the record type for a source. It has to be one of the types in `forms`, since
   * otherwise nothing is written.
   */
  private readonly choose: (source: CDataSource) => number

  constructor(forms: readonly SourceForm[], choose: (source: CDataSource) => number) {
    super()
    this.forms = forms
    this.choose = choose
  }

  write(stream: MemoryStream, source: CDataSource): void {
    const chosen = this.choose(source)
    const found = this.forms.find(({ type }) => type === chosen)
    if (found) new BinaryCommonWriter(stream).writeValue(chosen, found.form, source)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CDataSource | undefined {
    let source: CDataSource | undefined
    new BinaryCommonReader(stream).readRecords(length, (type, size) => {
      const found = this.forms.find(form => form.type === type)
      // Only the first form that yields a source counts. A further one is treated like an unknown
      // record, even if its type is known.
      if (!found || source) return ReadResult.ReadUnknown
      // The surrounding reader has already consumed the length, so the form is read without one
      // and gets the size instead.
      source = found.form.withoutLength.read(stream, size)
      return ReadResult.ReadOk
    })
    // Stays undefined if the record contains none of the forms.
    return source
  }
}

/**
 * Several levels are a plain array, whereas a single list of numbers or texts is an object of its
 * own class.
 */
const isLevels = ({ cache }: CDataSource): boolean => Array.isArray(cache)

/** Categories, or the horizontal values of a scatter chart. */
export const categorySource: Kind<CDataSource> = new SourceKind(
  [
    { type: CategoryRecord.LevelReference, form: levelReference },
    { type: CategoryRecord.NumberReference, form: numberReference },
    { type: CategoryRecord.Numbers, form: alone(storedNumbers) },
    { type: CategoryRecord.TextReference, form: textReference },
    { type: CategoryRecord.Texts, form: alone(storedTexts) },
  ],
  source => {
    // Levels come first because they have just one form, which is used even without a reference.
    // After that, the reference and the kind of values decide: 'A1:A9' with numbers gives a number
    // reference, and texts without a reference give plain texts.
    if (isLevels(source)) return CategoryRecord.LevelReference
    if (source.f === undefined) return source.numbers ? CategoryRecord.Numbers : CategoryRecord.Texts
    return source.numbers ? CategoryRecord.NumberReference : CategoryRecord.TextReference
  },
)

/**
 * Values have no form for texts. If the cache holds texts, the record is still written as numbers,
 * but without any points.
 */
export const valueSource: Kind<CDataSource> = new SourceKind(
  [
    { type: ValueRecord.NumberReference, form: numberReference },
    { type: ValueRecord.Numbers, form: alone(storedNumbers) },
  ],
  ({ f }) => (f === undefined ? ValueRecord.Numbers : ValueRecord.NumberReference),
)

/** The name of a series, as a text or as a reference. */
export const nameSource: Kind<CDataSource> = new SourceKind(
  [
    { type: SeriesTextRecord.TextReference, form: textReference },
    { type: SeriesTextRecord.Text, form: converted<CDataSource, string>(string, ({ text = '' }) => text, textSource) },
  ],
  ({ f }) => (f === undefined ? SeriesTextRecord.Text : SeriesTextRecord.TextReference),
)

/** The name of a series in an extended chart. */
export const extendedName = childRecords(
  CDataSource,
  numbered(extendedTextNumbers, {
    cache: converted<CategoryCache, string>(
      string,
      cache => (cache instanceof TextCache ? (cache.at(0) ?? '') : ''),
      text => TextCache.of(text),
    ),
  }),
)
