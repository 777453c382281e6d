/**
 * Records of slicers, slicer caches and their drawings. Files refer to tables and sheets by number, the model by name
 * and id.
 */
import '../../../cell/pivot/slicer/pivot-slicers'
import {
  olapRecords,
  SlicedPivotTable,
  SlicerCacheInfo,
  SlicerInfo,
  TableSlicerCache,
  TabularData,
  TabularItem,
} from '../../../cell/pivot/slicer/slicer-records'
import { cachesInUse, findSlicerCache, freeSlicerName, isLostCache } from '../../../cell/pivot/slicer/slicer-registry'
import { SlicerShape } from '../../../cell/pivot/slicer/slicer-shape'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { attributeBlock, countedRecords } from '../../base/records/forms'
import { byte, bool, converted, int32, list, nested, record, string } from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { leavesOf } from '../../drawing/objects/shape/shape-group'
import { oneAttribute } from '../drawing/kind-records'
import { FrameContent, registerFrameContent } from '../drawing/frame-records'
import { copyFields } from '../stored-fields'
import { keptTablesOf } from './kept-pivot-tables'
import type { XlsyOpenContext } from './open-context'
import { sheetRecords, workbookRecords } from './record-kinds'
import { listEntry, SheetRecord, WorkbookRecord } from './record-numbers'
import type { XlsySaveContext } from './save-context'

// Lists that are stored with their count as an attribute

class Counted extends record({ count: int32, values: list(string) }) {}
/**
 * The items have their own class because they are records, whereas the values above are plain
 * strings.
 */
class CountedItems extends record({ count: int32, items: list(nested(TabularItem)) }) {}

const texts = countedRecords(oneAttribute(string))

/**
 * Turns a plain list into the stored form and back. The count is derived from the list on writing,
 * so `['(All)']` is stored with the count 1, and it is ignored on reading. A missing list is read
 * as an empty one.
 */
const hideList = converted(
  attributeBlock(Counted, { count: 0 }, { values: [0, texts] }),
  (values: readonly string[]) => new Counted({ count: values.length, values }),
  ({ values = [] }) => values,
)

/**
 * Works like `hideList`, with a record of up to three attributes for each item.
 */
const items = converted(
  attributeBlock(
    CountedItems,
    { count: 0 },
    {
      items: [0, countedRecords(attributeBlock(TabularItem, { x: 0, s: 1, nd: 2 }))],
    },
  ),
  (values: readonly TabularItem[]) => new CountedItems({ count: values.length, items: values }),
  ({ items: values = [] }) => values as readonly TabularItem[],
)

// Data

const tabular = attributeBlock(
  TabularData,
  { pivotCacheId: 0, sortOrder: 1, customListSort: 2, showMissing: 3, crossFilter: 4 },
  { items: [0, items] },
)

/**
 * The forms below are built from the inside out, from items over ranges to levels, since each one
 * needs the form of its contents. In each form the attributes and the nested records are numbered
 * separately, so both start at 0.
 */
const { OlapItem, OlapRange, OlapLevel, OlapSelection, OlapSelections, OlapData } = olapRecords
const olapItem = attributeBlock(OlapItem, { n: 0, c: 1, nd: 2 }, { parents: [0, texts] })
const olapRange = attributeBlock(OlapRange, { startItem: 0 }, { items: [0, countedRecords(olapItem)] })
const olapLevel = attributeBlock(
  OlapLevel,
  { uniqueName: 0, sourceCaption: 1, count: 2, sortOrder: 3, crossFilter: 4 },
  { ranges: [0, countedRecords(olapRange)] },
)
const olapSelection = attributeBlock(OlapSelection, { n: 0 }, { parents: [0, texts] })
const olapSelections = attributeBlock(OlapSelections, { count: 0 }, { selections: [0, countedRecords(olapSelection)] })
/**
 * The counts of levels and selections are ordinary fields here. They are saved as they were read,
 * not derived from the lists.
 */
const olap = attributeBlock(
  OlapData,
  { pivotCacheId: 0 },
  { levels: [0, countedRecords(olapLevel)], selections: [1, olapSelections] },
)

// Caches

// Copied cells refer to tables by name and to sheets by id, because the numbers are only valid in one file.

class StoredReference extends record({ sheet: int32, name: string, sheetId: string }) {}
/**
 * A table is named in one of two ways: by `table`, its number in the file, or by `tableName` in
 * copied cells.
 */
class StoredTableCache extends record({
  table: int32,
  tableName: string,
  column: string,
  sortOrder: byte,
  customListSort: bool,
  crossFilter: byte,
}) {}
/**
 * Holds the data of a cube or of an ordinary pivot table. Whether it is stored at all depends on
 * either being present.
 */
