/** Colours and drawing functions for the parts of form controls. Lengths are in mm. */
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { millimetresPerPixel } from '../../../common/base/constants/units'
import { TextLine } from '../../../common/drawing/shape-text/text-line'
import { keepUntilFontsChange } from '../../../common/libfont/fonts-version'
import { DefaultStyles } from '../../format/style-cache'

type Color = readonly [red: number, green: number, blue: number]

export const controlColors = {
  frame: [202, 202, 202],
  markFrame: [140, 140, 140],
  mark: [51, 51, 51],
  mixed: [170, 170, 170],
  field: [255, 255, 255],
  button: [243, 243, 243],
  pressed: [218, 218, 218],
  chosen: [205, 225, 245],
} satisfies Readonly<Record<string, Color>>

const opaque = 255
const cornerRadius = 2

export function setPen(renderer: RendererBase, color: Color, micrometres = 0): void {
  renderer.setPenColor(...color, opaque)
  renderer.setPenWidth(micrometres)
}

export function fillBox(renderer: RendererBase, { x, y, width, height }: FillBox, color: Color): void {
  renderer.setBrushColor(...color, opaque)
  renderer.fillRect(x, y, width, height)
}

/**
 * Draws a frame with round corners and clips everything that is drawn later to its inside. Saves the renderer's state,
 * which the caller has to restore. `radius` is in pixels.
 */
export function drawRoundedFrameAndClip(
  renderer: RendererBase,
  box: FillBox,
  radius: number = cornerRadius,
  color: Color = controlColors.frame,
): void {
  renderer.saveState()
  setPen(renderer, color)
  const path = (): void => roundedPath(renderer, box, radius * millimetresPerPixel)
  renderer.beginPath()
  path()
  renderer.stroke()
  renderer.endPath()
  renderer.beginClipPath()
  path()
  renderer.endClipPath()
}

function roundedPath(renderer: RendererBase, { x, y, width: w, height: h }: FillBox, radius: number): void {
  const r = Math.min(radius, w / 2, h / 2)
  renderer.moveTo(x, y + r)
  renderer.quadTo(x, y, x + r, y)
  renderer.lineTo(x + w - r, y)
  renderer.quadTo(x + w, y, x + w, y + r)
  renderer.lineTo(x + w, y + h - r)
  renderer.quadTo(x + w, y + h, x + w - r, y + h)
  renderer.lineTo(x + r, y + h)
  renderer.quadTo(x, y + h, x, y + h - r)
  renderer.closePath()
}

/** Draws a part of a control, such as a button, with a fill and a frame. */
export function drawFramedBox(
  renderer: RendererBase,
  box: FillBox,
  fill: Color,
  frame: Color = controlColors.frame,
): void {
  renderer.setBrushColor(...fill, opaque)
  roundedBox(renderer, box)
  renderer.fill()
  renderer.endPath()
  strokeFrame(renderer, box, frame)
}

/**
 * Draws a frame with round corners. Must be called after the contents are drawn, because they would cover half of the
 * line.
 */
export function strokeFrame(renderer: RendererBase, box: FillBox, color: Color = controlColors.frame): void {
  setPen(renderer, color)
  roundedBox(renderer, box)
  renderer.stroke()
  renderer.endPath()
}

function roundedBox(renderer: RendererBase, box: FillBox): void {
  renderer.beginPath()
  roundedPath(renderer, box, cornerRadius * millimetresPerPixel)
}

export function strokeLine(renderer: RendererBase, points: readonly (readonly [x: number, y: number])[]): void {
  renderer.beginPath()
  points.forEach(([x, y], index) => (index === 0 ? renderer.moveTo(x, y) : renderer.lineTo(x, y)))
  renderer.stroke()
  renderer.endPath()
}

// Rows of lists

/** Font size of the rows, in points. */
const rowTextSize = 10
/** Number of texts whose layout is kept. It is more than a screen shows. */
const mostTexts = 500

const textsOfFont = keepUntilFontsChange((_font: string) => new Map<string, TextLine>())

/** Returns the layout of a text in the default font of the workbook. The layouts of the last 500 texts are cached. */
export function formControlTextCache(text: string): TextLine {
  const { name = '' } = DefaultStyles.font
  const texts = textsOfFont(name)
  const line = texts.get(text) ?? new TextLine(text, { name, size: rowTextSize })
  texts.delete(text)
  texts.set(text, line)
  const [oldest] = texts.keys()
  if (texts.size > mostTexts && oldest !== undefined) texts.delete(oldest)
  return line
}

export const rowHeight = (): number => formControlTextCache('').height

/** Draws the text of a row. `x` and `y` are relative to the control, and `transform` is that of the control. */
export function drawRowText(
  renderer: RendererBase,
  text: string,
  transform: Readonly<Matrix2D>,
  { x, y }: { readonly x: number; readonly y: number },
): void {
  if (text !== '') formControlTextCache(text).draw(renderer, new Matrix2D(1, 0, 0, 1, x, y).multiply(transform))
}
