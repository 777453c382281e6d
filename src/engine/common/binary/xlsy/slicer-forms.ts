/** Slicers, their caches, and the frames of their drawings. Files number tables and sheets; the model knows these by names and ids. */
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
import { attributeBlock, countedRecords, type Form } from '../../base/records/forms'
import { byte, bool, converted, int32, list, nested, record, string } from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { CShapeGroup } from '../../drawing/objects/shape-group'
import { oneAttribute } from '../drawing/kind-records'
import { FrameContent, registerFrameContent } from '../drawing/frame-records'
import type { XlsyOpenContext } from './open-context'
import { sheetRecords, workbookRecords } from './record-kinds'
import { listEntry, SheetRecord, WorkbookRecord } from './record-numbers'
import type { XlsySaveContext } from './save-context'

// Lists with their count in front, as an attribute

class Counted extends record({ count: int32, values: list(string) }) {}
class CountedItems extends record({ count: int32, items: list(nested(TabularItem)) }) {}

const texts = countedRecords(oneAttribute(string))

const hideList = converted(
  attributeBlock(Counted, { count: 0 }, { values: [0, texts] }),
  (values: readonly string[]) => new Counted({ count: values.length, values }),
  ({ values = [] }) => values,
)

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
const olap = attributeBlock(
  OlapData,
  { pivotCacheId: 0 },
  { levels: [0, countedRecords(olapLevel)], selections: [1, olapSelections] },
)

// Caches

class StoredReference extends record({ sheet: int32, name: string }) {}
class StoredTableCache extends record({
  table: int32,
  column: string,
  sortOrder: byte,
  customListSort: bool,
  crossFilter: byte,
}) {}
class StoredData extends record({ olap: nested(OlapData), tabular: nested(TabularData) }) {}
class StoredCache extends record({
  name: string,
  uid: string,
  sourceName: string,
  pivotTables: list(nested(StoredReference)),
  /** Under another number, for the same. */
  morePivotTables: list(nested(StoredReference)),
  data: nested(StoredData),
  tableCache: nested(StoredTableCache),
  hideList: list(string),
}) {}

const references = countedRecords(attributeBlock(StoredReference, { sheet: 0, name: 1 }))

const storedCache = attributeBlock(
  StoredCache,
  { name: 0, uid: 1, sourceName: 2 },
  {
    pivotTables: [0, references],
    data: [1, attributeBlock(StoredData, {}, { olap: [0, olap], tabular: [1, tabular] })],
    morePivotTables: [2, references],
    tableCache: [
      3,
      attributeBlock(StoredTableCache, { table: 0, column: 1, sortOrder: 2, customListSort: 3, crossFilter: 4 }),
    ],
    hideList: [4, hideList],
  },
)

/** What both records have under the same names, beside the table. */
function withTable<Target extends StoredTableCache | TableSlicerCache>(
  target: Target,
  { column, sortOrder, customListSort, crossFilter }: Readonly<StoredTableCache | TableSlicerCache>,
  table: Target['table'],
): Target {
  return Object.assign(target, { table, column, sortOrder, customListSort, crossFilter })
}

function toStored(cache: Readonly<SlicerCacheInfo>, { workbook, sheetIds, tableIds }: XlsySaveContext): StoredCache {
  const { name, uid, sourceName, pivotTables, tableCache, olap: olapData, tabular: tabularData } = cache
  const references = pivotTables?.flatMap(({ sheetId = '', name: tableName }) => {
    const sheet = sheetIds.get(workbook.sheetsById.get(sheetId)!)
    return sheet === undefined ? [] : new StoredReference({ sheet, name: tableName })
  })
  const data = new StoredData({ olap: olapData, tabular: tabularData })
  return new StoredCache({
    ...{ name, uid, sourceName, hideList: cache.hideList },
    pivotTables: references && references.length > 0 ? references : undefined,
    data: data.isEmpty() ? undefined : data,
    tableCache: tableCache && withTable(new StoredTableCache(), tableCache, tableIds.get(tableCache.table ?? '')),
  })
}

function fromStored(stored: Readonly<StoredCache>, context: XlsyOpenContext): SlicerCacheInfo {
  const { name, uid, sourceName, data, tableCache } = stored
  const references = [...(stored.pivotTables ?? []), ...(stored.morePivotTables ?? [])]
  const table = context.tablesByFileId.get(tableCache?.table ?? -1)?.name
  return new SlicerCacheInfo({
    ...{ name, uid, sourceName, tabular: data?.tabular, olap: data?.olap, hideList: stored.hideList },
    pivotTables:
      references.length === 0
        ? undefined
        : references.flatMap(({ sheet = -1, name: tableName }) => {
            const sheetId = context.sheetsByFileId.get(sheet)?.id
            return sheetId === undefined ? [] : new SlicedPivotTable({ sheetId, name: tableName })
          }),
    tableCache: tableCache && withTable(new TableSlicerCache(), tableCache, table),
  })
}

