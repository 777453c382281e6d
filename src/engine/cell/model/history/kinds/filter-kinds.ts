/** Rules for replaying changes of filters: their conditions, and the rows that they hide. */
import { applyFilterChange, FilterChangeData } from '../../filters/filter-change'
import { ZylCH } from '../change-kinds'
import { registerDataRecords } from '../data-classes'
import { registerKind } from '../undo-handlers'

registerDataRecords(95, FilterChangeData)

const { FilterApplied, ColumnFilterCleared, FiltersCleared, RowsFiltered } = ZylCH.AutoFilter

for (const kind of [FilterApplied, ColumnFilterCleared, FiltersCleared, RowsFiltered]) {
  registerKind(kind, {
    data: FilterChangeData,
    apply({ sheet, isUndo }, data) {
      applyFilterChange(sheet, data, isUndo)
    },
  })
}
