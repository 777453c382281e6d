import { renderDrawingToPicture } from '../../graphics/drawing-picture'
import type { PixelBounds } from '../../graphics/renderer-base'
import type { GraphicObjectsController } from './controller'
import { getSelectedDrawings } from './selection'

interface SelectionImage {
  /** A data address. */
  readonly src: string
  /** In pixels of the screen. */
  readonly width: number
  readonly height: number
  readonly bounds: PixelBounds
}

/** What is selected as one picture, as it looks on the page. Undefined when nothing of it can be seen. */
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
