/** Draws the parts of a form field around its content, in mm of the unrotated page. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { traceCircle } from '../../common/graphics/trace-circle'
import { pdfColorToRgb, type RgbColor } from '../annotations/pdf-colors'
import { PdfBorderStyle } from '../module/pdf-codes'
import type { CPdfField } from './field'

const white: RgbColor = { r: 255, g: 255, b: 255 }
const grey: RgbColor = { r: 128, g: 128, b: 128 }
const lightGrey: RgbColor = { r: 191, g: 191, b: 191 }
/** Tint of fields that can be filled in. */
const fillable: RgbColor = { r: 0xdc, g: 0xe6, b: 0xf8 }
const micrometresPerPoint = millimetresPerPoint * 1000

type Rect = readonly [x: number, y: number, width: number, height: number]

function rectOf({ bounds }: CPdfField, inset = 0): Rect {
  const { left, top, right, bottom } = bounds
  return [left + inset, top + inset, right - left - 2 * inset, bottom - top - 2 * inset].map(
    length => length * millimetresPerPoint,
  ) as unknown as Rect
}

const setBrush = (renderer: RendererBase, { r, g, b }: RgbColor): void => renderer.setBrushColor(r, g, b, 255)

/** Returns the colour, or undefined if there is none. */
const colorOf = (components: readonly number[] | undefined): RgbColor | undefined =>
  [1, 3, 4].includes(components?.length ?? 0) ? pdfColorToRgb(components) : undefined

/** Draws the background and the border of a field. */
export function drawWidgetBox(field: CPdfField, renderer: RendererBase): void {
  const { background, borderColor, border } = field.props
  const { width = 1, style = PdfBorderStyle.Solid, dashes = [] } = border ?? {}
  const ground = colorOf(background)
  const line = width > 0 ? colorOf(borderColor) : undefined
  if (ground) {
    setBrush(renderer, ground)
    fillArea(field, renderer)
  }
  if (field.isRound) {
    const [x, y, across, down] = rectOf(field)
    const radius = (Math.min(across, down) - width * millimetresPerPoint) / 2
    if (line)
      strokeWith(renderer, line, width, dashes, () => traceCircle(renderer, x + across / 2, y + down / 2, radius))
    return
  }
  if (style === PdfBorderStyle.Beveled) drawInnerEdge(field, renderer, width, white, grey)
  else if (style === PdfBorderStyle.Inset) drawInnerEdge(field, renderer, width, grey, lightGrey)
  if (!line) return
  const [x, y, across, down] = rectOf(field, width / 2)
  strokeWith(renderer, line, width, style === PdfBorderStyle.Dashed ? dashes : [], () => {
    renderer.beginPath()
    if (style === PdfBorderStyle.Underline) {
      renderer.moveTo(x, y + down)
      renderer.lineTo(x + across, y + down)
      return
    }
    renderer.moveTo(x, y)
    renderer.lineTo(x + across, y)
    renderer.lineTo(x + across, y + down)
    renderer.lineTo(x, y + down)
    renderer.closePath()
  })
}

function strokeWith(
  renderer: RendererBase,
  { r, g, b }: RgbColor,
  width: number,
  dashes: readonly number[],
  trace: () => void,
): void {
  renderer.setPenColor(r, g, b, 255)
  renderer.setPenWidth(width * micrometresPerPoint)
  renderer.setDashPattern(dashes.map(length => length * millimetresPerPoint))
  trace()
  renderer.stroke()
  renderer.setDashPattern([])
}

/** Draws the lines between the cells of a field that has a cell for each character. */
export function drawCells(field: CPdfField, renderer: RendererBase, count: number): void {
  const { borderColor, border } = field.props
  const line = colorOf(borderColor)
  const { width = 1 } = border ?? {}
  if (!line || width <= 0) return
  drawUpright(field, renderer, () => {
    const { width: across, height } = field.box
    strokeWith(renderer, line, width, [], () => {
      renderer.beginPath()
      for (let cell = 1; cell < count; cell++) {
        renderer.moveTo((across * cell) / count, 0)
        renderer.lineTo((across * cell) / count, height)
      }
    })
  })
}

