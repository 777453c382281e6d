import type { MemoryStream } from '../../../common/base/memory-stream'
import { list, nested, record, string, uint32 } from '../../../common/base/records/records'
import { writeOptional } from '../../../common/drawing/format/field-kinds'
import { differentialFormat } from '../../format/format-records'
import { FilterColumn } from '../filters/filter-column'
import { SortCondition } from '../filters/sort-state'
import { rectangle } from '../rectangle-kinds'

const rowFields = { colId: uint32, id: string } as const

/** Filter of one column in a named view. */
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
  /** Id of the table that has the filter. Every save assigns new ids. */
  tableId: uint32,
  columnFilters,
  sortRules,
  /** Name of the table that has the filter. Other users' editors find the table by it. */
  tableName: string,
}) {
  /** Writes the filter for the history: first the lists, each with its length. */
  writeHistory(stream: MemoryStream): void {
    columnFilters.write(stream, this.columnFilters ?? [])
    sortRules.write(stream, this.sortRules ?? [])
    stream.writeString(this.filterId ?? '')
    writeOptional(stream, rectangle, this.ref)
    writeOptional(stream, string, this.tableName)
    writeOptional(stream, uint32, this.tableId)
  }
}

/** A saved view of a sheet with its own filters and sort orders. */
export class NamedSheetView extends record({
  name: string,
  /** Id in the file. It doesn't change when the view is renamed. */
  id: string,
  filters: list(nested(NamedSheetViewFilter)),
}) {}
