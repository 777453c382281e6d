/** The one road on which pivot tables change: whoever edits one hands over what is to be done with its draft. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import { withSourceRecords } from '../cache/fill-cache'
import { type PivotLayout, updateLayout } from '../layout/update-layout'
import { PivotDraft } from '../pivot-draft'
import { allPivotTables, findPivotCache } from '../pivot-store'
import type { PivotExtent } from '../sheet/layout-areas'
import { ownCells, overwrites, type PlacedTable, placeTable, refusePlace, sheetEnd } from '../sheet/table-place'
import { writePivotTable } from '../sheet/write-cells'
import { pivotSlicers } from '../slicer-seam'

export interface PivotChangeResult {
  /** Why nothing has changed. */
  readonly error?: ErrorId
  /** Nothing has changed either: cells with contents would be overwritten, and the user has to agree. */
  readonly needsConfirmation?: boolean
  /** The table's cells from now on. */
  readonly range?: CellRectangle
}

/** Changes the draft, or answers why it can't be done: then nothing has happened. */
export type PivotEdit = (draft: PivotDraft) => ErrorId | undefined | void

interface LaidOutTable {
  readonly draft: PivotDraft
  readonly layout: PivotLayout
  readonly extent: PivotExtent
  readonly placed: PlacedTable
}

/**
 * The table is laid out and written anew, and with it all others on its cache when that has changed. With `isConfirmed`, cells with
 * contents that are in the way are cleared.
 */
export function runPivotChange(
  sheet: Worksheet,
  tableId: string,
  change: PivotEdit,
  { isConfirmed = false } = {},
): PivotChangeResult {
  const draft = PivotDraft.open(sheet, tableId)
  if (!draft) return { error: c_oZylError.ID.PivotSourceError }
  fillRecords(draft)
  const error = change(draft)
  if (typeof error === 'number') return { error }
  return commitPivotDrafts([draft, ...followersOf(draft)], isConfirmed)
}

/** A table that was made new, or several at once. */
export function commitPivotDrafts(drafts: readonly PivotDraft[], isConfirmed = false): PivotChangeResult {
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
  for (const each of placed) {
    const error = refusePlace(each, placed)
    if (error !== undefined) return { error }
  }
  if (!isConfirmed && placed.some(overwrites)) return { needsConfirmation: true }
  const { history } = drafts[0]!.workbook
  let refusal: PivotChangeResult | undefined
  history.runAction(ActionDescription.Unnamed, () => {
    for (const { draft, layout, extent, placed: place } of tables) {
      writePivotTable(draft, layout, extent, place)
      draft.commit()
    }
    for (const { draft, layout } of tables) {
      refusal ??= pivotSlicers.laidOut(draft.sheet, draft.table, layout.marks, isConfirmed)
    }
    // What slicers have changed meanwhile goes too.
    if (refusal) history.removeLastPoint()
  })
  return refusal ?? { range: drafts[0]!.table.location?.ref }
}

/** A file can leave them out. */
function fillRecords(draft: PivotDraft): void {
  if (!draft.cache.records) draft.cache = withSourceRecords(draft.workbook, draft.cache).copy()
}

/** The other tables on the cache, when it has changed. */
function followersOf({ workbook, table, cache }: PivotDraft): readonly PivotDraft[] {
  const known = findPivotCache(workbook, cache.id)
  if (!known || known.isEqual(cache)) return []
  return allPivotTables(workbook).flatMap(other => {
    if (other.table.id === table.id || other.table.cache !== cache.id) return []
    const follower = PivotDraft.open(other.sheet, other.table.id)
    if (!follower) return []
    follower.cache = cache
    return [follower]
  })
}
