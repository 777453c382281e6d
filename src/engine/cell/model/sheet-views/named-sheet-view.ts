import type { MemoryStream } from '../../../common/base/memory-stream'
import { list, nested, record, string, uint32 } from '../../../common/base/records/records'
import { writeOptional } from '../../../common/drawing/format/field-kinds'
import { differentialFormat } from '../../format/format-records'
import { FilterColumn } from '../filters/filter-column'
import { SortCondition } from '../filters/sort-state'
import { rectangle } from '../rectangle-kinds'

const rowFields = { colId: uint32, id: string } as const

/** What one column of the filtered range shows. */
export class NsvColumnFilter extends record(
  { ...rowFields, filter: nested(FilterColumn), dxfs: list(differentialFormat) },
  'flags',
) {}

export class NsvSortRule extends record({ ...rowFields, sortCondition: nested(SortCondition) }, 'flags') {}

const columnFilters = list(nested(NsvColumnFilter))
const sortRules = list(nested(NsvSortRule))

/** The filters and sort orders of a range or a table. */
export class NamedSheetViewFilter extends record({
  filterId: string,
  ref: rectangle,
  /** Of the table that has the filter. Ids are dealt anew at every save. */
  tableId: uint32,
  columnFilters,
  sortRules,
  /** By which others find the table. */
  tableName: string,
}) {
  /** For the history: the lists first, each with its length. */
  writeHistory(stream: MemoryStream): void {
    columnFilters.write(stream, this.columnFilters ?? [])
    sortRules.write(stream, this.sortRules ?? [])
    stream.writeString(this.filterId ?? '')
    writeOptional(stream, rectangle, this.ref)
    writeOptional(stream, string, this.tableName)
    writeOptional(stream, uint32, this.tableId)
  }
}

/** A view of a sheet that users can come back to: what is filtered, and how it is sorted. */
export class NamedSheetView extends record({
  name: string,
  /** In the file; it stays when the view gets another name. */
  id: string,
  filters: list(nested(NamedSheetViewFilter)),
}) {}
