import type { PaintContext } from '../paint-context'

/** Content that a button in an empty frame inserts. Also the name of the button's icon. */
export type ButtonKind = 'image' | 'image_url' | 'table' | 'chart' | 'audio' | 'video' | 'smartart'

type Trace = (context: PaintContext) => void

const polyline =
  (...points: readonly (readonly [number, number])[]): Trace =>
  context =>
    points.forEach(([x, y], index) => (index === 0 ? context.moveTo(x, y) : context.lineTo(x, y)))
const box =
  (x: number, y: number, width: number, height: number): Trace =>
  context =>
    context.rect(x, y, width, height)

const picture = [box(3, 5, 18, 14), polyline([4, 17], [9, 11], [13, 15], [16, 12], [20, 16]), box(15, 8, 2, 2)]

/** Lines of each icon, in a square of 24 × 24 units. */
const icons: Readonly<Record<ButtonKind, readonly Trace[]>> = {
  image: picture,
  image_url: [
    box(3, 3, 18, 12),
    polyline([4, 13], [9, 8], [14, 13]),
    polyline([11, 17], [7, 17], [7, 21], [11, 21]),
    polyline([13, 17], [17, 17], [17, 21], [13, 21]),
    polyline([10, 19], [14, 19]),
  ],
  table: [box(3, 5, 18, 14), polyline([3, 10], [21, 10]), polyline([3, 14.5], [21, 14.5]), polyline([12, 5], [12, 19])],
  chart: [polyline([3, 4], [3, 20], [21, 20]), box(6, 12, 3, 8), box(11, 7, 3, 13), box(16, 10, 3, 10)],
  audio: [
    polyline([4, 10], [8, 10], [13, 5], [13, 19], [8, 14], [4, 14], [4, 10]),
    polyline([16, 9], [18, 12], [16, 15]),
  ],
  video: [box(3, 6, 12, 12), polyline([15, 11], [21, 7], [21, 17], [15, 13])],
  smartart: [
    box(9, 3, 6, 5),
    box(3, 16, 6, 5),
    box(15, 16, 6, 5),
    polyline([12, 8], [12, 12]),
    polyline([6, 16], [6, 12], [18, 12], [18, 16]),
  ],
}

const sideOfIcon = 24

/** Paints the icon of a button. (x, y) is its upper left corner. All lengths are in device pixels. */
export function paintButtonIcon(
  context: PaintContext,
  kind: ButtonKind,
  x: number,
  y: number,
  size: number,
  isPressed: boolean,
): void {
  context.save()
  context.translate(x, y)
  context.scale(size / sideOfIcon, size / sideOfIcon)
  context.strokeStyle = isPressed ? '#fff' : '#444c56'
  context.lineWidth = 1.5
  context.lineJoin = 'round'
  context.beginPath()
  for (const trace of icons[kind]) trace(context)
  context.stroke()
  context.restore()
}
