/** Draws what lies over the text of pages: the selection, its handles and the line below composed text. */
import type { PageRect, SelectionBounds } from '../../word/text/block-element'
import { platform } from '../base/platform'
import { Matrix2D, type Point } from '../graphics/matrix-2d'
import type { OverlayCanvas } from '../graphics/overlay-canvas'
import type { ViewPort } from './view-port'

/** Rectangle on a page that contains text, with the transform of the text if it is turned. */
export interface TurnedRect {
  readonly rect: PageRect
  readonly transform: Readonly<Matrix2D> | undefined
}

type Screen = Pick<ViewPort, 'toScreen'>

const selectionColor = 'rgb(51, 102, 204)'
const selectionAlpha = 0.2

/** Diameter of the selection handles, in layout pixels. They are made for fingers. */
const handleSize = 14
/**
 * Horizontal and vertical distance between the corner of the text and the centre of its handle, in layout pixels. It
 * keeps the text readable.
 */
const handleDistance = handleSize / 3
/** Distance by which a handle reaches beyond the text, in layout pixels. */
export const handleReach = handleDistance + handleSize / 2

/** Highlights selected text. The colour isn't darker where rectangles overlap. */
export function drawSelectedText(view: Screen, overlay: OverlayCanvas, rects: readonly TurnedRect[]): void {
  if (rects.length === 0) return
  overlay.paint(context => {
    context.globalAlpha = selectionAlpha
    context.fillStyle = selectionColor
    context.beginPath()
    for (const { rect, transform } of rects) {
      const corners = cornersOf(view, rect, transform).map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }))
      corners.forEach(({ x, y }, i) => {
        overlay.checkPoint(x, y)
        if (i === 0) context.moveTo(x, y)
        else context.lineTo(x, y)
      })
      context.closePath()
    }
    context.fill()
  })
}

/** Underlines text that the keyboard is still composing. */
export function drawComposedText(view: Screen, overlay: OverlayCanvas, rects: readonly TurnedRect[]): void {
  if (rects.length === 0) return
  overlay.paint(context => {
    context.strokeStyle = '#000'
    context.beginPath()
    for (const { rect, transform } of rects) {
      const [, , right, left] = cornersOf(view, rect, transform)
      overlay.checkPoint(left!.x, left!.y)
      overlay.checkPoint(right!.x, right!.y)
      context.moveTo(left!.x, left!.y)
      context.lineTo(right!.x, right!.y)
    }
    context.stroke()
  })
}

/**
 * Draws the selection handles at the first and the last corner of the selection, where fingers grab them. A handle
 * stays completely inside the view as long as its corner is visible.
 */
export function drawTextHandles(
  view: Screen,
  overlay: OverlayCanvas,
  bounds: SelectionBounds,
  transform: Readonly<Matrix2D> | undefined,
): void {
  const { pixelRatio } = platform.screen
  const [start] = cornersOf(view, bounds.start, transform)
  const [, , end] = cornersOf(view, bounds.end, transform)
  const { width, height } = overlay.canvas
  const size = handleSize * pixelRatio
  const within = (position: number, length: number): number => Math.max(size / 2, Math.min(position, length - size / 2))
  for (const [corner, side] of [
    [start!, -1],
    [end!, 1],
  ] as const) {
    if (corner.x < 0 || corner.y < 0 || corner.x > width || corner.y > height) continue
    const aside = side * handleDistance * pixelRatio
    const colors = { fill: selectionColor, stroke: '#fff' }
    overlay.drawCircle(within(corner.x + aside, width), within(corner.y + aside, height), size, colors)
  }
}

/** Returns the upper left, upper right, lower right and lower left corner of a rectangle, in device pixels. */
function cornersOf(view: Screen, rect: PageRect, transform?: Readonly<Matrix2D>): readonly Point[] {
  const { x, y, width, height, page } = rect
  const { pixelRatio } = platform.screen
  const toPage = transform ?? new Matrix2D()
  return [
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
  ].map(([left, top]) => {
    const point = view.toScreen({ x: toPage.mapX(left!, top!), y: toPage.mapY(left!, top!), page })
    return { x: point.x * pixelRatio, y: point.y * pixelRatio }
  })
}
