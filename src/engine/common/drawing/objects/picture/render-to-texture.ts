import { emuPerMillimetre } from '../../../base/constants/units'
import { platform } from '../../../base/platform'
import { CanvasGraphics } from '../../../graphics/canvas-graphics'
import { whileExportingPicture } from '../../../graphics/drawing-picture'
import type { Matrix2D } from '../../../graphics/matrix-2d'
import type { DrawingPurpose, RendererBase } from '../../../graphics/renderer-base'
import type { CFillSpec } from '../../format/fills'
import type { CLineSpec } from '../../format/lines'
import { DrawingBounds } from '../../geometry/drawing-bounds'

export interface Paint {
  readonly brush: Readonly<CFillSpec> | undefined
  readonly pen: Readonly<CLineSpec> | undefined
}

/** Drawing, or anything that can be drawn like one. */
export interface TexturedDrawing {
  readonly bounds: Readonly<DrawingBounds>
  readonly brush?: Readonly<CFillSpec> | undefined
  readonly pen?: Readonly<CLineSpec> | undefined
  draw(renderer: RendererBase): void
}

/** Picture of a drawing for an animation. */
export interface AnimationTexture extends Paint {
  readonly canvas: HTMLCanvasElement
  /** Pixels per mm. */
  readonly scale: number
  /** Left edge on the slide, in mm. */
  readonly x: number
  /** Upper edge on the slide, in mm. */
  readonly y: number
  readonly noText: boolean
}

/** Appearance of a drawing at one moment of an animation. */
interface AnimationState {
  readonly paint?: Paint | undefined
  /** Transform on the slide. */
  readonly transform?: Readonly<Matrix2D> | undefined
}

interface TextureOptions {
  /** Pixels per mm. */
  readonly scale: number
  /** Area shown by the texture. By default it is the drawing with half of its line width. */
  readonly bounds?: Readonly<DrawingBounds>
  readonly state?: AnimationState
  readonly noText?: boolean
  /** Fill and line, which take precedence over those in `state`. */
  readonly paint?: Paint | undefined
  readonly purpose?: DrawingPurpose
}

/** Renders a drawing to a canvas. Returns undefined if a canvas of that size can't be created. */
export function renderToTexture(drawing: TexturedDrawing, options: TextureOptions): AnimationTexture | undefined {
  const { scale, bounds = paintedBounds(drawing), state = {}, noText = false } = options
  const paint = options.paint ?? state.paint ?? { brush: drawing.brush, pen: drawing.pen }
  const graphics = createGraphics(bounds, scale, options.purpose)
  if (!graphics) return undefined
  graphics.skipsText = noText
  graphics.collectLetters(() => drawPainted(drawing, graphics, paint))
  const { brush, pen } = paint
  const texture = { canvas: graphics.context.canvas, scale, x: bounds.x, y: bounds.y, noText, brush, pen }
  return state.transform ? transformTexture(texture, bounds, state.transform) : texture
}

/** Draws a drawing with another fill and line, and without things that are only shown while editing. */
export function drawPainted(drawing: TexturedDrawing, renderer: RendererBase, { brush, pen }: Paint): void {
  const ownPaint: Paint = { brush: drawing.brush, pen: drawing.pen }
  try {
    Object.assign(drawing, { brush, pen })
    whileExportingPicture(() => drawing.draw(renderer))
  } finally {
    Object.assign(drawing, ownPaint)
  }
}

function transformTexture(
  texture: AnimationTexture,
  bounds: Readonly<DrawingBounds>,
  transform: Readonly<Matrix2D>,
): AnimationTexture | undefined {
  const { canvas, scale, x, y } = texture
  const moved = bounds.copy().transform(transform)
  const context = createGraphics(moved, scale)?.context
  if (!context) return undefined
  context.setTransform(scale, 0, 0, scale, -moved.x * scale, -moved.y * scale)
  const { a, b, c, d, e, f } = transform
  context.transform(a, b, c, d, e, f)
  context.drawImage(canvas, x, y, canvas.width / scale, canvas.height / scale)
  return { ...texture, canvas: context.canvas, x: moved.x, y: moved.y }
}

/** Tolerance in pixels, because bounds of whole pixels are given in mm. */
const roundingError = 1e-6
const emuPerLineSide = 2 * emuPerMillimetre

function paintedBounds({ bounds, pen }: TexturedDrawing): DrawingBounds {
  const reach = (pen?.w ?? 0) / emuPerLineSide
  return new DrawingBounds(bounds.left - reach, bounds.top - reach, bounds.right + reach, bounds.bottom + reach)
}

function createGraphics(
  bounds: Readonly<DrawingBounds>,
  scale: number,
  purpose?: DrawingPurpose,
): CanvasGraphics | undefined {
  const width = Math.ceil(bounds.w * scale - roundingError)
  const height = Math.ceil(bounds.h * scale - roundingError)
  if (!(width > 0 && height > 0)) return undefined
  const context = platform.createCanvas(width, height).getContext('2d')
  if (!context) return undefined
  const size = { width, height, widthMm: width / scale, heightMm: height / scale }
  const graphics = new CanvasGraphics(context, size, purpose)
  // Setting the exact scale avoids rounding differences, which would require separately cached letters for each
  // texture.
  Object.assign(graphics.coordinateTransform, { a: scale, d: scale })
  graphics.setOrigin(-bounds.x * scale, -bounds.y * scale)
  return graphics
}
