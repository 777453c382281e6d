import { platform } from '../base/platform'
import type { CanvasGraphics } from './canvas-graphics'
import { stroke } from './canvas-paths'
import type { PaintContext } from './paint-context'
import type { FillBox, FillColor, GradientFill, GradientStop, LinearShade, PathShade } from './renderer-base'

type Graphics = CanvasGraphics<PaintContext>

/**
 * Gradient in a form that a canvas can paint. Gradients of nested rectangles are rendered once to a picture, which is
 * then stretched.
 */
type CanvasFill = { readonly style: CanvasGradient } | { readonly picture: HTMLCanvasElement }

/**
 * Fills that have been created, by gradient. Callers pass the same object when they paint a gradient again. Dark pages
 * have fills with inverted colours.
 */
const known = { plain: new WeakMap<GradientFill, CanvasFill>(), inverted: new WeakMap<GradientFill, CanvasFill>() }

function canvasFillOf(graphics: Graphics, gradient: Readonly<GradientFill>): CanvasFill {
  const fills = graphics.invertsColors ? known.inverted : known.plain
  let fill = fills.get(gradient)
  if (!fill) fills.set(gradient, (fill = createFill(graphics, gradient)))
  return fill
}

/**
 * Strokes the current path, which is kept. Instead of a gradient of nested rectangles, the colour of the pen is used.
 */
export function strokeGradient(graphics: Graphics, gradient: Readonly<GradientFill>): void {
  const fill = graphics.kind === 'bounds' ? undefined : canvasFillOf(graphics, gradient)
  graphics.withIntegerGrid(false, () => stroke(graphics, fill && 'style' in fill ? fill.style : undefined))
}

/** Fills the current path, which is kept. */
export function fillGradient(graphics: Graphics, gradient: Readonly<GradientFill>): void {
  const { context, kind, globalAlpha } = graphics
  if (gradient.stops.length === 0) return
  if (kind === 'bounds') return context.fill()
  const fill = canvasFillOf(graphics, gradient)
  context.globalAlpha = globalAlpha
  graphics.withIntegerGrid(false, () => {
    if ('style' in fill) {
      context.fillStyle = fill.style
      context.fill()
      return
    }
    const { x, y, width, height } = gradient.box
    context.save()
    context.clip()
    context.drawImage(fill.picture, x, y, width, height)
    context.restore()
  })
}

function createFill(graphics: Graphics, { box, stops, shade }: Readonly<GradientFill>): CanvasFill {
  const styleOf = ({ red, green, blue, alpha }: FillColor): string => graphics.shownColor(red, green, blue, alpha).style
  if ('path' in shade && shade.path !== 'circle') return { picture: paintRectangles(box, stops, shade.focus, styleOf) }
  const style =
    'path' in shade ? circles(graphics.context, box, shade) : lines(graphics.context, gradientLine(box, shade))
  for (const { position, color } of stops) style.addColorStop(Math.max(0, Math.min(1, position)), styleOf(color))
  return { style }
}

interface GradientLine {
  readonly x1: number
  readonly y1: number
  readonly x2: number
  readonly y2: number
}

/**
 * Returns the line from the first to the last colour. It runs through the middle of the box and is so long that both
 * colours are in corners.
 */
function gradientLine({ x, y, width, height }: FillBox, { angle, scale }: LinearShade): GradientLine {
  const along = { x: Math.cos(angle) * (scale ? width : 1), y: Math.sin(angle) * (scale ? height : 1) }
  const size = Math.hypot(along.x, along.y) || 1
  const [dx, dy] = [along.x / size, along.y / size]
  const half = (Math.abs(dx) * width + Math.abs(dy) * height) / 2
  const [middleX, middleY] = [x + width / 2, y + height / 2]
  return { x1: middleX - dx * half, y1: middleY - dy * half, x2: middleX + dx * half, y2: middleY + dy * half }
}

function lines(context: PaintContext, { x1, y1, x2, y2 }: GradientLine): CanvasGradient {
  return context.createLinearGradient(x1, y1, x2, y2)
}

/** Creates a radial gradient from the middle of the focus to the farthest corner of the box. */
function circles(context: PaintContext, box: FillBox, { focus }: PathShade): CanvasGradient {
  const [x, y] = [focus.x + focus.width / 2, focus.y + focus.height / 2]
  const across = Math.max(Math.abs(x - box.x), Math.abs(box.x + box.width - x))
  const down = Math.max(Math.abs(y - box.y), Math.abs(box.y + box.height - y))
  const radius = Math.hypot(across, down)
  const inner = Math.min(Math.hypot(focus.width, focus.height) / 2, radius)
  return context.createRadialGradient(x, y, inner, x, y, radius)
}

/** Width and height of the picture of a gradient, in pixels. Stretched over a shape, it shows no visible steps. */
const pictureSide = 128
const colorCount = 256

function paintRectangles(
  box: FillBox,
  stops: readonly GradientStop[],
  focus: FillBox,
  styleOf: (color: FillColor) => string,
): HTMLCanvasElement {
  const picture = platform.createCanvas(pictureSide, pictureSide)
  const colors = platform.createCanvas(colorCount, 1).getContext('2d')
  const context = picture.getContext('2d')
  if (!context || !colors) return picture
  const row = colors.createLinearGradient(0, 0, colorCount, 0)
  for (const { position, color } of stops) row.addColorStop(Math.max(0, Math.min(1, position)), styleOf(color))
  colors.fillStyle = row
  colors.fillRect(0, 0, colorCount, 1)
  const { data } = colors.getImageData(0, 0, colorCount, 1)
  const image = context.createImageData(pictureSide, pictureSide)
  const across = distances(box.x, box.width, focus.x, focus.width)
  const down = distances(box.y, box.height, focus.y, focus.height)
  for (let y = 0, at = 0; y < pictureSide; y++) {
    for (let x = 0; x < pictureSide; x++, at += 4) {
      const color = 4 * Math.min(colorCount - 1, Math.floor(Math.max(across[x]!, down[y]!) * colorCount))
      image.data.set(data.subarray(color, color + 4), at)
    }
  }
  context.putImageData(image, 0, 0)
  return picture
}

/** Returns the distance of each pixel from the focus: 0 inside the focus, 1 at the edge of the box. */
function distances(start: number, length: number, focusStart: number, focusLength: number): readonly number[] {
  const focusEnd = focusStart + focusLength
  return Array.from({ length: pictureSide }, (_, i) => {
    const at = start + ((i + 0.5) / pictureSide) * length
    if (at < focusStart) return Math.min(1, (focusStart - at) / (focusStart - start))
    return at > focusEnd ? Math.min(1, (at - focusEnd) / (start + length - focusEnd)) : 0
  })
}