class StoredData extends record({ olap: nested(OlapData), tabular: nested(TabularData) }) {}
class StoredCache extends record({
  name: string,
  uid: string,
  sourceName: string,
  pivotTables: list(nested(StoredReference)),
  /** Further pivot tables. Files can list them under two numbers, with the same meaning. */
  morePivotTables: list(nested(StoredReference)),
  data: nested(StoredData),
  tableCache: nested(StoredTableCache),
  hideList: list(string),
}) {}

/**
 * One form serves both lists of pivot tables. An entry has a sheet number in a file and a sheet id
 * in copied cells.
 */
const references = countedRecords(attributeBlock(StoredReference, { sheet: 0, name: 1, sheetId: 2 }))

/**
 * These numbers are the file format: changing one makes existing files unreadable. The order of
 * the lines has no such meaning, which is why `tableName` can come last with the number 5.
 */
const storedCache = attributeBlock(
  StoredCache,
  { name: 0, uid: 1, sourceName: 2 },
  {
    pivotTables: [0, references],
    data: [1, attributeBlock(StoredData, {}, { olap: [0, olap], tabular: [1, tabular] })],
    morePivotTables: [2, references],
    tableCache: [
      3,
      attributeBlock(StoredTableCache, {
        table: 0,
        column: 1,
        sortOrder: 2,
        customListSort: 3,
        crossFilter: 4,
        tableName: 5,
      }),
    ],
    hideList: [4, hideList],
  },
)

/** Copies the fields that both records have, except the table, which is given. Returns `target`. */
function withTable<Target extends StoredTableCache | TableSlicerCache>(
  target: Target,
  { column, sortOrder, customListSort, crossFilter }: Readonly<StoredTableCache | TableSlicerCache>,
  table: Target['table'],
): Target {
  // The table has a different type in each record, a number in files and a name in the model, so
  // the caller translates it. `tableName` is not copied either.
  return Object.assign(target, { table, column, sortOrder, customListSort, crossFilter })
}

/**
 * Whether the pivot table that a slicer filters is in the workbook. The names of tables that couldn't be read are
 * unknown, so on a sheet with such tables any name counts.
 */
const isInWorkbook = (sheet: Worksheet, name: string | undefined): boolean =>
  sheet.pivotTables.some(table => table.name === name) || keptTablesOf(sheet).length > 0

/**
 * Builds one of two forms. With a selection it uses names and sheet ids, which remain valid in
 * another workbook. Otherwise it uses the numbers that the save context gave to sheets and tables.
 */
function toStored(
  cache: Readonly<SlicerCacheInfo>,
  { workbook, sheetIds, tableIds, selection }: XlsySaveContext,
): StoredCache {
  const { name, uid, sourceName, pivotTables, tableCache, olap: olapData, tabular: tabularData } = cache
  const references = pivotTables?.flatMap(({ sheetId = '', name: tableName }) => {
    // Copied references aren't checked against the workbook, so they can also name a table that
    // was deleted.
    if (selection) return new StoredReference({ sheetId, name: tableName })
    const sheet = workbook.sheetsById.get(sheetId)
    // A reference is dropped if its sheet is gone, has no number, or no longer has the table. This
    // is how a slicer of a deleted pivot table ends up without references in the file.
    const number = sheet && isInWorkbook(sheet, tableName) ? sheetIds.get(sheet) : undefined
    // Compared with undefined because 0 could be a number too. An empty array makes `flatMap`
    // leave the entry out.
    return number === undefined ? [] : new StoredReference({ sheet: number, name: tableName })
  })
  const data = new StoredData({ olap: olapData, tabular: tabularData })
  // In copied cells the number stays undefined, and the name is set two lines below instead.
  const table = selection ? undefined : tableIds.get(tableCache?.table ?? '')
  const storedTable = tableCache && withTable(new StoredTableCache(), tableCache, table)
  if (storedTable && selection) storedTable.tableName = tableCache.table
  // Empty parts are passed as undefined. A cache whose references were all dropped is therefore
  // opened without a list of pivot tables.
  return new StoredCache({
    name,
    uid,
    sourceName,
    hideList: cache.hideList,
    pivotTables: references && references.length > 0 ? references : undefined,
    data: data.isEmpty() ? undefined : data,
    tableCache: storedTable,
  })
}

/**
 * Reverses `toStored` for both forms. It needs the sheets and tables of the file, so it may only
 * run once the sheets are read.
 */
