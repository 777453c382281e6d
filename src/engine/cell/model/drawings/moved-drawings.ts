/** Moves drawings with the cells under them when these are sorted or moved. */
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { leavesOf } from '../../../common/drawing/objects/shape/shape-group'
import { AnchorKind, type CAnchorCoords, setDrawingBaseCoords } from '../../../common/drawing/objects/sheet-anchor'
import { type CellOffset, CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { transferOffset } from '../structure/copied-cells'
import { registerStructureFollower } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import {
  type AnchorSpan,
  keepHeight,
  keepsPlace,
  keepsSize,
  keptHeightOf,
  linesOf,
  sizeBefore,
  spanOf,
  withSpan,
} from './anchor-spans'
import { distanceBetween, markerFrom } from './cell-places'
import type { DrawingAnchor } from './drawing-anchor'
import { linesUnder } from './lines-under'
import { anchorOf, insertDrawingIntoSheet, removeDrawingFromSheet } from './sheet-drawings'

/**
 * Returns the cells under a drawing, or undefined if it keeps its place. Without a view of the sheet, the cells are only
 * known for drawings that are tied to two cells.
 */
function cellsUnder(anchor: DrawingAnchor): CellRectangle | undefined {
  if (keepsPlace(anchor) || (anchor.kind !== AnchorKind.TwoCell && !anchor.sheet?.places)) return undefined
  const [r1, r2] = linesUnder(anchor, true)
  const [c1, c2] = linesUnder(anchor, false)
  return new CellRectangle(c1, r1, c2, r2)
}

/** Whether the drawing belongs to cells that it refers to, wherever it lies itself. */
const hasReferences = (drawing: GraphicObjectBase): boolean =>
  leavesOf(drawing).some(({ kind }) => kind === 'chart' || kind === 'control' || kind === 'slicer')

/** Cells that are sorted or moved, also to another sheet. */
interface MovedCells {
  readonly sheet: Worksheet
  readonly targetSheet: Worksheet
  /** Whether whole rows or columns are moved, which then get their old sizes again. */
  readonly areWhole: boolean
  /** Returns how far a drawing goes with the cells under it, or undefined if it stays. */
  distanceOf(cells: CellRectangle, drawing: GraphicObjectBase): CellOffset | undefined
}

/** Moves the drawings that lie completely in moved cells. */
function followMovedCells(moved: MovedCells): void {
  const { sheet, targetSheet } = moved
  const isSameSheet = sheet === targetSheet
  const places: (readonly [GraphicObjectBase, Readonly<CAnchorCoords>])[] = []
  for (const drawing of sheet.drawings.list) {
    const anchor = anchorOf(drawing)
    const cells = cellsUnder(anchor)
    const distance = cells && moved.distanceOf(cells, drawing)
    if (!distance || (isSameSheet && distance.rows === 0 && distance.columns === 0)) continue
    const rows = movedSpan(anchor, true, moved, cells.r1, distance.rows)
    const columns = movedSpan(anchor, false, moved, cells.c1, distance.columns)
    const coords = withSpan(withSpan(anchor.coords, false, columns.fitted), true, rows.fitted)
    const keptHeight = keptHeightOf(anchor)
    if (keptHeight) {
      // Rows that are as high as their texts get their new heights only later, also after undo.
      keepHeight(anchor.coords, keptHeight)
      keepHeight(coords, { coords: withSpan(coords, true, rows.shifted), height: keptHeight.height })
    }
    places.push([drawing, coords])
  }
  for (const [drawing, coords] of places) {
    if (!isSameSheet) {
      removeDrawingFromSheet(drawing)
      insertDrawingIntoSheet(targetSheet, drawing)
    }
    setDrawingBaseCoords(drawing, coords)
  }
}

/** Position of a drawing after the cells under it have moved. */
interface MovedSpan {
  /** Position in lines that have the same sizes as those before. */
  readonly shifted: AnchorSpan
  /** Position in the lines as they are now, in which the drawing keeps its size. */
  readonly fitted: AnchorSpan
}

/** Returns the new position of a drawing. `first` is the first line that was under it. */
function movedSpan(
  anchor: DrawingAnchor,
  areRows: boolean,
  { sheet, targetSheet, areWhole }: MovedCells,
  first: number,
  distance: number,
): MovedSpan {
  const span = spanOf(anchor.coords, areRows)
  if (distance === 0 && sheet === targetSheet) return { shifted: span, fitted: span }
  // The line before the first one can have another size at the new place.
  const from = { line: first + distance, offset: span.from.line < first ? 0 : span.from.offset }
  const to = { line: span.to.line + distance, offset: span.to.offset }
  const shifted = { from, to }
  const [before, now] = [linesOf(sheet, areRows), linesOf(targetSheet, areRows)]
  if (!before || !now || !keepsSize(anchor)) return { shifted, fitted: shifted }
  const sizeNow = (line: number): number => now.nextSize(line)
  const room = distanceBetween({ line: from.line, offset: 0 }, { line: to.line + 1, offset: 0 }, sizeNow)
  // In hidden cells, the drawing is hidden too.
  if (room === 0) return { shifted, fitted: shifted }
  const size = sizeBefore(anchor, areRows, before)
  // In smaller lines, the drawing begins nearer to the edge, so that it stays in them.
  const offset = Math.min(from.offset, Math.max(0, room - size))
  const start = areWhole ? from : { line: from.line, offset: offset < sizeNow(from.line) ? offset : 0 }
  return { shifted, fitted: { from: start, to: markerFrom(start, size, sizeNow, now.lastLine) } }
}

registerStructureFollower({
  hasRecords: true,
  reorder(sheet, order) {
    followMovedCells({
      sheet,
      targetSheet: sheet,
      areWhole: false,
      // Sorting doesn't change references, so a check box stays beside the cell with its value.
      distanceOf: (cells, drawing) =>
        order.range.contains(cells) && !hasReferences(drawing) ? order.distanceOf(cells) : undefined,
    })
  },
  move(transfer) {
    const { sheet, source, targetSheet } = transfer
    const offset = transferOffset(transfer)
    followMovedCells({
      sheet,
      targetSheet,
      areWhole: source.width > lastSheetColumn || source.height > lastSheetRow,
      distanceOf: (cells, drawing) =>
        source.contains(cells) && (sheet === targetSheet || !hasReferences(drawing)) ? offset : undefined,
    })
  },
})
