/** JSON formats for the data of series: names, categories and values. */
import { int32, type Kind, type PlainObject } from '../../base/records/records'
import { CDataSource, textSource } from '../../charts/model/parts/records'
import { NumberCache, TextCache, type CachedPoint, type CategoryCache } from '../../charts/model/data/value-cache'
import { isObject, jsonValue, asList, asText } from '../json-forms'

/**
 * Element names for each kind of data: for a reference with its cache, for the cache, and for values without a
 * reference.
 */
const elements = {
  numbers: ['numRef', 'numCache', 'numLit'],
  texts: ['strRef', 'strCache', 'strLit'],
  levels: ['multiLvlStrRef', 'multiLvlStrCache', 'multiLvlStrLit'],
} as const
const kinds = ['numbers', 'texts', 'levels'] as const
type SourceKind = (typeof kinds)[number]

function kindOf(cache: CategoryCache | undefined): SourceKind {
  if (cache instanceof NumberCache) return 'numbers'
  return cache === undefined || cache instanceof TextCache ? 'texts' : 'levels'
}

// Writing

function writeTexts(cache: TextCache): readonly PlainObject[] {
  const points: PlainObject[] = []
  cache.forEach((v, idx) => points.push({ idx, v }))
  return points
}

function writeCache(cache: CategoryCache): PlainObject {
  if (cache instanceof TextCache) return { ptCount: cache.count, pt: writeTexts(cache) }
  if (!(cache instanceof NumberCache)) {
    const ptCount = Math.max(0, ...cache.map(({ count }) => count))
    return { ptCount, lvl: cache.map(level => ({ pt: writeTexts(level) })) }
  }
  const pt: PlainObject[] = []
  cache.forEach((v, idx) => pt.push({ idx, v, formatCode: cache.formats.get(idx) }))
  return { formatCode: cache.formatCode, ptCount: cache.count, pt }
}

// Reading

function readPoints<Value>(plain: unknown, valueOf: (plainValue: unknown) => Value | undefined): CachedPoint<Value>[] {
  return asList(plain).flatMap(point => {
    if (!isObject(point)) return []
    const [index, value] = [int32.fromPlain(point.idx), valueOf(point.v)]
    if (index === undefined || value === undefined) return []
    return { index, value, formatCode: asText(point.formatCode) }
  })
}

const asNumber = (plain: unknown): number | undefined => (typeof plain === 'number' ? plain : undefined)

function readCache(kind: SourceKind, plain: unknown): CategoryCache | undefined {
  if (!isObject(plain)) return undefined
  const count = int32.fromPlain(plain.ptCount)
  if (kind === 'texts') return TextCache.from(readPoints(plain.pt, asText), { count })
  if (kind === 'levels') {
    return asList(plain.lvl).map(level =>
      TextCache.from(readPoints(isObject(level) ? level.pt : undefined, asText), { count }),
    )
  }
  return NumberCache.from(readPoints(plain.pt, asNumber), { count, formatCode: asText(plain.formatCode) })
}

/** Data of a series: a reference to cells with the values that were last read there, or only values. */
export const data: Kind<CDataSource> = jsonValue<CDataSource>(
  ({ f, cache }) => {
    const [reference, cached, literal] = elements[kindOf(cache)]
    if (f === undefined) return { [literal]: writeCache(cache ?? TextCache.of()) }
    return { [reference]: { f, [cached]: cache && writeCache(cache) } }
  },
  plain => {
    if (!isObject(plain)) return undefined
    for (const kind of kinds) {
      const [reference, cached, literal] = elements[kind]
      const plainReference = plain[reference]
      if (isObject(plainReference))
        return new CDataSource({ f: asText(plainReference.f), cache: readCache(kind, plainReference[cached]) })
      if (plain[literal]) return new CDataSource({ cache: readCache(kind, plain[literal]) })
    }
    return undefined
  },
)

/** A reference to a cell with a single text, such as a title, and the text that was last read there. */
export const source: Kind<CDataSource> = jsonValue<CDataSource>(
  ({ f, cache }) => ({ f, strCache: cache && writeCache(cache) }),
  plain =>
    isObject(plain) ? new CDataSource({ f: asText(plain.f), cache: readCache('texts', plain.strCache) }) : undefined,
)

/** The name of a series, as a text or as a reference to a cell. */
export const name: Kind<CDataSource> = jsonValue<CDataSource>(
  dataSource => (dataSource.f === undefined ? { v: dataSource.text } : { strRef: source.toPlain(dataSource) }),
  plain => {
    if (!isObject(plain)) return undefined
    const text = asText(plain.v)
    return text === undefined ? source.fromPlain(plain.strRef) : textSource(text)
  },
)
