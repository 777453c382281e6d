/**
 * Keeps pivot tables with their cells when these are moved, inserted, deleted or copied. Edits that would change or
 * tear apart the cells of a pivot table are refused.
 */
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { hasSameItems } from '../../common/base/same-items'
import { CellRectangle } from '../model/cell-rectangle'
import { registerWorkbookSeams } from '../model/book/workbook-seams'
import { registerSheetPart } from '../model/sheet-parts'
import { registerSheetSeams } from '../model/sheet-seams'
import { shiftedArea } from '../model/structure/cell-shift'
import { transferOffset } from '../model/structure/copied-cells'
import { isSplit, isTorn } from '../model/structure/structure-checks'
import { registerStructureFollower, restoreOnUndo, type BlockTransfer } from '../model/structure/structure-followers'
import { onTableRemoved } from '../model/tables/table-changes'
import type { Worksheet } from '../model/worksheet'
import { sourceWithoutTable } from './cache/source'
import { allPivotTables, findPivotTable, movedTo, replacePivotCache, replacePivotTable } from './pivot-store'
import { pivotSlicers } from './slicer-seam'
import { cellsOfPivotTable, ownCells } from './table/page-cells'
import type { PivotTable } from './table/pivot-table'
import { filledOrUnset } from './table/values-place'

type Table = Readonly<PivotTable>

const { PivotTableChangeError } = c_oZylError.ID

/**
 * Turns a check into the answer that the structure follower gives: the error id refuses the edit,
 * and undefined raises no objection.
 */
const refusedWhen = (isRefused: boolean): ErrorId | undefined => (isRefused ? PivotTableChangeError : undefined)

/**
 * The area here is that of `cellsOfPivotTable`. A table for which it returns undefined is left
 * out, so it can't refuse an edit of the sheet's structure.
 */
const areasOf = ({ pivotTables }: Worksheet): readonly CellRectangle[] =>
  pivotTables.flatMap(table => cellsOfPivotTable(table) ?? [])

/** Replaces the pivot tables of a sheet by the list that `change` returns. Undo restores the old list. */
function changeTables(sheet: Worksheet, change: (tables: readonly Table[]) => readonly Table[]): void {
  const { pivotTables: before } = sheet
  const after = change(before)
  // Callbacks return the same record for a table that they don't affect. An edit that affects none
  // therefore ends here, without a new list, outdated formats or an undo step.
  if (hasSameItems(after, before)) return
  sheet.pivotTables = after
  sheet.outdateFormats()
  // Undo can put back the old array itself because the lists are replaced and not changed in
  // place.
  restoreOnUndo(sheet, () => {
    sheet.pivotTables = before
    sheet.outdateFormats()
  })
}

/** Whether any cell of the pivot table is in the range. Cells between and beside its page fields don't count. */
const touches = (range: CellRectangle, table: Table): boolean => ownCells(table).some(part => part.intersects(range))

/**
 * Unlike `touches`, this needs the whole area from `cellsOfPivotTable` to be in the range. A table
 * without an area is never held, so it doesn't move along and isn't removed with a range.
 */
const holdsAll = (range: CellRectangle, table: Table): boolean => {
  const area = cellsOfPivotTable(table)
  return area !== undefined && range.contains(area)
}

/**
 * Whether a pivot table prevents cells from being moved or copied. Copying from a pivot table is allowed and gives
 * plain cells.
 */
function refusesTransfer({ sheet, source, targetSheet, target }: BlockTransfer, isCopy: boolean): boolean {
  // A copy leaves all tables where they are. A move takes along those that are completely in the
  // source, so only the others can stand in its way.
  const staying = sheet.pivotTables.filter(table => isCopy || !holdsAll(source, table))
  // A move is refused if it would take some cells of a table that stays behind.
  const isCut = !isCopy && staying.some(table => touches(source, table))
  // On the same sheet, a moving table may overlap its own old place: A3:B6 can move down by one
  // row to A4:B7. On another sheet, all tables there count.
  return isCut || (sheet === targetSheet ? staying : targetSheet.pivotTables).some(table => touches(target, table))
}

function moveTables(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet } = transfer
  const { rows, columns } = transferOffset(transfer)
  // Maps each old record to its moved copy. Both branches below need the old records as keys, to
  // find them in the list of the sheet.
  const moved = new Map(
    sheet.pivotTables.flatMap((table): [Table, Table][] => {
      if (!holdsAll(source, table)) return []
      const ref = table.location?.ref?.move({ rows, columns })
      return [[table, ref ? movedTo(table, ref) : table]]
    }),
  )
  if (moved.size === 0) return
  // Replacing the records within the list keeps the order of the tables.
  if (sheet === targetSheet) {
    changeTables(sheet, tables => tables.map(table => moved.get(table) ?? table))
    return
  }
  // Between sheets, both lists change, and each call registers its own undo for its sheet.
  changeTables(sheet, tables => tables.filter(table => !moved.has(table)))
  changeTables(targetSheet, tables => [...tables, ...moved.values()])
  // Slicers are told after both lists have changed. They get the names of the tables, which a move
  // doesn't alter.
  pivotSlicers.moved(sheet, targetSheet, new Set(Array.from(moved.keys(), ({ name }) => name)))
}

