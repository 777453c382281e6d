/** What the buttons of slicers do. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { columnWithId } from '../../model/filters/auto-filter-manager'
import { setTableButtons } from '../../model/filters/filter-creation'
import type { AutoFilterDialogOptions, AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import type { SlicerInfo } from '../../pivot/slicer/slicer-records'
import { findSlicedColumn, findSlicerCache, type SlicedColumn } from '../../pivot/slicer/slicer-registry'
import type { BookView } from '../book/book-view'
import { applyFilterSettings } from './filter-changes'
import { registerSlicerAnswers } from './slicer-answers'

/** Shows the rows, or the items of pivot tables, whose values are visible; all of them when none is. */
export function applyFilterValues(
  view: BookView,
  slicer: Readonly<SlicerInfo>,
  given: readonly AutoFilterValueItem[],
): void {
  const { workbook, coEditing } = view
  if (coEditing.isGloballyLocked || !view.editor.permits('edit')) return
  const cache = findSlicerCache(workbook, slicer.cache)
  const column = cache && findSlicedColumn(workbook, cache)
  const values = given.some(({ visible }) => visible) ? given : given.map(value => ({ ...value, visible: true }))
  if (column) filterColumn(view, column, values)
}

function filterColumn(
  view: BookView,
  { sheet, table, column }: SlicedColumn,
  values: readonly AutoFilterValueItem[],
): void {
  const { ref, name } = table
  if (!ref) return
  const options: AutoFilterDialogOptions = {
    cellId: new CellRectangle(ref.c1 + column, ref.r1).toA1(),
    values,
    filter: undefined,
    displayName: name,
    showButton: columnWithId(table.autoFilter, column)?.showButton ?? true,
    ...{ sortState: undefined, sortColor: undefined, fillColors: [], fontColors: [], pivot: undefined },
    ...{ columnKind: 'text', columnName: table.columns?.[column]?.name ?? '' },
  }
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (!table.autoFilter && !sheet.isForbidden('autoFilter')) setTableButtons(sheet, table, true)
    applyFilterSettings(view.sheetViewOf(sheet.id), options)
  })
}

registerSlicerAnswers({ apply: applyFilterValues })
