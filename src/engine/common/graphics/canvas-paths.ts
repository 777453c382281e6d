import type { PresetPattern } from '../base/constants/drawing-codes'
import { millimetresPerPixel } from '../base/constants/units'
import { onCanvasesEmptied } from '../base/kept-canvases'
import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'
import { pictureAtSize } from '../images/shown-pictures'
import type { CanvasGraphics } from './canvas-graphics'
import { HatchPatternBrush } from './hatch-pattern-brush'
import type { Matrix2D } from './matrix-2d'
import type { PaintColor } from './paint-color'
import type { PaintContext } from './paint-context'
import type { FillBox, PatternFill, TextureFill, TwoColors } from './renderer-base'

type Graphics = CanvasGraphics<PaintContext>

/** Tolerance within which a calculated number counts as a whole number. */
export const roundingError = 1e-6

/** Returns the device pixel that contains a position. */
export function pixelAt(position: number): number {
  return Math.floor(position + roundingError)
}

/** Returns the border between two device pixels that is nearest to a position. */
function nearestEdge(position: number): number {
  return Math.floor(position + 0.5 + roundingError)
}

/**
 * Returns x of the middle of the device pixel that contains a point, so that a line of one pixel fills whole pixels.
 */
const centerX = ({ fullTransform }: Graphics, x: number, y: number) => pixelAt(fullTransform.mapX(x, y)) + 0.5
/** Returns y of the middle of the device pixel that contains a point. */
const centerY = ({ fullTransform }: Graphics, x: number, y: number) => pixelAt(fullTransform.mapY(x, y)) + 0.5

export function moveTo(graphics: Graphics, x: number, y: number): void {
  const { context } = graphics
  graphics.pixelRect = undefined
  if (graphics.getIntegerGrid()) context.moveTo(centerX(graphics, x, y), centerY(graphics, x, y))
  else context.moveTo(x, y)
}

export function lineTo(graphics: Graphics, x: number, y: number): void {
  const { context } = graphics
  graphics.pixelRect = undefined
  if (graphics.getIntegerGrid()) context.lineTo(centerX(graphics, x, y), centerY(graphics, x, y))
  else context.lineTo(x, y)
}

export function quadTo(graphics: Graphics, controlX: number, controlY: number, x: number, y: number): void {
  const { context } = graphics
  graphics.pixelRect = undefined
  if (!graphics.getIntegerGrid()) return context.quadraticCurveTo(controlX, controlY, x, y)
  context.quadraticCurveTo(
    centerX(graphics, controlX, controlY),
    centerY(graphics, controlX, controlY),
    centerX(graphics, x, y),
    centerY(graphics, x, y),
  )
}

export function curveTo(
  graphics: Graphics,
  control1X: number,
  control1Y: number,
  control2X: number,
  control2Y: number,
  x: number,
  y: number,
): void {
  const { context } = graphics
  graphics.pixelRect = undefined
  if (!graphics.getIntegerGrid()) return context.bezierCurveTo(control1X, control1Y, control2X, control2Y, x, y)
  context.bezierCurveTo(
    centerX(graphics, control1X, control1Y),
    centerY(graphics, control1X, control1Y),
    centerX(graphics, control2X, control2Y),
    centerY(graphics, control2X, control2Y),
    centerX(graphics, x, y),
    centerY(graphics, x, y),
  )
}

/** Whether a value is 0 apart from rounding errors: a rotation by 90° has sines and cosines that aren't exactly 0. */
const isNothing = (value: number, beside: number) => Math.abs(value) < Math.abs(beside) * 1e-9

/** Whether the transform keeps horizontal lines horizontal and vertical lines vertical. */
export function isUpright({ a, b, c, d }: Readonly<Matrix2D>): boolean {
  return isNothing(b, a) && isNothing(c, d)
}

/** Whether the transform makes horizontal lines vertical and vertical lines horizontal. */
export function isTurned({ a, b, c, d }: Readonly<Matrix2D>): boolean {
  return isNothing(a, b) && isNothing(d, c)
}

const isAxisParallel = (matrix: Readonly<Matrix2D>) => isUpright(matrix) || isTurned(matrix)

