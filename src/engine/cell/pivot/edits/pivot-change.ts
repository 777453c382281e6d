/** Runs all changes of pivot tables. An edit is passed as a function that changes the draft of a table. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../../model/cell-rectangle'
import { tellOfResizedTable } from '../../model/tables/table-changes'
import type { Worksheet } from '../../model/worksheet'
import { withSourceRecords } from '../cache/fill-cache'
import { type PivotLayout, updateLayout } from '../layout/update-layout'
import { PivotDraft } from '../pivot-draft'
import { allPivotTables, findPivotTable } from '../pivot-store'
import { dataRowsOf } from '../sheet/pivot-rows'
import { fieldButtons } from '../sheet/field-captions'
import type { PivotExtent } from '../sheet/layout-areas'
import { overwrites, type PlacedTable, placeTable, refusePlace, sheetEnd } from '../sheet/table-place'
import { writePivotTable } from '../sheet/write-cells'
import { pivotSlicers } from '../slicer-seam'
import { cellsOfPivotTable, ownCells } from '../table/page-cells'
import { refreshCache } from './source-change'

const { PivotSourceError } = c_oZylError.ID

export interface PivotChangeResult {
  /** Reason why nothing has changed. */
  readonly error?: ErrorId
  /** Whether nothing has changed because cells with contents would be overwritten, which the user must confirm. */
  readonly needsConfirmation?: boolean
  /** New range of the pivot table. */
  readonly range?: CellRectangle
}

/**
 * Changes the draft of a pivot table, or returns an error, in which case nothing is changed. `others` returns drafts of
 * the other tables on the same cache, for changes that affect them too.
 */
export type PivotEdit = (draft: PivotDraft, others: () => readonly PivotDraft[]) => ErrorId | undefined | void

interface LaidOutTable {
  readonly draft: PivotDraft
  readonly layout: PivotLayout
  readonly extent: PivotExtent
  readonly placed: PlacedTable
}

/**
 * Changes a pivot table and writes it to its sheet again. If its cache has changed, all other tables on the cache are
 * written too. If `isConfirmed` is true, cells with contents that are in the way are cleared.
 */
export function runPivotChange(
  sheet: Worksheet,
  tableId: string,
  change: PivotEdit,
  { isConfirmed = false } = {},
): PivotChangeResult {
  const { history } = sheet.workbook
  return history.runAction(ActionDescription.Unnamed, () => {
    const result = changeDrafts(sheet, tableId, change, isConfirmed)
    // Also reverts changes that slicers have made during this action.
    if (result.error !== undefined || result.needsConfirmation) history.removeLastPoint()
    return result
  })
}

function changeDrafts(sheet: Worksheet, tableId: string, change: PivotEdit, isConfirmed: boolean): PivotChangeResult {
  const draft = PivotDraft.open(sheet, tableId)
  if (!draft) return { error: PivotSourceError }
  const before = draft.cache.copy().share()
  // Files can be saved without the records of a cache.
  const hasRecords = before.records?.columns !== undefined
  if (!hasRecords) draft.cache = withSourceRecords(draft.workbook, before).copy()
  let opened: readonly PivotDraft[] | undefined
  const others = (): readonly PivotDraft[] => (opened ??= othersOnCache(draft, before.id))
  const error = change(draft, others)
  if (typeof error === 'number') return { error }
  if (!draft.cache.records?.columns) return { error: PivotSourceError }
  const isShared = draft.cache.id === before.id
  // The items of the source may have changed since the file was saved. They are added after the change, because
  // positions in the change refer to the old items.
  const refusal = hasRecords ? undefined : refreshCache(draft, isShared ? others : () => [])
  if (refusal !== undefined) return { error: refusal }
  const followers = isShared && !draft.cache.isEqual(before) ? others() : []
  for (const follower of followers) follower.cache = draft.cache
  return writeDrafts([draft, ...followers], isConfirmed)
}

/** Writes one or several drafts to their sheets, such as that of a new pivot table, as one undoable action. */
export function commitPivotDrafts(drafts: readonly PivotDraft[], isConfirmed = false): PivotChangeResult {
  const { history } = drafts[0]!.workbook
  return history.runAction(ActionDescription.Unnamed, () => {
    const result = writeDrafts(drafts, isConfirmed)
    if (result.error !== undefined || result.needsConfirmation) history.removeLastPoint()
    return result
  })
}

function writeDrafts(drafts: readonly PivotDraft[], isConfirmed: boolean): PivotChangeResult {
  const tables: LaidOutTable[] = []
  for (const draft of drafts) {
    const { sheet, table } = draft
    const id = table.id ?? ''
    const before = sheet.pivotTables.filter(each => each.id === id).flatMap(ownCells)
    const layout = updateLayout(draft)
    const extent = placeTable(draft, layout)
    if (!extent) return { error: sheetEnd }
    tables.push({ draft, layout, extent, placed: { sheet, id, before, after: ownCells(table) } })
  }
  const placed = tables.map(table => table.placed)
  const rowsBefore = tables.map(({ placed: { sheet, id } }) => dataRowsIn(sheet, id))
  for (const each of placed) {
    const error = refusePlace(each, placed)
    if (error !== undefined) return { error }
  }
  if (!isConfirmed && placed.some(overwrites)) return { needsConfirmation: true }
  for (const { draft, layout, extent, placed: placedTable } of tables) {
    writePivotTable(draft, layout, extent, placedTable)
    draft.commit()
  }
  for (const { draft, layout } of tables) {
    const refusal = pivotSlicers.laidOut(draft.sheet, draft.table, layout.marks, isConfirmed)
    if (refusal) return refusal
  }
  for (const [index, { draft }] of tables.entries()) {
    const [before, after] = [rowsBefore[index], dataRowsOf(draft.table)]
    if (before && after && !before.isEqual(after)) tellOfResizedTable(draft.sheet, before, after)
    tellView(draft)
  }
  return { range: drafts[0]!.table.location?.ref }
}

function dataRowsIn(sheet: Worksheet, id: string): CellRectangle | undefined {
  const table = findPivotTable(sheet, id)
  return table && dataRowsOf(table)
}

function tellView({ workbook, sheet, table }: PivotDraft): void {
  const cells = cellsOfPivotTable(table)
  if (table.useAutoFormatting && cells) {
    workbook.eventBus.trigger('pivotTableWritten', sheet.id, cells, fieldButtons(table))
  }
}

function othersOnCache({ workbook, table }: PivotDraft, cacheId: string | undefined): readonly PivotDraft[] {
  return allPivotTables(workbook).flatMap(other => {
    const isOther = other.table.id !== table.id && other.table.cache === cacheId
    return (isOther && PivotDraft.open(other.sheet, other.table.id)) || []
  })
}
