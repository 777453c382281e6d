/**
 * Records of pivot tables and their caches, which files store as XML. A table that can't be read is saved again
 * unchanged, and its cells are ordinary cells.
 */
import '../../../cell/pivot/edits/opened-tables'
import '../../../cell/pivot/pivot-followers'
import { numberPivotCachesForSave } from '../../../cell/model/book/workbook-drawings'
import type { CellRectangle } from '../../../cell/model/cell-rectangle'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { followSource } from '../../../cell/pivot/cache/source'
import { registerSentFormats } from '../../../cell/pivot/sent-kinds'
import { ownCells } from '../../../cell/pivot/table/page-cells'
import type { PivotTable } from '../../../cell/pivot/table/pivot-table'
import {
  type OpenedFile,
  openPivotCache,
  openPivotTable,
  writePivotCache,
  writePivotRecords,
  writePivotTable,
} from '../../../cell/pivot/xml/pivot-parts'
import type { FileLists } from '../../../cell/pivot/xml/pivot-xml-reader'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { recordList, recordsOf } from '../../base/records/forms'
import { int32, Kind, record } from '../../base/records/records'
import { DifferentialFormats } from './differential-formats'
import { keepTables, type KeptTable, keptTablesOf } from './kept-pivot-tables'
import type { XlsyOpenContext } from './open-context'
import { sheetRecords, workbookRecords } from './record-kinds'
import { listEntry, pivotCacheNumbers, pivotTableNumbers, SheetRecord, WorkbookRecord } from './record-numbers'
import type { XlsySaveContext } from './save-context'
import { NumberFormatTable } from './style-registry'
import { readFormatLists, writeFormatLists } from './styles-table'
import { registerPivotNames } from './timelines'

/**
 * File format of a text that is kept as its UTF-8 bytes. The text that is read is a view of the stream's data, not a
 * copy.
 */
class TextOfPart extends Kind<Uint8Array> {
  write(stream: MemoryStream, text: Uint8Array): void {
    stream.writeBytes(text)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): Uint8Array {
    const { data, pos } = stream
    stream.skip(stream.available(length))
    return data.subarray(pos, stream.pos)
  }
}

const textOfPart = new TextOfPart()

/**
 * Returns a reader for the rest of the stream. The bytes are copied so that the file's memory can be freed, unless they
 * are more than a third of the file: copying them would take longer than everything else.
 */
function bodyOf({ stream }: XlsyOpenContext): BinaryStreamReader {
  const { data, pos, bytesLeft } = stream
  return new BinaryStreamReader(
    bytesLeft * 3 > data.length ? data.subarray(pos, pos + bytesLeft) : stream.readBytes(bytesLeft),
  )
}

class StoredPivotCache extends record({
  /** Number by which pivot tables of the same file refer to the cache. */
  number: int32,
  definition: textOfPart,
  records: textOfPart,
}) {}

class StoredPivotTable extends record({ cacheNumber: int32, definition: textOfPart }) {}

const storedCaches = recordsOf(listEntry, recordList(StoredPivotCache, pivotCacheNumbers))
const storedTables = recordsOf(listEntry, recordList(StoredPivotTable, pivotTableNumbers))

const listsOf = (numberFormats: NumberFormatTable, differentialFormats: DifferentialFormats): FileLists => ({
  numberFormat: id => numberFormats.getCode(id),
  numberFormatId: code => numberFormats.getId(code),
  format: index => differentialFormats.get(index),
  indexOfFormat: format => differentialFormats.add(format),
})

registerSentFormats({
  create() {
    const [numberFormats, differentialFormats] = [new NumberFormatTable(), new DifferentialFormats()]
    const lists = listsOf(numberFormats, differentialFormats)
    return { ...lists, write: stream => writeFormatLists(stream, numberFormats, differentialFormats) }
  },
  read(stream) {
    const [numberFormats, differentialFormats] = [new NumberFormatTable(), new DifferentialFormats()]
    readFormatLists(stream, numberFormats, differentialFormats)
    return listsOf(numberFormats, differentialFormats)
  },
})

/** Pivot tables and caches of the file that a workbook was opened from. The workbook gives its caches new ids. */
class FilePivots {
  /** Ids of the caches, by their numbers in the file. */
  readonly cacheIds = new Map<number, string>()
  /** Ids of all caches of the file. Can be more than `cacheIds` has, because a damaged file can use a number twice. */
  readonly ids = new Set<string>()
  /** Caches that can't be read, by their ids. */
  readonly keptCaches = new Map<string, StoredPivotCache>()
  /** Ids of the pivot tables on each sheet, by their names in the file. */
  readonly tableIds = new Map<Worksheet, ReadonlyMap<string | undefined, string | undefined>>()

  newCacheId(number: number): string {
    const id = objectRegistry.newId()
    this.cacheIds.set(number, id)
    this.ids.add(id)
    return id
  }
}

const files = new WeakMap<Workbook, FilePivots>()

