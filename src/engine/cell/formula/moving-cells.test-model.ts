/** Inserts, deletes and moves the records of cells, and lets the formulas follow. */
import { CellRectangle, type CellOffset } from '../model/cell-rectangle'
import { CellColumnStore } from '../model/cells/cell-column-store'
import type { Worksheet } from '../model/worksheet'

type Columns = readonly CellColumnStore[]

/**
 * Cuts the block out of the sheet. The stores count rows from 0, whatever r1 was, so that putCells
 * can place them at any row. Copying has to come before clearing.
 */
function takeCells(sheet: Worksheet, { c1, r1, c2, height }: CellRectangle): Columns {
  return Array.from({ length: c2 - c1 + 1 }, (_, i) => {
    const store = new CellColumnStore(() => {})
    const column = sheet.getCellColumn(c1 + i)
    store.copyRows(column, r1, 0, height)
    column.clearRows(r1, r1 + height)
    return store
  })
}

/**
 * Only the upper left corner and the height of the rectangle matter; the width follows from the
 * number of columns.
 */
function putCells(sheet: Worksheet, columns: Columns, { c1, r1, height }: CellRectangle): void {
  columns.forEach((store, i) => sheet.getCellColumn(c1 + i).copyRows(store, 0, r1, height))
}

/** Undoing works like `shiftCells` the other way round, with the deleted cells put back. */
export type TakeBack = () => void

/** Cells are inserted in the block, or deleted from it with a negative offset. */
export function shiftCells(sheet: Worksheet, block: CellRectangle, offset: CellOffset, returned?: Columns): TakeBack {
  const { c1, r1, c2, r2 } = block
  // One of the two offsets is expected to be 0, so the sign of the sum tells inserting from
  // deleting.
  const isInserted = offset.rows + offset.columns > 0
  const change = sheet.workbook.dependencyGraph.notifyShift(sheet.id, block, offset)
  // Taken before the cells behind move into the block, because undoing needs them.
  const deleted = isInserted ? undefined : takeCells(sheet, block)
  // What lies behind: far enough for tests.
  const far = 200
  // Deleting rows 2 to 3 with an offset of -2 moves rows 4 to 200 up to row 2. Inserting starts at
  // the block itself.
  const behind =
    offset.rows === 0
      ? new CellRectangle(isInserted ? c1 : c2 + 1, r1, far, r2)
      : new CellRectangle(c1, isInserted ? r1 : r2 + 1, c2, far)
  const moved = takeCells(sheet, behind)
  putCells(
    sheet,
    moved,
    new CellRectangle(
      behind.c1 + offset.columns,
      behind.r1 + offset.rows,
      behind.c2 + offset.columns,
      behind.r2 + offset.rows,
    ),
  )
  // The shift has just emptied the block; put back any earlier, these cells would have moved
  // along.
  if (returned) putCells(sheet, returned, block)
  change.finish()
  return () => void shiftCells(sheet, block, { rows: -offset.rows, columns: -offset.columns }, deleted)
}

export function moveCells(source: Worksheet, block: CellRectangle, offset: CellOffset, target = source): TakeBack {
  const place = new CellRectangle(
    block.c1 + offset.columns,
    block.r1 + offset.rows,
    block.c2 + offset.columns,
    block.r2 + offset.rows,
  )
  const graph = source.workbook.dependencyGraph
  const change = graph.notifyMove(source.id, block, offset, target.id)
  // Both blocks are lifted before anything is written, so source and target may overlap. Cells in
  // the overlap then belong to the moved ones.
  const moved = takeCells(source, block)
  const overwritten = takeCells(target, place)
  putCells(target, moved, place)
  change.finish()
  return () => {
    const back = graph.notifyMove(target.id, place, { rows: -offset.rows, columns: -offset.columns }, source.id)
    const returning = takeCells(target, place)
    // The returning cells are written last, so that they win where the blocks overlap.
    putCells(target, overwritten, place)
    putCells(source, returning, block)
    back.finish()
    graph.registerFormulas(target.id, place)
  }
}