function fromStored(stored: Readonly<StoredCache>, context: XlsyOpenContext): SlicerCacheInfo {
  const { name, uid, sourceName, data, tableCache } = stored
  // The two lists mean the same, so they become one, which is also why `toStored` fills only the
  // first.
  const references = [...(stored.pivotTables ?? []), ...(stored.morePivotTables ?? [])]
  // A name from copied cells takes precedence. Without it the number is looked up, and if that
  // finds nothing, the table stays undefined.
  const table = tableCache?.tableName ?? context.tablesByFileId.get(tableCache?.table ?? -1)?.name
  return new SlicerCacheInfo({
    name,
    uid,
    sourceName,
    tabular: data?.tabular,
    olap: data?.olap,
    hideList: stored.hideList,
    pivotTables:
      references.length === 0
        ? undefined
        : references.flatMap(({ sheet = -1, name: tableName, sheetId = context.sheetsByFileId.get(sheet)?.id }) => {
            // A stored id is used as it is, and only without one does the sheet number count. For
            // example, `{ sheet: 2, name: 'A' }` gets the id of the sheet that has the number 2 in
            // this file. A reference that leads to no sheet is left out.
            return sheetId === undefined ? [] : new SlicedPivotTable({ sheetId, name: tableName })
          }),
    tableCache: tableCache && withTable(new TableSlicerCache(), tableCache, table),
  })
}

/** Adds the caches to the workbook. If several have the same name, only the first is added. */
function addCaches(workbook: Workbook, caches: readonly Readonly<StoredCache>[], context: XlsyOpenContext): void {
  for (const cache of caches) {
    // The check runs against the workbook in each round, so it sees both the caches it had before
    // and those just added. A pasted slicer thus uses an existing cache of the same name.
    if (findSlicerCache(workbook, cache.name)) continue
    workbook.slicerCaches = [...workbook.slicerCaches, fromStored(cache, context).share()]
  }
}

/** Record numbers of slicer caches: for pivot tables and for tables. */
const CacheType = { pivot: 0, table: 1 } as const

workbookRecords.register(WorkbookRecord.SlicerCaches, {
  write(workbook, context) {
    const { stream } = context
    const writer = new BinaryCommonWriter(stream)
    // Caches that `cachesInUse` doesn't return are not saved.
    for (const cache of cachesInUse(workbook)) {
      const type = cache.tableCache ? CacheType.table : CacheType.pivot
      writer.writeItem(type, () => storedCache.write(stream, toStored(cache, context)))
    }
  },
  read(workbook, context) {
    // Copied slicers bring their caches along themselves, so this record matters only for whole
    // documents.
    if (context.purpose !== 'document') return
    const stored: StoredCache[] = []
    // The type can be ignored, because a cache contains its own table data if it belongs to a
    // table.
    new BinaryCommonReader(context.stream).readRecords(context.stream.bytesLeft, (_type, length) => {
      stored.push(storedCache.read(context.stream, length))
      return ReadResult.ReadOk
    })
    // The caches refer to sheets and tables by number, which can't be resolved yet. Names are
    // handed out afterwards, when the slicers and drawings of the sheets are there to be compared.
    context.whenSheetsAreRead(() => {
      addCaches(workbook, stored, context)
      giveFreeNames(workbook)
    })
  },
})

// Slicers

/** A slicer in a file. In copied cells it contains its cache instead of the cache's name. */
class StoredSlicer extends record({ ...SlicerInfo.rows, ownCache: nested(StoredCache) }) {}

/**
 * The attributes follow the fields of the slicer. The nested cache is used only in copied cells,
 * and otherwise `cache` holds its name.
 */
const storedSlicer = attributeBlock(
  StoredSlicer,
  {
    name: 0,
    uid: 1,
    cache: 2,
    caption: 3,
    startItem: 4,
    columnCount: 5,
    showCaption: 6,
    level: 7,
    style: 8,
    lockedPosition: 9,
    rowHeight: 10,
  },
  { ownCache: [0, storedCache] },
)

/** Returns the slicers whose panels are selected, either alone or with their group. */
function copiedSlicers({ drawings, slicers }: Worksheet): readonly Readonly<SlicerInfo>[] {
  const panels = drawings.list.flatMap(each => leavesOf(each).filter(({ selected }) => selected || each.selected))
  // Panels and slicers are connected by name. Several selected panels of one slicer still copy it
  // once, because the slicers are filtered rather than the panels.
  const names = new Set(panels.map(({ props }) => props.slicerName))
  return slicers.filter(({ name }) => names.has(name))
}