/** Rectangle on whole device pixels. Its width and height can be negative. */
export interface PixelBox {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

function snapRect({ fullTransform }: Graphics, x: number, y: number, width: number, height: number): PixelBox {
  const left = nearestEdge(fullTransform.mapX(x, y))
  const top = nearestEdge(fullTransform.mapY(x, y))
  return {
    left,
    top,
    width: nearestEdge(fullTransform.mapX(x + width, y + height)) - left,
    height: nearestEdge(fullTransform.mapY(x + width, y + height)) - top,
  }
}

export function rect(graphics: Graphics, x: number, y: number, width: number, height: number): void {
  const { context } = graphics
  graphics.beginPath()
  if (!graphics.getIntegerGrid()) context.rect(x, y, width, height)
  else if (isAxisParallel(graphics.fullTransform)) {
    const snapped = snapRect(graphics, x, y, width, height)
    context.rect(snapped.left, snapped.top, snapped.width, snapped.height)
    graphics.pixelRect = snapped
  } else {
    moveTo(graphics, x, y)
    lineTo(graphics, x + width, y)
    lineTo(graphics, x + width, y + height)
    lineTo(graphics, x, y + height)
    context.closePath()
  }
}

export function fillRect(graphics: Graphics, x: number, y: number, width: number, height: number): void {
  const { context } = graphics
  applyBrush(graphics)
  if (graphics.getIntegerGrid() && isAxisParallel(graphics.fullTransform)) {
    const snapped = snapRect(graphics, x, y, width, height)
    context.fillRect(snapped.left, snapped.top, snapped.width, snapped.height)
  } else {
    graphics.withIntegerGrid(false, () => context.fillRect(x, y, width, height))
  }
}

export function applyBrush({ context, brushColor, globalAlpha }: Graphics): void {
  context.fillStyle = brushColor.style
  context.globalAlpha = globalAlpha
}

/** Returns the number of device pixels per unit of length, as the average of both directions. */
export function pixelsPerUnit({ a, b, c, d }: Readonly<Matrix2D>): number {
  return Math.sqrt(((a + c) ** 2 + (b + d) ** 2) / 2)
}

export function fill(graphics: Graphics): void {
  applyBrush(graphics)
  graphics.context.fill()
}

/** Applies colour, alpha and dashes of the pen. `unit` is the length of a millimetre in units of the context. */
export function applyPen({ context, penColor, dashPattern, globalAlpha }: Graphics, unit: number): void {
  context.strokeStyle = penColor.style
  context.globalAlpha = globalAlpha
  context.setLineDash(dashPattern.map(length => length * unit))
}

/** Strokes the current path with a style, or else with the colour of the pen. */
export function stroke(graphics: Graphics, style?: CanvasGradient): void {
  if (graphics.purpose.withoutStrokes) return
  const { context, penWidth, fullTransform } = graphics
  const scale = pixelsPerUnit(fullTransform)
  const unit = graphics.getIntegerGrid() ? scale : 1
  applyPen(graphics, unit)
  if (style) context.strokeStyle = style
  context.lineWidth = penWidth === 0 ? unit / scale : penWidth * unit
  if (graphics.pixelRect && Math.round(context.lineWidth) % 2 === 1) strokePixelRect(context, graphics.pixelRect)
  else context.stroke()
}

/** Strokes a rectangle with an odd line width. Its sides lie between pixels, so the line is moved by half a pixel. */
function strokePixelRect(context: PaintContext, { left, top, width, height }: PixelBox): void {
  context.beginPath()
  context.rect(left + 0.5, top + 0.5, width, height)
  context.stroke()
  context.beginPath()
  context.rect(left, top, width, height)
}

export function drawImage(
  graphics: Graphics,
  id: string,
  { x, y, width, height }: Readonly<FillBox>,
  colors?: TwoColors,
): void {
  const image = imageLoader.findImage(id)
  if (!image) return
  const { context, fullTransform } = graphics
  context.globalAlpha = graphics.globalAlpha
  const isMirrored = fullTransform.a < 0 || fullTransform.d < 0
  const { a, b, c, d } = fullTransform
  const shown = pictureAtSize(image, width * Math.hypot(a, b), height * Math.hypot(c, d), colors)
  if (graphics.getIntegerGrid() && isUpright(fullTransform) && !isMirrored) {
    const snapped = snapRect(graphics, x, y, width, height)
    context.drawImage(shown, snapped.left, snapped.top, snapped.width, snapped.height)
  } else {
    graphics.withIntegerGrid(false, () => context.drawImage(shown, x, y, width, height))
  }
}

export function fillTexture(graphics: Graphics, texture: Readonly<TextureFill>): void {
  const image = imageLoader.findImage(texture.image)
  if (!image) return
  graphics.withIntegerGrid(false, () => {
    const { context, kind, globalAlpha } = graphics
    context.save()
    if (texture.matrix) {
      const { a, b, c, d, e, f } = texture.matrix
      context.transform(a, b, c, d, e, f)
    }
    context.translate(texture.offsetX, texture.offsetY)
    context.scale(texture.scaleX, texture.scaleY)
    context.globalAlpha = globalAlpha * Math.min(Math.max(texture.alpha, 0), 1)
    const pattern = kind === 'bounds' ? null : context.createPattern(mirrorTile(image, texture), 'repeat')
    if (pattern) context.fillStyle = pattern
    if (pattern || kind === 'bounds') context.fill()
    context.restore()
  })
}

/** Brushes by pattern, each with the colours that were used last. A page seldom has a pattern in several colours. */
const hatches = new Map<PresetPattern, HatchPatternBrush>()
onCanvasesEmptied(() => hatches.clear())

/**
 * Fills the current path with a hatch. A dot of the pattern is a layout pixel, or has the size of one at zoom 1 if the
 * scale is fixed.
 */
export function fillPattern(graphics: Graphics, { pattern, foreground, background, box }: Readonly<PatternFill>): void {
  const { context, fullTransform, globalAlpha } = graphics
  if (graphics.kind === 'bounds') return context.fill()
  let brush = hatches.get(pattern)
  if (!brush) hatches.set(pattern, (brush = new HatchPatternBrush(pattern)))
  const [front, back] = [foreground, background].map(({ red, green, blue, alpha }) =>
    graphics.shownColor(red, green, blue, alpha),
  ) as [PaintColor, PaintColor]
  brush.setColors(front.red, front.green, front.blue, front.alpha, back.red, back.green, back.blue, back.alpha)
  const tile = context.createPattern(brush.getCanvas(), 'repeat')
  if (!tile) return
  const { x, y } = box
  const size = graphics.purpose.hasFixedScale
    ? pixelsPerUnit(fullTransform) * millimetresPerPixel
    : Math.max(1, Math.round(platform.screen.pixelRatio))
  context.save()
  context.setTransform(size, 0, 0, size, pixelAt(fullTransform.mapX(x, y)), pixelAt(fullTransform.mapY(x, y)))
  context.imageSmoothingEnabled = false
  context.globalAlpha = globalAlpha
  context.fillStyle = tile
  context.fill()
  context.restore()
}

/**
 * Returns a tile in the colours of the texture, in which every second copy of the image can be mirrored. It is twice as
 * large in each mirrored direction.
 */
function mirrorTile(
  image: HTMLImageElement,
  { colors, flipHorizontal, flipVertical }: Readonly<TextureFill>,
): CanvasImageSource {
  const { naturalWidth: width, naturalHeight: height } = image
  const shown = colors ? pictureAtSize(image, width, height, colors) : image
  if (!flipHorizontal && !flipVertical) return shown
  const tile = platform.createCanvas(width * (flipHorizontal ? 2 : 1), height * (flipVertical ? 2 : 1))
  const context = tile.getContext('2d')
  if (!context) return shown
  for (const mirroredX of flipHorizontal ? [false, true] : [false]) {
    for (const mirroredY of flipVertical ? [false, true] : [false]) {
      context.setTransform(
        mirroredX ? -1 : 1,
        0,
        0,
        mirroredY ? -1 : 1,
        mirroredX ? 2 * width : 0,
        mirroredY ? 2 * height : 0,
      )
      context.drawImage(shown, 0, 0)
    }
  }
  return tile
}
