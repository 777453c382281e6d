import { editorSkin } from '../../../common/graphics/editor-skin'
import type { ThumbnailRect } from './thumbnail-places'

export interface FramedThumbnail {
  readonly rect: ThumbnailRect
  readonly isSelected: boolean
  readonly isHovered: boolean
  /** Whether another user has locked the slide. */
  readonly isLocked: boolean
}

const lockedColor = '#d9534f'
/** Width of the frame around a selected, hovered or locked thumbnail, in layout pixels. */
const frameWidth = 2
const hoverAlpha = 0.5

/** Draws the background of the strip and the frames of the thumbnails. */
export function drawThumbnailFrames(
  context: CanvasRenderingContext2D,
  thumbnails: readonly FramedThumbnail[],
  pixelRatio: number,
): void {
  const { width, height } = context.canvas
  const { 'canvas-background': ground, 'canvas-page-border': border, guide } = editorSkin.colors
  context.fillStyle = ground
  context.fillRect(0, 0, width, height)
  for (const { rect, isSelected, isHovered, isLocked } of thumbnails) {
    const isFramed = isLocked || isSelected || isHovered
    const thick = Math.round((isFramed ? frameWidth : 1) * pixelRatio)
    context.globalAlpha = isHovered && !isSelected && !isLocked ? hoverAlpha : 1
    context.strokeStyle = isLocked ? lockedColor : isFramed ? guide : border
    context.lineWidth = thick
    const [left, top] = [rect.left - thick / 2, rect.top - thick / 2]
    context.strokeRect(left, top, rect.right - rect.left + thick, rect.bottom - rect.top + thick)
  }
  context.globalAlpha = 1
}
