import {
  Timeline,
  TimelineCache,
  TimelinePivotFilter,
  TimelinePivotTable,
  TimelineRange,
  TimelineState,
} from '../../../cell/model/timelines'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { propertyList, recordList, recordsOf } from '../../base/records/forms'
import type { Kind } from '../../base/records/records'
import type { DifferentialFormats } from './differential-formats'
import { heldList, sheetRecords, workbookRecords } from './record-kinds'
import {
  listEntry,
  SheetRecord,
  timelineCacheNumbers,
  timelineNumbers,
  timelinePivotFilterNumbers,
  timelinePivotTableNumbers,
  timelineRangeNumbers,
  timelineStateNumbers,
  WorkbookRecord,
} from './record-numbers'
import type { XlsySaveContext } from './save-context'
import { numbered } from '../stored-fields'
import { filterForms } from './tables-and-filters'

const timelines = recordsOf(listEntry, propertyList(Timeline, timelineNumbers))

sheetRecords.register(SheetRecord.Timelines, heldList('timelines', timelines))

const range = propertyList(TimelineRange, timelineRangeNumbers)
const state = recordList(TimelineState, numbered(timelineStateNumbers, { selection: range, bounds: range }))
const pivotTables = recordsOf(listEntry, recordList(TimelinePivotTable, timelinePivotTableNumbers))

function timelineCaches(dxfs: DifferentialFormats): Kind<readonly TimelineCache[]> {
  const { autoFilter } = filterForms(dxfs)
  const pivotFilter = recordList(TimelinePivotFilter, numbered(timelinePivotFilterNumbers, { autoFilter }))
  return recordsOf(
    listEntry,
    recordList(TimelineCache, numbered(timelineCacheNumbers, { pivotTables, pivotFilter, state })),
  )
}

/** By the numbers that the file gave them, which pivot tables of timelines still have. */
const sheetsByReadId = new WeakMap<Workbook, ReadonlyMap<number, Worksheet>>()

/** What a pivot table of the file is called now; undefined when it is gone. */
type FindPivotName = (sheet: Worksheet, nameInFile: string) => string | undefined
let findPivotName: FindPivotName = (_sheet, name) => name

/** Whoever reads pivot tables knows what became of them. */
export function registerPivotNames(find: FindPivotName): void {
  findPivotName = find
}

/** Each save numbers the sheets anew. A pivot table whose sheet is gone has gone with it. */
function withSheetIds(cache: Readonly<TimelineCache>, { workbook, sheetIds }: XlsySaveContext): TimelineCache {
  const next = cache.copy()
  next.pivotTables = cache.pivotTables?.flatMap(table => {
    const sheet = sheetsByReadId.get(workbook)?.get(table.tabId ?? 0)
    if (!sheet) return table
    const tabId = sheetIds.get(sheet)
    const name = findPivotName(sheet, table.name ?? '')
    return tabId === undefined || name === undefined ? [] : Object.assign(table.copy(), { tabId, name })
  })
  return next
}

workbookRecords.register(WorkbookRecord.TimelineCaches, {
  write(workbook, context) {
    const stored = workbook.timelineCaches.map(cache => withSheetIds(cache, context))
    timelineCaches(context.differentialFormats).write(context.stream, stored)
  },
  read(workbook, { stream, differentialFormats, sheetsByFileId }) {
    sheetsByReadId.set(workbook, sheetsByFileId)
    workbook.timelineCaches = timelineCaches(differentialFormats).read(stream) ?? []
  },
})
