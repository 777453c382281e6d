import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { setTableButtons } from '../../model/filters/filter-creation'
import type { TablePart } from '../../model/tables/table-part'
import { pivotFieldSource, pivotFieldsAt } from '../../pivot/slicer/pivot-slicers'
import { addSlicer, type SlicerSource, tableColumnSource } from '../../pivot/slicer/slicer-changes'
import type { BookView } from '../book/book-view'
import { mayInsertDrawings } from '../drawings/insert-drawings'
import { addSlicerDrawings } from '../drawings/insert-slicers'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** Returns the table at the active cell. Tables without a header row are ignored, because they can't be filtered. */
function activeTable({ model }: SheetGridView): Readonly<TablePart> | undefined {
  const { row, column } = model.selection.activeCell
  return model.tables.find(({ ref, hasHeaderRow }) => hasHeaderRow && ref?.containsCell(row, column))
}

/** Returns the column names of the table at the active cell, or the field names of the pivot table there. */
export function slicerFields(view: SheetGridView): readonly string[] {
  const table = activeTable(view)
  return table?.columns?.map(({ name = '' }) => name) ?? pivotFieldsAt(view.model, view.model.selection.activeCell)
}

/** Inserts a slicer for each of these fields, in one undo step. */
export function insertSlicers(book: BookView, fieldNames: readonly string[]): void {
  const { coEditing, activeSheetView: view } = book
  const { model } = view
  const known = new Set(slicerFields(view))
  const knownNames = [...new Set(fieldNames)].filter(name => known.has(name))
  const objects = drawingObjectsOf(book, view)
  if (knownNames.length === 0 || coEditing.isGloballyLocked || !mayInsertDrawings(objects)) return
  const table = activeTable(view)
  const sourceOf = (name: string): SlicerSource | undefined =>
    table ? tableColumnSource(table, name) : pivotFieldSource(model, model.selection.activeCell, name)
  coEditing.lock([{ sheetId: model.id }], isGranted => {
    if (!isGranted) return
    model.workbook.history.runAction(ActionDescription.Unnamed, () => {
      if (table && !table.autoFilter) setTableButtons(model, table, true)
      const names = knownNames.flatMap(name => {
        const source = sourceOf(name)
        return (source && addSlicer(model, source).name) ?? []
      })
      addSlicerDrawings(objects, names)
    })
    objects.recalculate()
    objects.selectionChanged()
  })
}
