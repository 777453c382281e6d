/**
 * Pivot tables and caches as parts of a file. Opening reads little of them: most people never touch the pivot table that they look at.
 * What nobody has changed is written as the bytes that came.
 */
import { MemoryStream } from '../../../common/base/memory-stream'
import { writeXmlText } from '../../../common/base/package/xml-writer'
import type { FieldRecord } from '../../../common/base/records/records'
import type { SharedStrings } from '../../model/cells/shared-strings'
import { PivotCacheDefinition, PivotCacheRecords } from '../cache/pivot-cache'
import { withDefaults, type KeptMarkup, type LateDefinition } from '../table/own-kinds'
import { PivotTable } from '../table/pivot-table'
import { pivotCacheDefinition } from './cache-definition'
import { readRecords, writeRecords } from './cache-records'
import { cacheSource } from './cache-source'
import type { ElementForm } from './element-form'
import { type FileLists, PivotXmlReader } from './pivot-xml-reader'
import { pageFields, pivotLocation, pivotTableDefinition } from './table-definition'

/** What the XML of a file is read with. */
export interface OpenedFile {
  readonly lists: FileLists
  readonly strings: SharedStrings
}

const decoder = new TextDecoder()

const readerOf = (bytes: Uint8Array, { lists, strings }: OpenedFile): PivotXmlReader =>
  new PivotXmlReader(decoder.decode(bytes), lists, strings)

type Part = FieldRecord & { kept: KeptMarkup | undefined }

/** Undefined when the text is damaged. */
function readWhole<Record extends Part>(reader: PivotXmlReader, name: string, form: ElementForm<Record>) {
  if (!reader.begins(name)) return undefined
  const read = form.read(reader)
  while (!reader.stopped) reader.next()
  return reader.isComplete ? read.share() : undefined
}

/** The text with another element in the place of the first one of this name. */
function withElement(bytes: Uint8Array, file: OpenedFile, name: string, write: (stream: MemoryStream) => void) {
  const reader = readerOf(bytes, file)
  reader.next()
  const { depth } = reader
  while (reader.nextChild(depth) && reader.name !== name);
  const start = reader.elementStart
  const end = start + reader.takeElement().length
  const stream = new MemoryStream(bytes.length)
  writeXmlText(stream, reader.textBetween(0, start))
  write(stream)
  writeXmlText(stream, reader.textBetween(end, reader.length))
  return stream.getData()
}

// Tables

const tableName = 'pivotTableDefinition'

/** Undefined when the bytes are no pivot table, or one without cells. It has no `id` and no `cache` yet. */
export function openPivotTable(bytes: Uint8Array, file: OpenedFile): PivotTable | undefined {
  const reader = readerOf(bytes, file)
  if (!reader.begins(tableName)) return undefined
  const table = withDefaults(PivotTable)
  const { depth } = reader
  pivotTableDefinition.readAttributes(reader, table)
  if (!reader.nextChild(depth) || reader.name !== 'location') return undefined
  const location = pivotLocation.read(reader)
  if (!location.ref) return undefined
  table.location = location
  const pages = reader.at('pageFields')
  if (pages) pageFields.read?.(pages, table)
  let whole: { readonly table: Readonly<PivotTable> | undefined } | undefined
  const late: LateDefinition<PivotTable> = {
    get whole() {
      return (whole ??= { table: readWhole(readerOf(bytes, file), tableName, pivotTableDefinition) }).table
    },
    write(moved, lists) {
      if (!moved.location || moved.location.isEqual(location)) return bytes
      const { location: place } = moved
      return withElement(bytes, file, 'location', stream => pivotLocation.write({ stream, lists }, 'location', place))
    },
  }
  table.late = late
  return table
}

export function writePivotTable(table: Readonly<PivotTable>, lists: FileLists): Uint8Array {
  return table.late?.write(table, lists) ?? writePart(table, lists, tableName, pivotTableDefinition)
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

// Caches

const cacheName = 'pivotCacheDefinition'

/** The same for a cache, with its records if it has any. It has no `id` yet. */
export function openPivotCache(
  bytes: Uint8Array,
  recordBytes: Uint8Array | undefined,
  file: OpenedFile,
): PivotCacheDefinition | undefined {
  const reader = readerOf(bytes, file)
  if (!reader.begins(cacheName)) return undefined
  const cache = withDefaults(PivotCacheDefinition)
  const { depth } = reader
  pivotCacheDefinition.readAttributes(reader, cache)
  if (!reader.nextChild(depth) || reader.name !== 'cacheSource') return undefined
  const source = cacheSource.read(reader)
  cache.cacheSource = source
  let whole: { readonly cache: Readonly<PivotCacheDefinition> | undefined } | undefined
  const late: LateDefinition<PivotCacheDefinition> = {
    get whole() {
      return (whole ??= { cache: readWhole(readerOf(bytes, file), cacheName, pivotCacheDefinition) }).cache
    },
    write({ cacheSource: followed }, lists) {
      if (!followed || followed.isEqual(source)) return bytes
      return withElement(bytes, file, 'cacheSource', stream => {
        cacheSource.write({ stream, lists }, 'cacheSource', followed)
      })
    },
  }
  cache.late = late
  if (recordBytes) {
    const read = () => {
      const fields = late.whole?.cacheFields
      return (
        fields &&
        readRecords(
          readerOf(recordBytes, file),
          fields.map(({ databaseField }) => databaseField !== false),
        )
      )
    }
    cache.records = new PivotCacheRecords(read, recordBytes, countOfRecords(recordBytes))
  }
  return cache
}

/** As the start tag has it: reading them all takes long. */
function countOfRecords(bytes: Uint8Array): number {
  const start = decoder.decode(bytes.subarray(0, 4096))
  return Number(/<pivotCacheRecords\b[^>]*\scount="(\d{1,9})"/.exec(start)?.[1] ?? 0)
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
