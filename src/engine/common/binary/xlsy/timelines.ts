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
import { storedListField, sheetRecords, workbookRecords } from './record-kinds'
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

sheetRecords.register(SheetRecord.Timelines, storedListField('timelines', timelines))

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

/** Sheets by their ids in the file that was read. Timelines still refer to the sheets of pivot tables by these ids. */
const sheetsByReadId = new WeakMap<Workbook, ReadonlyMap<number, Worksheet>>()

/** Returns the current name of a pivot table that the file calls `nameInFile`, or undefined if it was deleted. */
type FindPivotName = (sheet: Worksheet, nameInFile: string) => string | undefined
let findPivotName: FindPivotName = (_sheet, name) => name

/** Sets the function that finds the current name of a pivot table. Called by the module that reads pivot tables. */
export function registerPivotNames(find: FindPivotName): void {
  findPivotName = find
}

/**
 * Returns the timeline cache with the sheet ids and pivot table names of the file that is being written. Deleted pivot
 * tables are left out.
 */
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
