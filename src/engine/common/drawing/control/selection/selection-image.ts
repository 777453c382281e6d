import { renderDrawingToPicture } from '../../../graphics/drawing-picture'
import type { PixelBounds } from '../../../graphics/renderer-base'
import type { GraphicObjectsController } from '../controller'
import { getSelectedDrawings } from './selection'

interface SelectionImage {
  /** Data URL of the picture. */
  readonly src: string
  /** Width in screen pixels. */
  readonly width: number
  /** Height in screen pixels. */
  readonly height: number
  readonly bounds: PixelBounds
}

/** Returns a picture of the selected drawings as they look on the page, or undefined if nothing is visible. */
export function getSelectionImage(controller: GraphicObjectsController): SelectionImage | undefined {
  const drawings = getSelectedDrawings(controller)
  if (drawings.length === 0) return undefined
  const picture = renderDrawingToPicture(renderer => {
    for (const drawing of drawings) drawing.draw(renderer)
  })
  if (!picture) return undefined
  const { canvas, bounds } = picture
  return { src: canvas.toDataURL('image/png'), width: bounds.r - bounds.x, height: bounds.b - bounds.y, bounds }
}