registerPivotNames((sheet, name) => {
  const id = files.get(sheet.workbook)?.tableIds.get(sheet)?.get(name)
  return id === undefined ? name : sheet.pivotTables.find(table => table.id === id)?.name
})

function fileOf(workbook: Workbook): FilePivots {
  let file = files.get(workbook)
  if (!file) files.set(workbook, (file = new FilePivots()))
  return file
}

/** Numbers of the caches in the payload that is being written, by their ids. */
const savedNumbers = new WeakMap<XlsySaveContext, ReadonlyMap<string, number>>()

/**
 * Returns the number of each cache in the payload, by its id. Caches of the file that are no longer used are left out,
 * because they still contain the data of deleted pivot tables.
 */
function numbersOf(context: XlsySaveContext): ReadonlyMap<string, number> {
  const known = savedNumbers.get(context)
  if (known) return known
  const { workbook } = context
  const numbers = new Map<string, number>()
  numberPivotCachesForSave(workbook, numbers)
  const { ids, keptCaches } = fileOf(workbook)
  const cachesOfKeptTables = new Set(workbook.sheets.flatMap(keptTablesOf).map(({ cacheId }) => cacheId))
  // Timelines can refer to a cache without any pivot table.
  const keepsAll = workbook.timelineCaches.length > 0
  for (const id of ids) {
    if (!numbers.has(id) && (keepsAll || keptCaches.has(id) || cachesOfKeptTables.has(id)))
      numbers.set(id, numbers.size)
  }
  savedNumbers.set(context, numbers)
  return numbers
}

workbookRecords.register(WorkbookRecord.PivotCaches, {
  write(workbook, context) {
    const lists = listsOf(context.styles.numberFormats, context.differentialFormats)
    const { keptCaches } = fileOf(workbook)
    const stored = [...numbersOf(context)].flatMap(([id, number]) => {
      const keptCache = keptCaches.get(id)
      if (keptCache) return Object.assign(keptCache.copy(), { number })
      const cache = workbook.pivotCaches.get(id)
      if (!cache) return []
      const definition = writePivotCache(cache, lists)
      const records = cache.records && writePivotRecords(cache.records, lists)
      return new StoredPivotCache({ number, definition, records })
    })
    if (stored.length > 0) storedCaches.write(context.stream, stored)
  },
  read(workbook, context) {
    if (context.purpose !== 'document') return
    context.keepsLists = true
    const file = openedFile(context)
    const pivots = fileOf(workbook)
    for (const stored of storedCaches.read(bodyOf(context)) ?? []) {
      const { number = pivots.ids.size, definition, records } = stored
      const id = pivots.newCacheId(number)
      const cache = definition && openPivotCache(definition, records, file)
      if (cache) workbook.pivotCaches.set(id, Object.assign(cache, { id }).share())
      else pivots.keptCaches.set(id, stored)
    }
    context.whenSheetsAreRead(() => {
      for (const cache of workbook.pivotCaches.values()) followSource(workbook, cache)
    })
  },
})

const openedFile = ({ workbook, numberFormats, differentialFormats }: XlsyOpenContext): OpenedFile => ({
  lists: listsOf(numberFormats, differentialFormats),
  strings: workbook.sharedStrings,
})

sheetRecords.register(SheetRecord.PivotTables, {
  write(sheet, context) {
    const { styles, differentialFormats, stream } = context
    const numbers = numbersOf(context)
    const lists = listsOf(styles.numberFormats, differentialFormats)
    const tables = sheet.pivotTables.map(table => ({
      cacheId: table.cache ?? '',
      definition: writePivotTable(table, lists),
    }))
    const stored = [...tables, ...keptTablesOf(sheet)].map(
      ({ cacheId, definition }) => new StoredPivotTable({ cacheNumber: numbers.get(cacheId), definition }),
    )
    if (stored.length > 0) storedTables.write(stream, stored)
  },
  read(sheet, context) {
    if (context.purpose !== 'document') return
    const { workbook } = sheet
    const file = openedFile(context)
    const pivots = fileOf(workbook)
    const tables: Readonly<PivotTable>[] = []
    const keptTables: KeptTable[] = []
    const areas: CellRectangle[] = []
    for (const { cacheNumber = -1, definition } of storedTables.read(bodyOf(context)) ?? []) {
      if (!definition) continue
      // A table whose cache is missing keeps a cache number that no other cache gets.
      const cacheId = pivots.cacheIds.get(cacheNumber) ?? pivots.newCacheId(cacheNumber)
      const table = workbook.pivotCaches.has(cacheId) ? openPivotTable(definition, file) : undefined
      const cells = table ? ownCells(table) : []
      if (table && cells.length > 0 && !areas.some(area => cells.some(each => each.intersects(area)))) {
        areas.push(...cells)
        tables.push(Object.assign(table, { id: objectRegistry.newId(), cache: cacheId }).share())
      } else {
        keptTables.push({ cacheId, definition })
      }
    }
    sheet.pivotTables = tables
    pivots.tableIds.set(sheet, new Map(tables.map(({ name, id }) => [name, id])))
    if (keptTables.length > 0) keepTables(sheet, keptTables)
  },
})
