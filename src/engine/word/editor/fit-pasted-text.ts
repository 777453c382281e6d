import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { PastedText } from '../../common/binary/word/paste-reader'
import { fitDrawing, scaleDrawing, type Room } from '../../common/drawing/control/commands/fit-drawing'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { findSizeForText } from '../../common/drawing/shape-text/text-fitting'
import type { Point } from '../../common/graphics/matrix-2d'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { findCursorPlace } from '../document/held-view'
import { currentText } from '../document/position-types'
import { allDrawings, drawingsAmong, graphicOf } from '../drawings/drawing-holders'
import type { WordDrawingsManager } from '../drawings/drawings-manager'
import { roomOnPage } from '../drawings/insert-drawing'
import { Table } from '../tables/table'
import { scaleTable } from '../tables/table-sizes'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { Bounds } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { getText } from '../text/paragraph/paragraph-text'

/** References from which the height of a drawing stays the same in a table cell. */
const heightsInText: ReadonlySet<DrawingRelationV | undefined> = new Set([
  undefined,
  DrawingRelationV.line,
  DrawingRelationV.paragraph,
])

const textOnly = { includeNumbering: false, paragraphSeparator: '' }

/**
 * Makes tables and drawings smaller that were copied from larger pages, and returns the text. They may reach into the
 * margin, as they can where they were copied, but not beyond the paper, where nobody sees them. Floating drawings that
 * are pasted into a table cell are moved into that cell.
 */
export function fitPastedText(text: PastedText, manager: WordDrawingsManager): PastedText {
  const room = roomOnPage(manager)
  const { document } = manager
  const pageIndex = findCursorPlace(document)?.page ?? 0
  const { page, text: frame } = manager.layout.pageBoxOf(pageIndex)
  const paper = { width: page.right - page.left, height: page.bottom - page.top }
  const widest = room.width + page.right - frame.right
  const highest = Math.max(room.height, frame.bottom - frame.top)
  const hasText = text.content.some(element => !isParagraph(element) || getText(element, textOnly) !== '')
  const isInCell = getCurrentParagraph(currentText(document))?.parent?.getCellBounds?.(pageIndex).length
  runWithoutHistory(() => {
    for (const table of text.content) {
      if (!(table instanceof Table)) continue
      const width = table.grid.reduce((sum, column) => sum + column, 0)
      if (width > widest && room.width > 0) scaleWithDrawings(table, room.width / width)
    }
    for (const drawing of allDrawings(text.document)) {
      const graphic = graphicOf(drawing)
      const { extX = 0, extY = 0 } = graphic?.getFrame() ?? {}
      if (!graphic || (drawing.isInline && extX <= widest && extY <= highest)) continue
      fitDrawing(graphic, drawing.isInline ? room : withBleed(paper, drawing, frame))
      drawing.onDrawingResized()
    }
    // Drawings in copied tables keep their places in the cells.
    for (const drawing of drawingsAmong(text.content.filter(isParagraph))) {
      if (drawing.isInline) continue
      if (isInCell) moveIntoCell(drawing, room, hasText)
      else keepOnPaper(drawing, paper, frame)
    }
  })
  const { readWithChanges } = text
  if (!readWithChanges) return text
  const readFitting = (): PastedText | undefined => {
    const pastedText = readWithChanges()
    return pastedText && fitPastedText(pastedText, manager)
  }
  return { ...text, readWithChanges: readFitting }
}

/**
 * Returns the distance of a floating drawing from the upper left corner of the paper. It is 0 in a direction in which
 * the drawing is aligned or stands at its text.
 */
function distanceFromCorner({ placement }: CParagraphDrawing, text: Bounds): Point {
  const { PositionH: across, PositionV: down } = placement
  const isMeasuredAcross = across && !across.Align && !across.Percent
  const isMeasuredDown = down && !down.Align && !down.Percent && !heightsInText.has(down.RelativeFrom)
  const left = across?.RelativeFrom === DrawingRelationH.page ? 0 : text.left
  const top = down?.RelativeFrom === DrawingRelationV.page ? 0 : text.top
  return {
    x: isMeasuredAcross ? left + (across.Value ?? 0) : 0,
    y: isMeasuredDown ? top + (down.Value ?? 0) : 0,
  }
}

