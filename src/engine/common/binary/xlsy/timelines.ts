import {
  Timeline,
  TimelineCache,
  TimelinePivotFilter,
  TimelinePivotTable,
  TimelineRange,
  TimelineState,
} from '../../../cell/model/timelines'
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
import { numbered } from './stored-fields'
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

workbookRecords.register(WorkbookRecord.TimelineCaches, {
  write(workbook, { stream, differentialFormats }) {
    timelineCaches(differentialFormats).write(stream, workbook.timelineCaches)
  },
  read(workbook, { stream, differentialFormats }) {
    workbook.timelineCaches = timelineCaches(differentialFormats).read(stream) ?? []
  },
})
