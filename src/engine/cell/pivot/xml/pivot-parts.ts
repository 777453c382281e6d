/**
 * Reads and writes pivot tables and caches as parts of a file. When a file is opened, only the start of each part is
 * read, because most pivot tables are never changed. Unchanged parts are written back as the original bytes.
 */
import { MemoryStream } from '../../../common/base/memory-stream'
import { decodeXmlText } from '../../../common/base/package/xml-sax-parser'
import { writeXmlText } from '../../../common/base/package/xml-writer'
import type { FieldRecord } from '../../../common/base/records/records'
import type { SharedStrings } from '../../model/cells/shared-strings'
import { PivotCacheDefinition, PivotCacheRecords } from '../cache/pivot-cache'
import type { KeptMarkup, LateDefinition } from '../table/own-kinds'
import { PivotTable } from '../table/pivot-table'
import { pivotCacheDefinition } from './cache-definition'
import { readRecords, writeRecords } from './cache-records'
import { cacheSource } from './cache-source'
import type { ElementForm } from './element-form'
import { type FileLists, PivotXmlReader } from './pivot-xml-reader'
import { pageFields, pivotLocation, pivotTableDefinition } from './table-definition'

/** Lists of the file to which the XML refers. */
export interface OpenedFile {
  readonly lists: FileLists
  readonly strings: SharedStrings
}

const decoder = new TextDecoder()

const readerOf = (bytes: Uint8Array, { lists, strings }: OpenedFile): PivotXmlReader =>
  new PivotXmlReader(withoutPrefix(decoder.decode(bytes)), lists, strings)

/** Removes the prefix that some programs write before all element names, as in "x:pivotTableDefinition". */
function withoutPrefix(markup: string): string {
  const [, prefix] = /^(?:<\?[^>]*>)?\s*<(\w+):pivot\w+\s(?![^>]*\sxmlns=)/.exec(markup) ?? []
  if (prefix === undefined) return markup
  return markup.replaceAll(`<${prefix}:`, '<').replaceAll(`</${prefix}:`, '</').replace(`xmlns:${prefix}=`, 'xmlns=')
}

/** Number of bytes at the start of a part that normally contain the data needed when a file is opened. */
const headLength = 4096

/** Reads data at the start of a part, from its first bytes if these are enough. */
function readHead<Result>(
  bytes: Uint8Array,
  file: OpenedFile,
  read: (reader: PivotXmlReader) => Result | undefined,
): Result | undefined {
  const reader = readerOf(bytes.subarray(0, headLength), file)
  const found = read(reader)
  if (bytes.length <= headLength || (found !== undefined && !reader.stopped)) return found
  return read(readerOf(bytes, file))
}

type Part = FieldRecord & { keptMarkup: KeptMarkup | undefined }

/** An element that can change although the rest of its part hasn't been read. */
interface HeadElement<Record, Child> {
  readonly name: string
  readonly form: ElementForm<Child & Part>
  /** The element as it is in the file. */
  readonly first: Readonly<Child>
  of(record: Readonly<Record>): Readonly<Child> | undefined
}

function lateDefinition<Record extends Part, Child extends Part>(
  bytes: Uint8Array,
  file: OpenedFile,
  rootName: string,
  form: ElementForm<Record>,
  head: HeadElement<Record, Child>,
): LateDefinition<Record> {
  let definition: { readonly whole: Readonly<Record> | undefined } | undefined
  return {
    get whole() {
      return (definition ??= { whole: readWhole(readerOf(bytes, file), rootName, form) }).whole
    },
    write(record, lists) {
      const child = head.of(record)
      if (!child || child.isEqual(head.first)) return bytes
      return withElement(readerOf(bytes, file), head.name, stream =>
        head.form.write({ stream, lists }, head.name, child),
      )
    },
  }
}

/** Reads a complete part, or returns undefined if its XML is damaged. */
function readWhole<Record extends Part>(
  reader: PivotXmlReader,
  name: string,
  form: ElementForm<Record>,
): Readonly<Record> | undefined {
  if (!reader.begins(name)) return undefined
  const record = form.read(reader)
  while (!reader.stopped) reader.next()
  return reader.isComplete ? record.share() : undefined
}

/** Returns the markup with the first element of this name replaced. */
function withElement(reader: PivotXmlReader, name: string, write: (stream: MemoryStream) => void): Uint8Array {
  reader.next()
  const { depth } = reader
  while (reader.nextChild(depth) && reader.name !== name);
  const start = reader.elementStart
  const end = start + reader.readElement().length
  const stream = new MemoryStream(reader.length)
  writeXmlText(stream, reader.textBetween(0, start))
  write(stream)
  writeXmlText(stream, reader.textBetween(end, reader.length))
  return stream.getData()
}

