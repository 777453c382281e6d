import { platform } from '../../../common/base/platform'
import type { ThumbnailRect } from './thumbnail-places'

type Corner = readonly [x: number, y: number]

function trace(context: CanvasRenderingContext2D, corners: readonly Corner[]): void {
  context.beginPath()
  for (const [x, y] of corners) context.lineTo(x, y)
  context.closePath()
}

/** Calls `paint` for an icon that is drawn in layout pixels. `x` and `y` are its upper left corner in device pixels. */
function paintAt(context: CanvasRenderingContext2D, x: number, y: number, color: string, paint: () => void): void {
  const { pixelRatio } = platform.screen
  context.save()
  context.translate(x, y)
  context.scale(pixelRatio, pixelRatio)
  context.fillStyle = context.strokeStyle = color
  paint()
  context.restore()
}

const star: readonly Corner[] = [
  ...([
    [10.5, 4],
    [12, 8],
    [16, 8],
    [12.5, 10.5],
    [14, 15],
  ] as const),
  ...([
    [10.5, 12.5],
    [7, 15],
    [8.5, 10.5],
    [5, 8],
    [9, 8],
  ] as const),
]
const starBox = { left: 4, top: 4, right: 16, bottom: 15 } as const

/** Draws the star beside a slide with a transition or effects. Returns its bounds, in device pixels from (x, y). */
export function drawAnimationIcon(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  color: string,
): ThumbnailRect {
  paintAt(context, x, y, color, () => {
    trace(context, star)
    context.fill()
    context.lineWidth = 0.75
    context.beginPath()
    context.moveTo(6, 4)
    context.lineTo(9, 5)
    context.moveTo(4, 6)
    context.lineTo(8, 7)
    context.stroke()
  })
  const { pixelRatio } = platform.screen
  const { left, top, right, bottom } = starBox
  return { left: left * pixelRatio, top: top * pixelRatio, right: right * pixelRatio, bottom: bottom * pixelRatio }
}

const pin: readonly Corner[] = [
  [3, 4],
  [7, 4],
  [7, 7],
  [9, 9],
  [9, 10],
  [1, 10],
  [1, 9],
  [3, 7],
]

/** Draws the pin beside a master that is kept even if no slide uses it. */
export function drawPinIcon(context: CanvasRenderingContext2D, x: number, y: number, color: string): void {
  paintAt(context, x, y, color, () => {
    context.translate(5, 9)
    context.rotate(Math.PI / 4)
    context.translate(-5, -9)
    context.lineCap = 'round'
    context.lineWidth = 1
    context.beginPath()
    context.moveTo(2, 4)
    context.lineTo(8, 4)
    context.stroke()
    trace(context, pin)
    context.fill()
    context.beginPath()
    context.moveTo(5, 10)
    context.lineTo(5, 14)
    context.stroke()
  })
}

const markerSize = 9
const markerColor = 'rgb(183,183,183)'

/**
 * Draws two triangles that point at each other, at one end of the line that marks a gap.
 * `x` and `y` are their middle in device pixels.
 */
export function drawGapMarker(context: CanvasRenderingContext2D, x: number, y: number): void {
  const { pixelRatio } = platform.screen
  paintAt(context, x - (markerSize / 2) * pixelRatio, y - (markerSize / 2) * pixelRatio, markerColor, () => {
    for (let row = 0; row < markerSize; row++) {
      const filled = (row < 5 ? row : markerSize - 1 - row) + 1
      context.fillRect(0, row, filled, 1)
      context.fillRect(markerSize - filled, row, filled, 1)
    }
  })
}
