import { transformFields } from '../../common/drawing/objects/drawing-props'
import { StaleAfter } from '../../common/drawing/objects/drawing-staleness'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { measureDrawing, measureWithText } from '../text/floating/drawing-room'
import { CDrawingExtent, type CParagraphDrawing, type CRelativeSize } from '../text/floating/paragraph-drawing'
import type { PageBox } from './drawing-placement'

/** Horizontal references of relative sizes, as numbered in files. */
const across = { insideMargin: 0, leftMargin: 1, margin: 2, outsideMargin: 3, page: 4, rightMargin: 5 } as const
/** Vertical references of relative sizes, as numbered in files. */
const down = { bottomMargin: 0, insideMargin: 1, margin: 2, outsideMargin: 3, page: 4, topMargin: 5 } as const

const mostPercent = 1000

function widthOf(from: number, { page, text, isEven }: PageBox): number {
  const [left, right] = [text.left - page.left, page.right - text.right]
  if (from === across.page) return page.right - page.left
  if (from === across.leftMargin) return left
  if (from === across.rightMargin) return right
  if (from === across.insideMargin) return isEven ? right : left
  if (from === across.outsideMargin) return isEven ? left : right
  return text.right - text.left
}

function heightOf(from: number, { page, text, isEven }: PageBox): number {
  const [top, bottom] = [text.top - page.top, page.bottom - text.bottom]
  if (from === down.page) return page.bottom - page.top
  if (from === down.topMargin) return top
  if (from === down.bottomMargin) return bottom
  if (from === down.insideMargin) return isEven ? bottom : top
  if (from === down.outsideMargin) return isEven ? top : bottom
  return text.bottom - text.top
}

/** Returns the size in mm. Undefined without a relative size. */
function sizeOf(size: Readonly<CRelativeSize> | undefined, partOf: typeof widthOf, box: PageBox): number | undefined {
  const { RelativeFrom = across.margin, Percent = 0 } = size ?? {}
  return Percent > 0 ? (partOf(RelativeFrom, box) * Math.min(Percent, mostPercent)) / 100 : undefined
}

/**
 * Applies a drawing's relative size on its page, and gives it the room that its text needs. This isn't recorded in the
 * undo history, because the size is derived from the document.
 */
export function updateRelativeSize(drawing: CParagraphDrawing, box: PageBox): void {
  const { graphic, placement } = drawing
  if (!(graphic instanceof GraphicObjectBase)) return
  const { extX = 0, extY = 0 } = graphic.getFrame()
  const width = sizeOf(placement.SizeRelH, widthOf, box) ?? extX
  const height = (drawing.graphic?.growsWithText ? undefined : sizeOf(placement.SizeRelV, heightOf, box)) ?? extY
  if (Math.abs(width - extX) >= 0.001 || Math.abs(height - extY) >= 0.001) {
    transformFields.extX.put(graphic, width)
    transformFields.extY.put(graphic, height)
    graphic.markStale(StaleAfter.Extents)
    drawing.extent = new CDrawingExtent({ Width: width, Height: height }).share()
    graphic.recalculate()
    measureDrawing(drawing)
  }
  measureWithText(drawing)
}