function writePart<Record extends Part>(
  part: Readonly<Record>,
  lists: FileLists,
  name: string,
  form: ElementForm<Record>,
): Uint8Array {
  const stream = new MemoryStream()
  writeXmlText(stream, '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n')
  form.write({ stream, lists }, name, part)
  return stream.getData()
}

// Pivot tables

const tableName = 'pivotTableDefinition'
/**
 * Attributes that are read when a file is opened: the name, the number of the cache, and those that determine the
 * positions of the page fields. Reading all attributes would take as long as opening the rest of the file.
 */
const headNames: ReadonlySet<string> = new Set(['name', 'cacheId', 'pageWrap', 'pageOverThenDown'])
const headFields = new Map(
  PivotTable.fields.filter(({ name }) => headNames.has(name)).map(field => [field.name, field]),
)

/**
 * Opens a pivot table without `id` and `cache`, which the caller must set. Returns undefined if the bytes aren't a
 * pivot table or it has no range.
 */
export function openPivotTable(bytes: Uint8Array, file: OpenedFile): PivotTable | undefined {
  const table = readHead(bytes, file, reader => {
    if (!reader.begins(tableName)) return undefined
    const { depth } = reader
    const attributes = reader.readAttributes()
    const tableHead = new PivotTable()
    for (const [name, field] of headFields) {
      const text = attributes.get(name)
      if (text !== undefined) field.set(tableHead, field.kind.fromPlain(decodeXmlText(text)))
    }
    if (reader.nextChild(depth) && reader.name === 'location') tableHead.location = pivotLocation.read(reader)
    return tableHead.location?.ref && tableHead
  })
  const { location } = table ?? {}
  if (!table || !location) return undefined
  if (location.rowPageCount) {
    // Page fields come after all row and column items, so they aren't in the first bytes.
    const pages = readerOf(bytes, file).at('pageFields')
    if (pages) pageFields.read?.(pages, table)
  }
  const head = {
    name: 'location',
    form: pivotLocation,
    first: location,
    of: (moved: Readonly<PivotTable>) => moved.location,
  }
  table.late = lateDefinition(bytes, file, tableName, pivotTableDefinition, head)
  return table
}

export function writePivotTable(table: Readonly<PivotTable>, lists: FileLists): Uint8Array {
  return table.late?.write(table, lists) ?? writePart(table, lists, tableName, pivotTableDefinition)
}

// Pivot caches

const cacheName = 'pivotCacheDefinition'

/**
 * Opens a pivot cache without its `id`, which the caller must set. Its records are optional. Returns undefined if the
 * bytes aren't a pivot cache or it has no source.
 */
export function openPivotCache(
  bytes: Uint8Array,
  recordBytes: Uint8Array | undefined,
  file: OpenedFile,
): PivotCacheDefinition | undefined {
  const cache = readHead(bytes, file, reader => {
    if (!reader.begins(cacheName)) return undefined
    const { depth } = reader
    const cacheHead = new PivotCacheDefinition()
    if (reader.nextChild(depth) && reader.name === 'cacheSource') cacheHead.cacheSource = cacheSource.read(reader)
    return cacheHead.cacheSource && cacheHead
  })
  if (!cache?.cacheSource) return undefined
  const head = {
    name: 'cacheSource',
    form: cacheSource,
    first: cache.cacheSource,
    of: (followed: Readonly<PivotCacheDefinition>) => followed.cacheSource,
  }
  const late = lateDefinition(bytes, file, cacheName, pivotCacheDefinition, head)
  cache.late = late
  if (recordBytes) {
    const read = () => {
      const hasColumn = late.whole?.cacheFields?.map(({ databaseField }) => databaseField !== false)
      return hasColumn && readRecords(readerOf(recordBytes, file), hasColumn)
    }
    cache.records = new PivotCacheRecords(read, recordBytes, countOfRecords(recordBytes))
  }
  return cache
}

/** Returns the number of records according to the start tag, because reading all records would take long. */
function countOfRecords(bytes: Uint8Array): number {
  const start = decoder.decode(bytes.subarray(0, headLength))
  return Number(/<(?:\w+:)?pivotCacheRecords\b[^>]*\scount="(\d{1,9})"/.exec(start)?.[1] ?? 0)
}

export function writePivotCache(cache: Readonly<PivotCacheDefinition>, lists: FileLists): Uint8Array {
  return cache.late?.write(cache, lists) ?? writePart(cache, lists, cacheName, pivotCacheDefinition)
}

export function writePivotRecords(records: PivotCacheRecords, lists: FileLists): Uint8Array {
  if (records.bytes) return records.bytes
  const stream = new MemoryStream()
  writeRecords({ stream, lists }, records)
  return stream.getData()
}
