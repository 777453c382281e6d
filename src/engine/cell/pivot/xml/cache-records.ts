/** Reads and writes the records of a pivot cache. */
import { writeXmlText } from '../../../common/base/package/xml-writer'
import type { PivotCacheRecords, RecordColumns } from '../cache/pivot-cache'
import { PivotCacheRecordStore } from '../cache/record-store'
import { partNamespaces, type PivotXmlWriter } from './element-form'
import type { PivotXmlReader } from './pivot-xml-reader'
import { MarkupBuffer, readValue } from './value-elements'

interface FoundRecords {
  readonly columns: RecordColumns
  readonly rest: string
}

/**
 * Reads the records, or returns undefined if the XML is damaged. `hasColumn` tells for each field of the cache whether
 * the records contain it.
 */
export function readRecords(reader: PivotXmlReader, hasColumn: readonly boolean[]): FoundRecords | undefined {
  if (!reader.begins('pivotCacheRecords')) return undefined
  const { depth } = reader
  const count = Math.min(Number(reader.readAttributes().get('count') ?? 0) || 0, reader.length)
  const columns = hasColumn.map(has => (has ? new PivotCacheRecordStore(reader.strings, count) : undefined))
  const filled = columns.filter(column => column !== undefined)
  let rest = ''
  while (reader.nextChild(depth)) {
    if (reader.name !== 'r') {
      rest += reader.readElement()
      continue
    }
    let field = 0
    while (reader.nextChild(depth + 1)) {
      const column = filled[field]
      if (column && readValue(reader, column)) field++
    }
    // The missing fields of a short record have no value.
    for (; field < filled.length; field++) filled[field]!.addMissing()
  }
  while (!reader.stopped) reader.next()
  return reader.isComplete ? { columns, rest } : undefined
}

export function writeRecords(writer: PivotXmlWriter, records: PivotCacheRecords): void {
  const { stream } = writer
  const { columns = [], count, rest } = records
  writeXmlText(stream, '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n')
  writeXmlText(stream, `<pivotCacheRecords ${partNamespaces}${count > 0 ? ` count="${count}"` : ''}>`)
  const buffer = new MarkupBuffer(writer)
  const filled = columns.filter(column => column !== undefined)
  for (let index = 0; index < count; index++) {
    buffer.add('<r>')
    for (const column of filled) buffer.addValue(column.get(index))
    buffer.add('</r>')
  }
  buffer.flush()
  writeXmlText(stream, `${rest}</pivotCacheRecords>`)
}