registerStructureFollower({
  refuses(sheet, block, offset) {
    const touched = areasOf(sheet).filter(area => area.intersects(shiftedArea(block, offset)))
    return refusedWhen(touched.some(area => isTorn(area, block, offset) || isSplit(area, block, offset)))
  },
  shift(sheet, block, offset) {
    changeTables(sheet, tables =>
      tables.flatMap(table => {
        // If the reference stays the same, or there is none, the table keeps its record. If
        // `shift` returns undefined for an existing reference, the table is dropped from the list.
        const { ref } = table.location ?? {}
        const shifted = ref?.shift(block, offset)
        if (shifted === ref) return table
        return shifted ? movedTo(table, shifted) : []
      }),
    )
  },
  refusesTransfer: (transfer, isCopy) => refusedWhen(refusesTransfer(transfer, isCopy)),
  // New contents are refused as soon as they meet one cell of a pivot table. Emptying cells is
  // allowed if the range holds the whole table, which is also the condition in
  // `removePivotTables`.
  refusesContents(sheet, cells, empties) {
    return refusedWhen(sheet.pivotTables.some(table => touches(cells, table) && !(empties && holdsAll(cells, table))))
  },
  move: moveTables,
})

registerSheetPart({
  copy(source, target) {
    // A copy in another workbook has only the cells, without pivot tables.
    if (source.workbook !== target.workbook) return
    // The id of the target sheet goes in front, because the copy needs an id other than that of
    // the original. The cache id isn't changed, so both tables use the same cache.
    target.pivotTables = source.pivotTables.map(table =>
      Object.assign(table.copy(), { id: `${target.id}/${table.id}` }).share(),
    )
  },
})

/** Returns the pivot table with the new priorities of its conditional formats, without those of removed rules. */
function withPriorities(table: Table, priorities: ReadonlyMap<number, number | undefined>): Table {
  const { conditionalFormats = [] } = table
  const followed = conditionalFormats.flatMap(format => {
    const { priority = 0 } = format
    // `has` tells a rule that isn't in the map, which keeps its priority, from a removed one,
    // which is mapped to undefined. With 1 → 2 and 3 → undefined, formats of the priorities 1, 3
    // and 5 become 2 and 5.
    const next = priorities.has(priority) ? priorities.get(priority) : priority
    return next === undefined ? [] : Object.assign(format.copy(), { priority: next })
  })
  return Object.assign(table.copy(), { conditionalFormats: filledOrUnset(followed) }).share()
}

registerSheetSeams({
  getPivotTableAt: (sheet, row, column) =>
    sheet.pivotTables.find(table => touches(new CellRectangle(column, row), table)),
  followRulePriorities(sheet, priorities) {
    // `replacePivotTable` gives the sheet a new array, so this loop goes on safely through the old
    // one. Only the id is taken from it, since the conditional formats may still be in unparsed
    // XML that `findPivotTable` completes.
    for (const { id } of sheet.pivotTables) {
      const table = findPivotTable(sheet, id)
      if (table?.conditionalFormats) replacePivotTable(sheet, table, withPriorities(table, priorities))
    }
  },
  removePivotTables(sheet, range) {
    // Tables that are only partly in the range stay.
    for (const table of sheet.pivotTables) if (holdsAll(range, table)) replacePivotTable(sheet, table, undefined)
  },
})

registerWorkbookSeams({
  getPivotCacheUsers(workbook) {
    // A table whose cache isn't in the workbook is still listed, with an undefined cache.
    const tables = allPivotTables(workbook).map(({ sheet, table: { cache: id = '' } }) => {
      return { sheet, kind: 'pivotTable', cache: workbook.pivotCaches.has(id) ? { id } : undefined } as const
    })
    return [...tables, ...pivotSlicers.cacheUsers(workbook)]
  },
})

onTableRemoved((sheet, table, { areCellsRemoved }) => {
  if (areCellsRemoved) return
  const { workbook } = sheet
  // Loops over a copy of the values because `replacePivotCache` writes to the same map. Caches for
  // which `sourceWithoutTable` returns nothing keep their record.
  for (const cache of [...workbook.pivotCaches.values()]) {
    const cacheSource = sourceWithoutTable(workbook, cache, sheet, table)
    if (cacheSource) replacePivotCache(workbook, cache, Object.assign(cache.copy(), { cacheSource }).share())
  }
})
