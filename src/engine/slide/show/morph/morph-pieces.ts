import { platform } from '../../../common/base/platform'
import { DrawingBounds } from '../../../common/drawing/geometry/drawing-bounds'
import { paintPaths } from '../../../common/drawing/geometry/paint-paths'
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import { CanvasGraphics } from '../../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { PaintShadow } from '../../../common/graphics/renderer-base'
import { AnimationTextureCache, drawTexture, type NamedDrawing } from '../../animation/animation-textures'
import type { EffectMaskRenderer } from '../../animation/masks/effect-masks'
import { frameBetween, fromFrameTo, fromMiddle, interpolate, type Frame, type MorphObjectState } from './object-state'
import type { OutlineMorph } from './outline-morph'
import { fillBetween, lineBetween } from './paint-morph'

/** Object in a morph transition. It turns into an object of the next slide, appears or disappears. */
export interface MorphPiece {
  /** Draws the object at `progress`, from 0 to 1. `graphics` covers the slide, in mm. */
  draw(graphics: CanvasGraphics, progress: number): void
}

/** Picture of an object on the old or the new slide of a morph transition. */
export interface PicturedObject {
  readonly drawing: NamedDrawing
  /** Frame of the object when the picture is drawn. */
  readonly source: Frame
  /** Frame in which the picture is shown on the slide. */
  readonly frame: Frame
  /** Frame to which the object moves while it disappears, or from which it comes. Missing if it stays in its place. */
  readonly goal?: Frame | undefined
  readonly opacity: number
  readonly noText?: boolean
}

/** Pictures that all objects of one transition share. */
export class MorphTextures {
  private readonly cache = new AnimationTextureCache()
  /**
   * Canvases for mixed pictures, by size.
   * Browsers copy a whole canvas that is drawn and then changed, so small pictures get small canvases.
   */
  private readonly sums = new Map<string, HTMLCanvasElement>()

  get({ drawing, noText = false }: PicturedObject, { size }: CanvasGraphics): EffectMaskRenderer | undefined {
    return this.cache.getTexture(drawing, { scale: size.width / size.widthMm, noText })
  }

  /**
   * Draws pictures as if their colours were mixed.
   * If they were drawn one over the other, the background would shine through halfway.
   * The sum of the alphas must not be greater than 1.
   */
  mix(graphics: CanvasGraphics, mixed: readonly (readonly [EffectMaskRenderer, Matrix2D, alpha: number])[]): void {
    const { size, context, coordinateTransform: toPixels } = graphics
    const [first, ...others] = mixed.map(([{ texture }, transform]) => {
      const { x, y, canvas, scale } = texture
      return new DrawingBounds(x, y, x + canvas.width / scale, y + canvas.height / scale).transform(transform)
    })
    if (!first) return
    for (const other of others) first.add(other)
    const left = Math.max(Math.floor(first.left * toPixels.a) - 1, 0)
    const top = Math.max(Math.floor(first.top * toPixels.d) - 1, 0)
    const width = Math.min(Math.ceil(first.right * toPixels.a) + 1, size.width) - left
    const height = Math.min(Math.ceil(first.bottom * toPixels.d) + 1, size.height) - top
    if (width <= 0 || height <= 0) return
    const sum = this.sumCanvas(width, height)
    const sumContext = sum.getContext('2d')
    if (!sumContext) return
    const sumGraphics = new CanvasGraphics(sumContext, size)
    sumGraphics.setOrigin(-left, -top)
    sumContext.clearRect(0, 0, width, height)
    sumContext.globalCompositeOperation = 'lighter'
    for (const [picture, transform, alpha] of mixed) drawTexture(sumGraphics, picture, transform, alpha)
    sumContext.globalCompositeOperation = 'source-over'
    context.save()
    context.setTransform(1, 0, 0, 1, toPixels.e, toPixels.f)
    context.globalAlpha = 1
    context.drawImage(sum, 0, 0, width, height, left, top, width, height)
    context.restore()
  }

  private sumCanvas(width: number, height: number): HTMLCanvasElement {
    const [wide, high] = [width, height].map(length => 2 ** Math.ceil(Math.log2(Math.max(length, 64))))
    const key = `${wide} ${high}`
    const sum = this.sums.get(key) ?? platform.createCanvas(wide ?? width, high ?? height)
    this.sums.set(key, sum)
    return sum
  }

