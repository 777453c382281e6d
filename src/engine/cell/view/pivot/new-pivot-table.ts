/*
 * Fills a cache from the typed source, then hands `runPivotStep` a step that builds the table on
 * it; the step can run twice, the second time after the user agrees to replace cells.
 */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { objectRegistry } from '../../../common/base/object-registry'
import { CellRectangle } from '../../model/cell-rectangle'
import { filledCache } from '../../pivot/cache/fill-cache'
import { PivotCacheDefinition } from '../../pivot/cache/pivot-cache'
import { sourceOfText } from '../../pivot/cache/source'
import { commitPivotDrafts } from '../../pivot/edits/pivot-change'
import { PivotDraft } from '../../pivot/pivot-draft'
import { newPivotTable, nextPivotTableName } from '../../pivot/table/new-table'
import { withDefaults } from '../../pivot/table/own-kinds'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { runPivotStep } from './pivot-controller'

/**
 * Adds a pivot table without fields at the active cell. `source` is the reference or name of its data, as the user
 * typed it.
 */
export function addPivotTable(view: SheetGridView, source: string): void {
  const { model } = view
  // Read before the lock is requested, so the table keeps this position even if the selection
  // moves before the step runs.
  const { row, column } = model.selection.activeCell
  const empty = withDefaults(PivotCacheDefinition, {
    id: objectRegistry.newId(),
    cacheSource: sourceOfText(source, model),
    refreshedVersion: 6,
  })
  const cache = filledCache(model.workbook, empty)
  runPivotStep(view, undefined, isConfirmed => {
    // Reported from within the step, so a forbidden change or refused lock ends the call first,
    // without this error.
    if (!cache) return { error: c_oZylError.ID.PivotSourceError }
    // Name and table are made anew in each run, under the lock; only the cache is reused.
    const table = newPivotTable(model, nextPivotTableName(model), cache, new CellRectangle(column, row))
    return commitPivotDrafts([new PivotDraft(model, table, cache)], isConfirmed)
  })
}
