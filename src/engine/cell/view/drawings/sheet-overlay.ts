/**
 * Draws contents that can cover all sheets of a workbook, above their drawings: a tiled picture, and a layer of items.
 */
import { isNativeEditor } from '../../../common/base/native-host'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { OverlayCanvas } from '../../../common/graphics/overlay-canvas'
import type { PageArea } from '../../../common/graphics/renderer-base'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { drawingAreaAt } from './sheet-drawing-area'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** Picture that is repeated in rows and columns. Its size is in device pixels at every zoom. */
interface TiledPicture {
  readonly image: CanvasImageSource
  readonly width: number
  readonly height: number
}

/** Position of the sheet on the canvas. */
export interface OverlayPlace {
  readonly sheetIndex: number
  /** Area with the size of the canvas that begins where cell A1 would be, in device pixels. */
  readonly viewport: PageArea
  /** Width of the canvas, in mm at the zoom of the view. */
  readonly width: number
  /** Height of the canvas, in mm at the zoom of the view. */
  readonly height: number
}

interface SheetOverlayLayer {
  readonly hasItems: boolean
  draw(overlay: OverlayCanvas, place: OverlayPlace): void
  /** Returns the item at a point of the sheet, in mm, or null if there is none. */
  hitTest(point: Point, place: OverlayPlace): unknown
}

/** Contents that are drawn above all sheets of a workbook view. */
export interface SheetOverlaySources {
  readonly tiledPicture?: TiledPicture | undefined
  readonly layer?: SheetOverlayLayer | undefined
}

function placeOf(view: SheetGridView): OverlayPlace {
  const { cellCanvas, cellsLeft, cellsTop, visibleCellRange, model } = view
  const { width, height, millimetresPerPixelX, millimetresPerPixelY } = cellCanvas
  const left = 2 * cellsLeft - view.columnLeft(visibleCellRange.c1)
  const top = 2 * cellsTop - view.rowTop(visibleCellRange.r1)
  return {
    sheetIndex: model.index,
    viewport: { left, top, right: left + width, bottom: top + height },
    width: width * millimetresPerPixelX,
    height: height * millimetresPerPixelY,
  }
}

/** Draws the overlay after everything else on the canvas of the drawings. The headers are not covered. */
export function drawSheetOverlay({ book, sheetView, view }: SheetDrawingObjects): void {
  const { canvases, overlaySources } = book
  const { tiledPicture, layer } = overlaySources
  const isTiled = tiledPicture !== undefined && tiledPicture.width > 0 && tiledPicture.height > 0
  const isCovered = isTiled || layer?.hasItems === true
  const isEmpty = !isCovered && !view.hasMarks
  if (isEmpty && !canvases.areDrawingMarksShown) return
  canvases.areDrawingMarksShown = !isEmpty
  const { overlay } = view
  const { cellCanvas, cellsLeft, cellsTop } = sheetView
  const [width, height] = [cellCanvas.width - cellsLeft, cellCanvas.height - cellsTop]
  const left = sheetView.toCanvasX(cellsLeft, width)
  overlay.paint(context => {
    // Panes clear only themselves, but the headers may have grown over what was drawn before.
    context.clearRect(0, 0, cellCanvas.width, cellsTop)
    context.clearRect(sheetView.toCanvasX(0, cellsLeft), 0, cellsLeft, cellCanvas.height)
  })
  if (!isCovered) return
  overlay.paint(context => {
    context.globalAlpha = 1
    context.beginPath()
    context.rect(left, cellsTop, width, height)
    context.clip()
    if (isTiled) {
      const { image, width: stepX, height: stepY } = tiledPicture
      for (let y = 0; y < height; y += stepY)
        for (let x = 0; x < width; x += stepX) context.drawImage(image, left + x, cellsTop + y, stepX, stepY)
    }
    if (layer?.hasItems) layer.draw(overlay, placeOf(sheetView))
  })
}

/**
 * Returns the item of the layer at a point of the canvas, or null if there is none. Always null in a native host, which
 * shows no layer.
 */
export function sheetOverlayHitTest({ book, sheetView }: SheetDrawingObjects, point: Point): unknown {
  const { layer } = book.overlaySources
  if (!layer || isNativeEditor()) return null
  const { millimetresPerPixelX, millimetresPerPixelY } = sheetView.cellCanvas
  const area = drawingAreaAt(sheetView, point)
  const onSheet = area?.toSheet(point) ?? { x: point.x * millimetresPerPixelX, y: point.y * millimetresPerPixelY }
  return layer.hitTest(onSheet, placeOf(sheetView))
}