/** Files have one type for caches of pivot tables, and one for those of tables. */
const CacheType = { pivot: 0, table: 1 } as const

workbookRecords.register(WorkbookRecord.SlicerCaches, {
  write(workbook, context) {
    const { stream } = context
    const writer = new BinaryCommonWriter(stream)
    for (const cache of cachesInUse(workbook)) {
      const type = cache.tableCache ? CacheType.table : CacheType.pivot
      writer.writeItem(type, () => storedCache.write(stream, toStored(cache, context)))
    }
  },
  read(workbook, context) {
    if (context.purpose !== 'document') return
    const stored: StoredCache[] = []
    new BinaryCommonReader(context.stream).readRecords(context.stream.left, (_type, length) => {
      stored.push(storedCache.read(context.stream, length))
      return ReadResult.ReadOk
    })
    context.whenSheetsAreRead(() => {
      const names = new Set<string | undefined>()
      workbook.slicerCaches = stored.flatMap(cache => {
        if (names.has(cache.name)) return []
        names.add(cache.name)
        return fromStored(cache, context).share()
      })
      giveFreeNames(workbook)
    })
  },
})

// Slicers

const storedSlicer: Form<SlicerInfo> = attributeBlock(SlicerInfo, {
  ...{ name: 0, uid: 1, cache: 2, caption: 3, startItem: 4, columnCount: 5 },
  ...{ showCaption: 6, level: 7, style: 8, lockedPosition: 9, rowHeight: 10 },
})

sheetRecords.register(SheetRecord.Slicers, {
  write({ slicers, workbook }, { stream }) {
    const writer = new BinaryCommonWriter(stream)
    for (const slicer of slicers) {
      const cache = findSlicerCache(workbook, slicer.cache)
      if (cache && isLostCache(workbook, cache)) continue
      writer.writeItem(listEntry, () => storedSlicer.write(stream, slicer.copy()))
    }
  },
  read(sheet, context) {
    if (context.purpose !== 'document') return
    const slicers: Readonly<SlicerInfo>[] = []
    new BinaryCommonReader(context.stream).readRecords(context.stream.left, (type, length) => {
      if (type !== listEntry) return ReadResult.ReadUnknown
      slicers.push(storedSlicer.read(context.stream, length).share())
      return ReadResult.ReadOk
    })
    sheet.slicers = slicers
  },
})

/** Of two slicers with one name, the second one gets a free one, and so does the drawing that comes second with it. */
function giveFreeNames(workbook: Workbook): void {
  const known = new Map<string | undefined, (string | undefined)[]>()
  const taken = new Set<string>()
  for (const sheet of workbook.sheets) {
    sheet.slicers = sheet.slicers.map(slicer => {
      const { name } = slicer
      const names = known.get(name) ?? []
      known.set(name, names)
      const own = names.length === 0 ? name : freeSlicerName(workbook, name ?? '', taken)
      names.push(own)
      if (own !== undefined) taken.add(own)
      return own === name ? slicer : Object.assign(slicer.copy(), { name: own }).share()
    })
  }
  if ([...known.values()].every(({ length }) => length === 1)) return
  const drawings = workbook.sheets.flatMap(sheet => sheet.drawings.list)
  for (const drawing of drawings.flatMap(each => (each instanceof CShapeGroup ? each.allDrawings : each))) {
    const names = drawing.kind === 'slicer' ? known.get(drawing.props.slicerName) : undefined
    const own = names && (names.length > 1 ? names.shift() : names[0])
    if (own !== undefined) drawingFields.slicerName.put(drawing, own)
  }
}

// Drawings

class FrameBody extends record({ name: string }) {}
const frameBody = attributeBlock(FrameBody, { name: 0 })

function registerSlicerFrame(type: number, isOnTable: boolean): void {
  registerFrameContent(type, {
    create: () => new SlicerShape(),
    isHeldBy: drawing => drawing instanceof SlicerShape && (drawing.cache?.tableCache !== undefined) === isOnTable,
    write: ({ stream }, { props }) => frameBody.write(stream, new FrameBody({ name: props.slicerName })),
    read({ stream }, _drawing, props) {
      props.slicerName = frameBody.read(stream).name
    },
  })
}

registerSlicerFrame(FrameContent.PivotSlicer, false)
registerSlicerFrame(FrameContent.TableSlicer, true)
