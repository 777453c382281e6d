/** What stands above text on pages: the colour of what is selected, its handles, and the line below composed letters. */
import type { PageRect, SelectionBounds } from '../../word/text/block-element'
import { platform } from '../base/platform'
import { Matrix2D, type Point } from '../graphics/matrix-2d'
import type { OverlayCanvas } from '../graphics/overlay-canvas'
import type { ViewPort } from './view-port'

/** Text of a rectangle on a page, which is turned by its transform. */
export interface TurnedRect {
  readonly rect: PageRect
  readonly transform: Readonly<Matrix2D> | undefined
}

type Screen = Pick<ViewPort, 'toScreen'>

const selectionColor = 'rgb(51, 102, 204)'
const selectionAlpha = 0.2

/** The diameter of the handles for fingers, in layout pixels. */
const handleSize = 14

/** Where rectangles touch, nothing is darker. */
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

/** The line below what the keyboard still composes. */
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

/** The handles stand where fingers grab them: at the first and the last corner of the selection. */
export function drawTextHandles(
  view: Screen,
  overlay: OverlayCanvas,
  bounds: SelectionBounds,
  transform: Readonly<Matrix2D> | undefined,
): void {
  const { pixelRatio } = platform.screen
  const [start] = cornersOf(view, bounds.start, transform)
  const [, , end] = cornersOf(view, bounds.end, transform)
  // Beside the text, so that it can still be read.
  const aside = (handleSize / 3) * pixelRatio
  const places = [
    { x: start!.x - aside, y: start!.y - aside },
    { x: end!.x + aside, y: end!.y + aside },
  ]
  for (const { x, y } of places) {
    if (x < 0 || y < 0 || x > overlay.canvas.width || y > overlay.canvas.height) continue
    overlay.drawCircle(x, y, handleSize * pixelRatio, { fill: selectionColor, stroke: '#fff' })
  }
}

/** Upper left, upper right, lower right, lower left; in device pixels. */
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
