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
/** From the corner of the text to the middle of its handle, in each direction: so the text can still be read. */
const handleDistance = handleSize / 3
/** So far a handle reaches beyond the text, in layout pixels. */
export const handleReach = handleDistance + handleSize / 2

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

/**
 * The handles stand where fingers grab them: at the first and the last corner of the selection. They stay in the view as long as
 * their corner does.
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
  const within = (place: number, length: number): number => Math.max(size / 2, Math.min(place, length - size / 2))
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
