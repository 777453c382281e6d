import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CDrawingPositionCalc, CDrawingPositionH, CDrawingPositionV } from '../text/floating/drawing-position'
import type { AnchorLayout, Obstacle } from '../text/floating/drawing-position'
import { cornerInLine } from '../text/floating/drawing-room'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { Bounds } from '../text/layout/layout-records'
import { placeElements } from '../text/layout/range-geometry'
import type { AnchoredDrawing } from './anchored-drawings'

/** Bounds of a page and its text area, in mm. */
export interface PageBox {
  readonly page: Bounds
  readonly text: Bounds
  readonly isEven: boolean
}

/** Returns the horizontal position of a drawing or its anchor in the line, in mm on the page. */
function leftOf({ paragraph, line, drawing }: AnchoredDrawing): number {
  for (const range of line.ranges) {
    const { elements, count, x } = placeElements(paragraph, range)
    const index = elements.indexOf(drawing)
    if (index >= 0 && index < count) return x[index] ?? range.x
  }
  return line.ranges[0]?.x ?? 0
}

/** Moves a drawing to the place that the layout has found, in mm on the page. */
export function putOnPage(
  drawing: CParagraphDrawing,
  { x, y }: { readonly x: number; readonly y: number },
  page: number,
): void {
  const { graphic } = drawing
  Object.assign(drawing, { x, y, page })
  graphic?.moveTo(x, y, page)
  if (graphic instanceof GraphicObjectBase && graphic.selected) graphic.selectionPage = page
}

/** Moves an inline drawing to its place in the line and returns the place. */
export function placeInline(anchored: AnchoredDrawing): { readonly x: number; readonly y: number } {
  const { drawing, part, line } = anchored
  const corner = cornerInLine(drawing, leftOf(anchored), part.y + line.baseline)
  putOnPage(drawing, corner, part.page)
  return corner
}

/** Returns the reference positions that a floating drawing is placed by. */
export function anchorLayoutOf(anchored: AnchoredDrawing, { text, isEven }: PageBox): AnchorLayout {
  const { paragraph, part, line } = anchored
  return {
    page: part.page,
    isEvenPage: isEven,
    x: leftOf(anchored),
    lineTop: part.y + line.top,
    paragraphTop: part.y,
    column: { left: part.x, right: part.xLimit },
    text,
    cell: paragraph.parent?.getCellBounds?.(part.page)[0],
  }
}

/** Returns the place of a floating drawing according to its position settings, in mm on the page. */
export function placeFloating(
  drawing: CParagraphDrawing,
  anchor: AnchorLayout,
  page: Bounds,
  others: readonly Obstacle[],
): { readonly x: number; readonly y: number } {
  const { graphic, placement, isWrapped } = drawing
  const { Left = 0, Top = 0, Right = 0, Bottom = 0 } = placement.EffectExtent ?? {}
  const { PositionH, PositionV, SimplePos, SimpleX = 0, SimpleY = 0, AllowOverlap, LayoutInCell } = placement
  const calc = new CDrawingPositionCalc()
  graphic?.recalculate()
  const object = {
    width: graphic?.extX ?? drawing.width,
    height: graphic?.extY ?? drawing.height,
    rotation: graphic?.rot ?? 0,
    effectExtent: { left: Left, top: Top, right: Right, bottom: Bottom },
    isInCell: LayoutInCell !== false,
  }
  calc.Set(object, anchor, page)
  if (SimplePos) {
    calc.x = Number.isFinite(SimpleX) ? SimpleX : 0
    calc.y = Number.isFinite(SimpleY) ? SimpleY : 0
  } else {
    calc.calculateX(PositionH ?? new CDrawingPositionH())
    calc.calculateY(PositionV ?? new CDrawingPositionV())
  }
  calc.clampPosition(page, { allowsOverlap: AllowOverlap !== false, isWrapped, isFree: !isWrapped }, others)
  return { x: calc.x, y: calc.y }
}

/** Moves a drawing that its text has taken off the page back to the edge of the page, where the user can reach it. */
export function keepInReach(drawing: CParagraphDrawing, { top, bottom }: Bounds): void {
  const { graphic, x, y, page } = drawing
  const bounds = graphic?.bounds
  if (!bounds || drawing.drawingTransform) return
  if (bounds.top >= bottom) putOnPage(drawing, { x, y: y - bounds.bottom + bottom }, page)
  else if (bounds.bottom <= top) putOnPage(drawing, { x, y: y - bounds.top + top }, page)
}
