/** Border lines, which are painted on whole pixels if they are horizontal or vertical on the screen. */
import type { CanvasGraphics } from './canvas-graphics'
import { applyPen, isTurned, isUpright, pixelAt, pixelsPerUnit } from './canvas-paths'
import type { PaintContext } from './paint-context'
import { LineAlignment } from './renderer-base'

type Graphics = CanvasGraphics<PaintContext>

/** Placement of a border line relative to its nominal position. */
interface LinePlace {
  /** Returns the first pixel of a line, counted from the pixel at the nominal position. `thickness` is in pixels. */
  readonly firstPixel: (thickness: number) => number
  /** Distance of the line's middle from the nominal position, in line thicknesses. Used for slanted lines. */
  readonly middle: number
}

const linePlaces: Readonly<Record<LineAlignment, LinePlace>> = {
  [LineAlignment.After]: { firstPixel: () => 0, middle: 0 },
  [LineAlignment.Center]: { firstPixel: thickness => -Math.floor(thickness / 2), middle: 0 },
  [LineAlignment.Before]: { firstPixel: thickness => 1 - thickness, middle: 0 },
}

const doublePlaces: readonly LinePlace[] = [
  { firstPixel: thickness => -thickness, middle: -0.5 },
  { firstPixel: thickness => thickness, middle: 1.5 },
]

export function drawHorizontalLine(
  graphics: Graphics,
  alignment: LineAlignment,
  y: number,
  x1: number,
  x2: number,
  thickness: number,
): void {
  drawLine(graphics, { isVertical: false, position: y, start: x1, end: x2, thickness }, linePlaces[alignment])
}

export function drawVerticalLine(
  graphics: Graphics,
  alignment: LineAlignment,
  x: number,
  y1: number,
  y2: number,
  thickness: number,
): void {
  drawLine(graphics, { isVertical: true, position: x, start: y1, end: y2, thickness }, linePlaces[alignment])
}

export function drawDoubleHorizontalLine(
  graphics: Graphics,
  y: number,
  x1: number,
  x2: number,
  thickness: number,
): void {
  for (const place of doublePlaces)
    drawLine(graphics, { isVertical: false, position: y, start: x1, end: x2, thickness }, place)
}

interface BorderLine {
  readonly isVertical: boolean
  /** y of a horizontal line, or x of a vertical one. */
  readonly position: number
  readonly start: number
  readonly end: number
  readonly thickness: number
}

function drawLine(graphics: Graphics, line: BorderLine, place: LinePlace): void {
  const { fullTransform } = graphics
  if (isUpright(fullTransform)) drawSharpLine(graphics, line, place, line.isVertical)
  else if (isTurned(fullTransform)) drawSharpLine(graphics, line, place, !line.isVertical)
  else drawSlantedLine(graphics, line, place)
}

/** Returns x1, y1, x2 and y2 of a line in the units of the current transform. */
function endsOf({ isVertical, position, start, end }: BorderLine): readonly [number, number, number, number] {
  return isVertical ? [position, start, position, end] : [start, position, end, position]
}

/**
 * Paints a horizontal or vertical line as rectangles, because browsers paint single pixels of a long stroke lighter.
 */
function drawSharpLine(graphics: Graphics, line: BorderLine, place: LinePlace, isVertical: boolean): void {
  const { context, fullTransform, penColor, dashPattern, globalAlpha } = graphics
  const { a, b, c, d } = fullTransform
  const [x1, y1, x2, y2] = endsOf(line)
  const from = { x: pixelAt(fullTransform.mapX(x1, y1)), y: pixelAt(fullTransform.mapY(x1, y1)) }
  const to = { x: pixelAt(fullTransform.mapX(x2, y2)), y: pixelAt(fullTransform.mapY(x2, y2)) }

  const scale = pixelsPerUnit(fullTransform)
  const thickness = Math.max(1, Math.round(scale * line.thickness))
  const first = place.firstPixel(thickness)
  const growsBackwards = (line.isVertical ? a + b : c + d) < 0
  const shift = growsBackwards ? 1 - thickness - first : first

  const start = isVertical
    ? { x: from.x + shift, y: Math.min(from.y, to.y) }
    : { x: Math.min(from.x, to.x), y: from.y + shift }
  const length = (isVertical ? Math.abs(to.y - from.y) : Math.abs(to.x - from.x)) + 1
  const dashes = dashPattern.map(part => part * scale)
  graphics.withIntegerGrid(true, () => {
    context.fillStyle = penColor.style
    context.globalAlpha = globalAlpha
    fillPixelLine(context, { ...start, length, thickness, isVertical }, dashes)
  })
  graphics.beginPath()
}

/** Horizontal or vertical line in device pixels. (x, y) is its upper or left end. */
interface PixelLine {
  readonly x: number
  readonly y: number
  readonly length: number
  readonly thickness: number
  readonly isVertical: boolean
}

/** Longest line, in pixels, that is painted with dashes. No canvas is that long. */
const longestDashedLine = 0xffff

/** Fills the pixels of a line or of its dashes. `dashes` contains alternating lengths of dashes and gaps, in pixels. */
export function fillPixelLine(context: PaintContext, line: PixelLine, dashes: readonly number[]): void {
  const { x, y, length, thickness, isVertical } = line
  const fillPart = (from: number, to: number) => {
    if (isVertical) context.fillRect(x, y + from, thickness, to - from)
    else context.fillRect(x + from, y, to - from, thickness)
  }
  // Shorter dashes and gaps would merge.
  const isSolid = dashes.length === 0 || dashes.some(part => part < 0.5) || length > longestDashedLine
  if (isSolid) return fillPart(0, length)
  let end = 0
  for (let part = 0; end < length; part++) {
    const start = Math.round(end)
    end += dashes[part % dashes.length]!
    if (part % 2 === 0) fillPart(start, Math.min(Math.round(end), length))
  }
}

function drawSlantedLine(graphics: Graphics, line: BorderLine, { middle }: LinePlace): void {
  const { context, fullTransform } = graphics
  const [x1, y1, x2, y2] = endsOf({ ...line, position: line.position + middle * line.thickness })
  graphics.withIntegerGrid(false, () => {
    applyPen(graphics, 1)
    context.lineWidth = Math.max(line.thickness, 1 / pixelsPerUnit(fullTransform))
    context.beginPath()
    context.moveTo(x1, y1)
    context.lineTo(x2, y2)
    context.stroke()
    graphics.beginPath()
  })
}