  free(): void {
    this.cache.clear()
    for (const sum of this.sums.values()) Object.assign(sum, { width: 0, height: 0 })
    this.sums.clear()
  }
}

/**
 * Fades one picture into another while their frame moves and grows. If one is missing, the other appears or disappears.
 */
export class MorphCrossFadePiece implements MorphPiece {
  private readonly textures: MorphTextures
  private readonly from: PicturedObject | undefined
  private readonly to: PicturedObject | undefined
  /** Whether both pictures look the same, so that only one is drawn and moved. */
  private readonly isSame: boolean

  constructor(textures: MorphTextures, from?: PicturedObject, to?: PicturedObject, isSame = false) {
    this.textures = textures
    this.from = from
    this.to = to
    this.isSame = isSame
  }

  draw(graphics: CanvasGraphics, progress: number): void {
    const { from, to, isSame, textures } = this
    const ends = [
      { object: from, alpha: 1 - progress },
      { object: to, alpha: progress },
    ]
    const start = from?.frame ?? to?.goal ?? to?.frame
    const end = to?.frame ?? from?.goal ?? from?.frame
    if (!start || !end) return
    const frame = frameBetween(start, end, progress)
    if (isSame && from && to) {
      const picture = textures.get(to, graphics)
      const alpha = interpolate(from.opacity, to.opacity, progress)
      if (picture) drawTexture(graphics, picture, fromFrameTo(to.source, frame), alpha)
      return
    }
    const mixed = ends.flatMap(({ object, alpha }) => {
      const picture = object && textures.get(object, graphics)
      return picture ? [[picture, fromFrameTo(object.source, frame), alpha * object.opacity] as const] : []
    })
    const [only] = mixed
    if (mixed.length === 1 && only) drawTexture(graphics, ...only)
    else textures.mix(graphics, mixed)
  }
}

/** Changes the outline, fill and line of one shape into those of another. */
export class MorphGeometryPiece implements MorphPiece {
  private readonly outline: OutlineMorph
  private readonly from: MorphObjectState
  private readonly to: MorphObjectState
  private readonly shadows: readonly [before: PaintShadow | undefined, after: PaintShadow | undefined]

  constructor(
    outline: OutlineMorph,
    [from, fromShape]: readonly [MorphObjectState, Shape],
    [to, toShape]: readonly [MorphObjectState, Shape],
  ) {
    this.outline = outline
    this.from = from
    this.to = to
    this.shadows = [fromShape.shadow, toShape.shadow]
  }

  draw(graphics: CanvasGraphics, progress: number): void {
    const { from, to } = this
    const fill = fillBetween(from.fill, to.fill, progress)
    const paths = this.outline.at(progress)
    const transform = fromMiddle(frameBetween(from.frame, to.frame, progress))
    const brush = fill === 'none' ? undefined : fill
    const pen = lineBetween(from.line, to.line, progress)
    const shadow = shadowBetween(...this.shadows, progress)
    graphics.saveState()
    const { globalAlpha } = graphics
    graphics.globalAlpha = globalAlpha * interpolate(from.opacity, to.opacity, progress)
    graphics.setIntegerGrid(false)
    graphics.setTransformMatrix(transform)
    if (shadow) {
      graphics.setShadow(shadow)
      paintPaths(graphics, paths, transform, { brush, pen })
      graphics.setShadow()
    }
    paintPaths(graphics, paths, transform, { brush, pen })
    graphics.globalAlpha = globalAlpha
    graphics.restoreState()
  }
}

function shadowBetween(
  from: PaintShadow | undefined,
  to: PaintShadow | undefined,
  progress: number,
): PaintShadow | undefined {
  const [one, other] = [from ?? to, to ?? from]
  if (!one || !other) return undefined
  const between = (a = 0, b = 0): number => interpolate(a, b, progress)
  const [before, after] = [one.color, other.color]
  return {
    x: between(one.x, other.x),
    y: between(one.y, other.y),
    blur: between(one.blur, other.blur),
    color: {
      red: between(before?.red, after?.red),
      green: between(before?.green, after?.green),
      blue: between(before?.blue, after?.blue),
      alpha: between(from ? before?.alpha : 0, to ? after?.alpha : 0),
    },
  }
}