/**
 * Draws the inner edge of a three-dimensional border. The upper and left sides have the colour `upper`, the others
 * `lower`.
 */
function drawInnerEdge(
  field: CPdfField,
  renderer: RendererBase,
  width: number,
  upper: RgbColor,
  lower: RgbColor,
): void {
  const [x, y, across, down] = rectOf(field, width)
  const edge = width * millimetresPerPoint
  const [right, bottom] = [x + across, y + down]
  const corners = [
    [upper, [x, bottom, x, y, right, y, right - edge, y + edge, x + edge, y + edge, x + edge, bottom - edge]],
    [
      lower,
      [
        right,
        y,
        right,
        bottom,
        x,
        bottom,
        x + edge,
        bottom - edge,
        right - edge,
        bottom - edge,
        right - edge,
        y + edge,
      ],
    ],
  ] as const
  for (const [color, points] of corners) {
    setBrush(renderer, color)
    tracePolygon(renderer, points)
    renderer.fill()
  }
}

export function tracePolygon(renderer: RendererBase, points: readonly number[]): void {
  renderer.beginPath()
  for (let i = 0; i + 1 < points.length; i += 2) {
    if (i === 0) renderer.moveTo(points[i]!, points[i + 1]!)
    else renderer.lineTo(points[i]!, points[i + 1]!)
  }
  renderer.closePath()
}

/** Tints a field that can be filled in. Everything below the tint remains visible. */
export function shadeFillable(field: CPdfField, renderer: RendererBase): void {
  if (!renderer.setBlendMode) return
  renderer.saveState()
  renderer.setBlendMode('multiply')
  setBrush(renderer, fillable)
  fillArea(field, renderer)
  renderer.restoreState()
}

/** Fills the circle or rectangle of a field with the current brush. */
function fillArea(field: CPdfField, renderer: RendererBase): void {
  const [x, y, across, down] = rectOf(field)
  if (field.isRound) {
    traceCircle(renderer, x + across / 2, y + down / 2, Math.min(across, down) / 2)
    renderer.fill()
  } else renderer.fillRect(x, y, across, down)
}

/** Returns the width of the button that opens a list, for a field of this height. Both are in mm. */
export const buttonWidth = (height: number): number => Math.min(height, largestButton)
const largestButton = 7

export function drawListButton(field: CPdfField, renderer: RendererBase): void {
  drawUpright(field, renderer, () => {
    const { width, height } = field.box
    const side = buttonWidth(height)
    const [x, y, reach] = [width - side / 2, height / 2, side / 5]
    setBrush(renderer, grey)
    tracePolygon(renderer, [x - reach, y - reach / 2, x + reach, y - reach / 2, x, y + reach / 2])
    renderer.fill()
  })
}

const barWidth = 0.8

/**
 * Draws a thin scroll bar at the edge of a field with more text than it shows. `height` is the height of all lines and
 * `above` that of the hidden lines at the top, in mm.
 */
export function drawScrollBar(
  field: CPdfField,
  renderer: RendererBase,
  { height: all, above }: { readonly height: number; readonly above: number },
): void {
  drawUpright(field, renderer, () => {
    const { width, height } = field.box
    setBrush(renderer, lightGrey)
    renderer.fillRect(width - 2 * barWidth, (above / all) * height, barWidth, (height / all) * height)
  })
}

/** Darkens a field by half while it is pressed. */
export function darken(field: CPdfField, renderer: RendererBase): void {
  renderer.setBrushColor(0, 0, 0, 255 / 2)
  fillArea(field, renderer)
}

/** Draws in the upright box of a field. Nothing is drawn outside of the field's rectangle. */
export function drawUpright(
  field: CPdfField,
  renderer: RendererBase,
  draw: (toPage: Readonly<Matrix2D>) => void,
): void {
  const { toPage } = field.box
  renderer.saveState()
  renderer.addClipRect(...rectOf(field))
  renderer.setTransformMatrix(toPage)
  try {
    draw(toPage)
  } finally {
    renderer.restoreState()
  }
}
