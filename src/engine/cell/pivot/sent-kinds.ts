/** Serialises pivot tables and caches for other users, as XML followed by the formats to which it refers. */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { type FieldRecord, Kind } from '../../common/base/records/records'
import { builtInFormatCode, builtInFormatId } from '../format/numbers/format-codes'
import { SharedStrings } from '../model/cells/shared-strings'
import { PivotCacheDefinition } from './cache/pivot-cache'
import { PivotTable } from './table/pivot-table'
import { wholeCache, wholeTable } from './whole-records'
import { openPivotCache, openPivotTable, writePivotCache, writePivotTable } from './xml/pivot-parts'
import type { FileLists } from './xml/pivot-xml-reader'

export interface SentLists extends FileLists {
  write(stream: MemoryStream): void
}

interface SentFormats {
  /** Creates empty format lists for one pivot table or cache. */
  create(): SentLists
  read(stream: BinaryStreamReader): FileLists
}

/** Format lists with only the built-in number formats, used until others are registered. */
const builtInLists: FileLists = {
  numberFormat: id => builtInFormatCode(id),
  numberFormatId: code => builtInFormatId(code) ?? 0,
  format: () => undefined,
  indexOfFormat: () => 0,
}
let formats: SentFormats = { create: () => ({ ...builtInLists, write() {} }), read: () => builtInLists }

/**
 * Registers the code that writes and reads format lists. It belongs to the file format, which this folder can't import.
 */
export function registerSentFormats(sentFormats: SentFormats): void {
  formats = sentFormats
}

function writeXml(stream: MemoryStream, write: (lists: FileLists) => Uint8Array): void {
  const lists = formats.create()
  const xml = write(lists)
  stream.writeInt32(xml.length)
  stream.writeBytes(xml)
  lists.write(stream)
}

function readXml<Part>(stream: BinaryStreamReader, open: (xml: Uint8Array, lists: FileLists) => Part): Part {
  const xml = stream.readBytes(stream.available(stream.readUInt32()))
  return open(xml, formats.read(stream))
}

abstract class SentPart<Part extends FieldRecord> extends Kind<Part, Readonly<Part> | undefined> {
  private readonly type: new () => Part

  constructor(type: new () => Part) {
    super()
    this.type = type
  }

  override fromPlain(plain: unknown): Part | undefined {
    return plain instanceof this.type ? plain : undefined
  }

  override isSame(a: Part, b: Part): boolean {
    return a.isEqual(b)
  }

  override share(part: Part): Part {
    return part.share()
  }
}

class SentTable extends SentPart<PivotTable> {
  write(stream: MemoryStream, table: PivotTable): void {
    stream.writeString(table.id ?? '')
    stream.writeString(table.cache ?? '')
    writeXml(stream, lists => writePivotTable(wholeTable(table) ?? table, lists))
  }

  read(stream: BinaryStreamReader): PivotTable | undefined {
    const [id, cache] = [stream.readString(), stream.readString()]
    const pivotTable = readXml(stream, (xml, lists) => openPivotTable(xml, { lists, strings: new SharedStrings() }))
    return pivotTable?.late?.whole && Object.assign(pivotTable.late.whole.copy(), { id, cache })
  }
}

/**
 * Serialises a pivot cache without its records, because other users have the same source. A cache that is read has its
 * own list of texts until `withSourceRecords` is called.
 */
class SentCache extends SentPart<PivotCacheDefinition> {
  write(stream: MemoryStream, cache: PivotCacheDefinition): void {
    stream.writeString(cache.id ?? '')
    writeXml(stream, lists => writePivotCache(wholeCache(cache) ?? cache, lists))
  }

  read(stream: BinaryStreamReader): PivotCacheDefinition | undefined {
    const id = stream.readString()
    const open = (xml: Uint8Array, lists: FileLists) =>
      openPivotCache(xml, undefined, { lists, strings: new SharedStrings() })
    const whole = readXml(stream, open)?.late?.whole
    return whole && Object.assign(whole.copy(), { id })
  }
}

export const sentPivotTable = new SentTable(PivotTable)
export const sentPivotCache = new SentCache(PivotCacheDefinition)