sheetRecords.register(SheetRecord.Slicers, {
  isCopied: true,
  write(sheet, context) {
    const { stream, workbook, selection } = context
    const writer = new BinaryCommonWriter(stream)
    for (const slicer of selection ? copiedSlicers(sheet) : sheet.slicers) {
      const cache = findSlicerCache(workbook, slicer.cache)
      // A slicer is left out if its cache exists but is lost. If there is no cache with its name
      // at all, it is saved with that name.
      if (cache && isLostCache(workbook, cache)) continue
      const stored = copyFields(StoredSlicer, slicer)
      // The name is cleared because the whole cache takes its place. If no cache was found, the
      // name stays as the only hint.
      if (selection && cache) Object.assign(stored, { cache: undefined, ownCache: toStored(cache, context) })
      writer.writeItem(listEntry, () => storedSlicer.write(stream, stored))
    }
  },
  read(sheet, context) {
    const { stream, purpose } = context
    // Returns before the list is assigned, so the slicers of the sheet remain as they are.
    if (purpose === 'data') return
    const slicers: Readonly<SlicerInfo>[] = []
    new BinaryCommonReader(stream).readRecords(stream.bytesLeft, (type, length) => {
      if (type !== listEntry) return ReadResult.ReadUnknown
      const stored = storedSlicer.read(stream, length)
      const slicer = copyFields(SlicerInfo, stored)
      const { ownCache } = stored
      if (ownCache) {
        // Brings the slicer back to the usual form, in which it only names its cache. The cache
        // itself is added later, since its references need the sheets.
        slicer.cache = ownCache.name
        context.whenSheetsAreRead(() => addCaches(sheet.workbook, [ownCache], context))
      }
      slicers.push(slicer.share())
      return ReadResult.ReadOk
    })
    sheet.slicers = slicers
  },
})

/** Renames slicers that have the same name as an earlier one, together with the drawings that belong to them. */
function giveFreeNames(workbook: Workbook): void {
  // Maps each original name to the names that its slicers got, in the order of the sheets and
  // slicers. Two slicers called Region give `['Region', 'Region 1']`.
  const known = new Map<string | undefined, (string | undefined)[]>()
  const usedNames = new Set<string>()
  for (const sheet of workbook.sheets) {
    sheet.slicers = sheet.slicers.map(slicer => {
      const { name } = slicer
      const names = known.get(name) ?? []
      known.set(name, names)
      // The first slicer with a name keeps it. Later ones get a free name, which must also differ
      // from the names already handed out in this run.
      const freeName = names.length === 0 ? name : freeSlicerName(workbook, name ?? '', usedNames)
      names.push(freeName)
      if (freeName !== undefined) usedNames.add(freeName)
      // Slicers are shared and must not be changed in place, so a renamed one is a new copy.
      return freeName === name ? slicer : Object.assign(slicer.copy(), { name: freeName }).share()
    })
  }
  // If each name occurs once, no slicer was renamed and the drawings can stay as they are.
  if ([...known.values()].every(({ length }) => length === 1)) return
  const drawings = workbook.sheets.flatMap(sheet => sheet.drawings.list)
  for (const drawing of drawings.flatMap(leavesOf)) {
    const names = drawing.kind === 'slicer' ? known.get(drawing.props.slicerName) : undefined
    // Panels take the names in their own order, and the last name is never removed. With
    // `['Region', 'Region 1']` the first panel gets Region, the second Region 1, and a third would
    // get Region 1 too.
    const newName = names && (names.length > 1 ? names.shift() : names[0])
    if (newName !== undefined) drawingFields.slicerName.put(drawing, newName)
  }
}

// Drawings

class FrameBody extends record({ name: string }) {}
const frameBody = attributeBlock(FrameBody, { name: 0 })

/**
 * Both types of frame hold the same content and create the same shape, and only the type number
 * tells them apart. On writing, the cache decides: a panel whose cache has table data is one on a
 * table. A panel without a cache counts as one of a pivot table.
 */
function registerSlicerFrame(type: number, isOnTable: boolean): void {
  registerFrameContent(type, {
    create: () => new SlicerShape(),
    isHeldBy: drawing => drawing instanceof SlicerShape && (drawing.cache?.tableCache !== undefined) === isOnTable,
    write: ({ stream }, { props }) => frameBody.write(stream, new FrameBody({ name: props.slicerName })),
    read({ stream }, _drawing, props) {
      // Only the name is stored in the frame. The panel finds its slicer and cache through it, so
      // a name changed by `giveFreeNames` has to be changed in the panel as well.
      props.slicerName = frameBody.read(stream).name
    },
  })
}

registerSlicerFrame(FrameContent.PivotSlicer, false)
registerSlicerFrame(FrameContent.TableSlicer, true)
