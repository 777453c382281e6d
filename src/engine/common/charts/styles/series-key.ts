import { millimetresPerPixel, millimetresPerPoint } from '../../base/constants/units'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { Matrix2D } from '../../graphics/matrix-2d'
import type { PathPen } from '../../graphics/path-pen'
import type { RendererBase } from '../../graphics/renderer-base'
import { ShapePainter, type PaintedOutline } from '../../graphics/shape-painter'
import type { CExtendedSeries } from '../model/parts/extended-parts'
import type { ChartSeries } from '../model/parts/series'
import { hasInside, traceMarker } from './marker-path'
import { getPointFormat } from './point-format'

/** Size of a legend key, in mm. */
interface KeySize {
  readonly width: number
  readonly height: number
}

function outlineOf({ width, height }: KeySize, isFilled: boolean, trace: (pen: PathPen) => void): PaintedOutline {
  const path = {
    list: { isFilled, isStroked: true },
    replay(pen: PathPen): boolean {
      trace(pen)
      return true
    },
  }
  return { geometry: path, width, height, paths: [path], getBounds: () => undefined }
}

const inPlace = Object.freeze(new Matrix2D())

/**
 * Paints the key beside a name in the legend: the fill of a series or point, or a piece of its line with a marker. The
 * upper left corner is at the renderer's origin.
 */
export function drawSeriesKey(
  renderer: RendererBase,
  series: ChartSeries | CExtendedSeries,
  index: number,
  size: KeySize,
  format = getPointFormat(series, index),
): void {
  const { width, height } = size
  const { brush, pen, marker } = format
  const bounds = { left: 0, top: 0, right: width, bottom: height }
  const shape = { transform: inPlace, extX: width, extY: height, bounds }
  const middle = { x: width / 2, y: height / 2 }
  const painter = new ShapePainter(renderer, shape, brush, pen)
  if (brush) return painter.draw()
  const line = outlineOf(size, false, to => {
    to.moveTo(0, middle.y)
    to.lineTo(width, middle.y)
  })
  painter.draw(line)
  if (!marker) return
  const outline = outlineOf(size, hasInside(marker.symbol), to =>
    traceMarker(to, marker.symbol, middle, marker.size * millimetresPerPoint),
  )
  new ShapePainter(renderer, shape, marker.brush, marker.pen).draw(outline)
}

/** Paints the legend key of a series on a whole canvas, for screens that list series. */
export function drawSample(series: ChartSeries | CExtendedSeries, canvas: HTMLCanvasElement): void {
  const { width, height } = canvas
  const context = canvas.getContext('2d')
  if (!context || width <= 0 || height <= 0) return
  context.clearRect(0, 0, width, height)
  const [widthMm, heightMm] = [width * millimetresPerPixel, height * millimetresPerPixel]
  const renderer = new CanvasGraphics(context, { width, height, widthMm, heightMm })
  renderer.setIntegerGrid(false)
  drawSeriesKey(renderer, series, 0, { width: widthMm, height: heightMm })
}