/**
 * Returns the largest size of a floating drawing. A background that begins beyond the edges of the paper may end as far
 * beyond the opposite ones.
 */
function withBleed({ width, height }: Room, drawing: CParagraphDrawing, text: Bounds): Room {
  const { x, y } = distanceFromCorner(drawing, text)
  return { width: width - 2 * Math.min(x, 0), height: height - 2 * Math.min(y, 0) }
}

/** Moves a floating drawing onto the paper if it would be completely beyond its right or lower edge. */
function keepOnPaper(drawing: CParagraphDrawing, paper: Room, text: Bounds): void {
  const moved = drawing.placement.copy()
  const [across, down] = [moved.PositionH?.copy(), moved.PositionV?.copy()]
  const { x, y } = distanceFromCorner(drawing, text)
  if (across && x >= paper.width) across.Value = (across.Value ?? 0) - x + paper.width - drawing.width
  if (down && y >= paper.height) down.Value = (down.Value ?? 0) - y + paper.height - drawing.height
  moved.PositionH = across?.share()
  moved.PositionV = down?.share()
  drawing.placement = moved.share()
}

/** Changes the width of a table, and in proportion the drawings in its cells and their distances from the left. */
function scaleWithDrawings(table: Table, factor: number): void {
  scaleTable(table, factor, 1)
  for (const drawing of drawingsAmong([table])) {
    const graphic = graphicOf(drawing)
    if (!graphic || (!drawing.isInline && drawing.placement.LayoutInCell === false)) continue
    scaleDrawing(graphic, factor)
    drawing.onDrawingResized()
    const { PositionH: across } = drawing.placement
    if (drawing.isInline || !across || across.Align || across.Percent) continue
    const PositionH = Object.assign(across.copy(), { Value: (across.Value ?? 0) * factor }).share()
    drawing.placement = Object.assign(drawing.placement.copy(), { PositionH }).share()
  }
}

/**
 * Moves a floating drawing into the table cell that will contain its anchor. Its distances were measured from the edges
 * of its page or column, and would now be measured from those of the cell. Its distance below its paragraph is only kept
 * if text was copied with it. Otherwise, the cell would become higher by this distance.
 */
function moveIntoCell(drawing: CParagraphDrawing, room: Room, hasText: boolean): void {
  const { placement } = drawing
  const graphic = graphicOf(drawing)
  if (!graphic || placement.LayoutInCell === false) return
  fitDrawing(graphic, room)
  drawing.onDrawingResized()
  const moved = placement.copy()
  moved.SimplePos = undefined
  const { Align: isAligned = false, Value: across = 0, Percent: isPart = false } = placement.PositionH ?? {}
  const free = Math.max(room.width - drawing.width, 0)
  const left = Math.max(0, Math.min(isPart ? (room.width * across) / 100 : across, free))
  const RelativeFrom = DrawingRelationH.column
  moved.PositionH = new CDrawingPositionH({ RelativeFrom, Align: isAligned, Value: isAligned ? across : left }).share()
  const { RelativeFrom: from, Value: down = 0 } = placement.PositionV ?? {}
  if (!hasText || !heightsInText.has(from) || down < 0) {
    moved.PositionV = new CDrawingPositionV({ RelativeFrom: DrawingRelationV.paragraph, Value: 0 }).share()
  }
  drawing.placement = moved.share()
}

/** Makes a shape larger if some of its text would be hidden. Part of the caller's undo step. */
export function showAllText(drawing: CParagraphDrawing): void {
  const shape = graphicOf(drawing)
  if (!(shape instanceof Shape)) return
  shape.recalculate()
  const { shownText } = shape
  const size = shownText && !shownText.measured.fits ? findSizeForText(shape, shownText) : undefined
  if (!size) return
  transformFields.extX.set(shape, size.width)
  transformFields.extY.set(shape, size.height)
  drawing.onDrawingResized()
}
