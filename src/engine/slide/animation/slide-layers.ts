import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { renderToTexture } from '../../common/drawing/objects/picture/render-to-texture'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { Slide } from '../model/slide'
import { drawBehindDrawings, paintedDrawings } from '../model/slide-painting'
import {
  AnimationTextureCache,
  drawTexture,
  paintedBounds,
  type NamedDrawing,
  type TextureRequest,
} from './animation-textures'
import type { AnimationSheetStore, AnimationTarget } from './attribute-sheets'
import type { AttributeSheet, SheetValue } from './behaviour-values'
import { EffectMaskRenderer } from './masks/effect-masks'
import { findMask } from './masks/filters'
import { canBePainted, paintMoved, picturedPieces, type PicturedPieces } from './painted-shapes'
import type { AnimatedDrawing, AnimatedPart } from './split-text'

/** The state of the animations at one moment. */
export interface ShownMoment {
  readonly store: AnimationSheetStore
  /** Whether the target is visible at this moment. */
  readonly isShown: (target: AnimationTarget) => boolean
  readonly isMoving: boolean
}

/** Draws a slide while its animations are played. Neighbouring drawings that are not animated share one picture. */
export class SlideLayers {
  private readonly textures = new AnimationTextureCache()
  private readonly layers: readonly (NamedDrawing | AnimatedDrawing)[]
  private readonly area: Readonly<DrawingBounds>
  /** Shadows and texts of the shapes that are painted again while they move. */
  private readonly pieces = new Map<Shape, PicturedPieces>()

  constructor(slide: Slide, animated: readonly AnimatedDrawing[]) {
    const { width, height } = slide.size
    this.area = new DrawingBounds(0, 0, width, height)
    const layers: (NamedDrawing | AnimatedDrawing)[] = []
    let still: GraphicObjectBase[] = []
    const closeLayer = (): void => {
      const [drawings, isLowest] = [still, layers.length === 0]
      still = []
      if (drawings.length === 0 && !isLowest) return
      const draw = (renderer: RendererBase): void => {
        if (isLowest) drawBehindDrawings(renderer, slide)
        for (const drawing of drawings) drawing.draw(renderer)
      }
      layers.push({ id: `layer ${layers.length}`, bounds: this.area, draw })
    }
    for (const drawing of paintedDrawings(slide)) {
      const moving = animated.find(moving => moving.drawing === drawing)
      if (moving) {
        closeLayer()
        layers.push(moving)
      } else still.push(drawing)
    }
    closeLayer()
    this.layers = layers
  }

  draw(graphics: CanvasGraphics, moment: ShownMoment): void {
    this.textures.beginFrame()
    const scale = graphics.coordinateTransform.a
    for (const layer of this.layers) {
      if ('parts' in layer) {
        if (layer.parts.length > 1 && isMasked(moment.store.sheetOf(layer.whole))) {
          this.drawMasked(graphics, layer, moment)
        } else this.drawParts(graphics, layer, moment)
      } else {
        drawStill(graphics, layer, this.textures.getTexture(layer, { scale, within: this.area }))
      }
    }
  }

  /**
   * Draws the parts of a drawing. `inside` means that they go into a picture of the whole drawing, which is moved and
   * masked later.
   */
  private drawParts(
    graphics: CanvasGraphics,
    { parts, whole }: AnimatedDrawing,
    moment: ShownMoment,
    inside = false,
  ): void {
    for (const part of parts) {
      const { pieces = [] } = part
      const isWhole = pieces.every(({ targets: [target] }) => !target || isAtRest(target, moment))
      for (const shown of isWhole ? [part] : pieces) {
        if (!shown.targets.every(moment.isShown)) continue
        this.drawPart(graphics, shown, moment, inside ? shown.targets.filter(target => target !== whole) : undefined)
      }
    }
  }

  /** Draws a drawing through a mask that covers it as a whole instead of each of its lines. */
  private drawMasked(graphics: CanvasGraphics, layer: AnimatedDrawing, moment: ShownMoment): void {
    const { whole, drawing } = layer
    const scale = graphics.coordinateTransform.a
    const bounds = paintedBounds(drawing, { scale })
    const draw = (renderer: RendererBase): void => {
      if (renderer instanceof CanvasGraphics) this.drawParts(renderer, layer, moment, true)
    }
    const texture = bounds && renderToTexture({ bounds, draw }, { scale, bounds })
    if (!texture) return
    const picture = new EffectMaskRenderer(texture)
    this.drawPicture(graphics, picture, [whole], moment)
    picture.free()
  }

  private drawPart(
    graphics: CanvasGraphics,
    { drawing, noText, targets }: AnimatedPart,
    moment: ShownMoment,
    movers = targets,
  ): void {
    const { store } = moment
    const paints = targets.map(target => (target.drawing === drawing ? store.fillAndLine(target) : undefined))
    const paint = paints.find(paint => paint !== undefined)
    const transform = transformOf(movers, store)
    // Turning the picture of a shadow takes as long as turning that of the whole shape, so a shape with a shadow is not
    // painted again.
    const isRepainted = paint ?? (transform && !(drawing instanceof Shape && drawing.shadow))
    if (isRepainted && canBePainted(drawing, paint) && movers.every(target => isOpaque(store.sheetOf(target)))) {
      const { shadow, text } = this.piecesOf(drawing)
      const below = shadow && this.textures.getTexture(shadow, this.requestFor(graphics, moment, transform))
      if (below) drawTexture(graphics, below, transform)
      paintMoved(graphics, drawing, transform, paint)
      if (text && !noText) this.drawPart(graphics, { drawing: text, targets }, moment, movers)
      return
    }
    const request = { ...this.requestFor(graphics, moment, transform), noText, paint }
    const picture = this.textures.getTexture(drawing, request)
    const colors = targets.map(target => (target.drawing === drawing ? undefined : store.textColor(target)))
    const color = colors.find(color => color !== undefined)
    const isStill = !transform && !paint && !color && movers.every(target => isOpaque(store.sheetOf(target)))
    if (isStill) drawStill(graphics, drawing, picture, noText)
    else if (picture) this.drawPicture(graphics, color ? picture.inColor(color) : picture, movers, moment)
  }

  /**
   * Returns the request for a picture of a drawing. An enlarged drawing gets more pixels per mm as soon as nothing
   * moves.
   */
  private requestFor(
    { coordinateTransform }: CanvasGraphics,
    { isMoving }: ShownMoment,
    transform: Readonly<Matrix2D> | undefined,
  ): TextureRequest {
    const scale = coordinateTransform.a * (isMoving ? 1 : enlargementOf(transform))
    return { scale, takesLarger: isMoving }
  }

  private piecesOf(shape: Shape): PicturedPieces {
    let pieces = this.pieces.get(shape)
    if (!pieces) this.pieces.set(shape, (pieces = picturedPieces(shape)))
    return pieces
  }

  private drawPicture(
    graphics: CanvasGraphics,
    unmasked: EffectMaskRenderer,
    targets: readonly AnimationTarget[],
    { store }: ShownMoment,
  ): void {
    let [picture, alpha] = [unmasked, 1]
    for (const target of targets) {
      const sheet = store.sheetOf(target)
      const opacity = sheet.get('opacity')
      const filtered = applyFilter(picture, sheet.get('effect'))
      picture = filtered.picture
      alpha *= filtered.alpha * (typeof opacity === 'number' ? opacity : 1)
    }
    if (alpha > 0) drawTexture(graphics, picture, transformOf(targets, store), alpha)
  }

  /** Frees the working copies of all pictures. Masks create them again when they need them. */
  freeCopies(): void {
    this.textures.freeCopies()
  }

  free(): void {
    this.textures.clear()
  }
}

/**
 * Draws something that does not move. Without a picture, or with one of too few pixels because memory is short, the
 * drawing itself is drawn.
 */
function drawStill(
  graphics: CanvasGraphics,
  drawing: NamedDrawing,
  picture: EffectMaskRenderer | undefined,
  noText = false,
): void {
  if (picture && picture.texture.scale >= graphics.coordinateTransform.a) return drawTexture(graphics, picture)
  const { skipsText } = graphics
  graphics.skipsText = noText
  drawing.draw(graphics)
  graphics.skipsText = skipsText
}

/** Combines the transforms of the targets, from the inside out. Returns undefined if nothing is moved. */
function transformOf(targets: readonly AnimationTarget[], store: AnimationSheetStore): Matrix2D | undefined {
  let transform: Matrix2D | undefined
  for (const target of targets) {
    const targetTransform = store.getTransform(target)
    if (targetTransform && !isIdentity(targetTransform))
      transform = transform ? transform.multiply(targetTransform) : targetTransform
  }
  return transform
}

/** Largest invisible difference, in mm and as a factor. */
const nothing = 1e-6

function isIdentity({ a, b, c, d, e, f }: Readonly<Matrix2D>): boolean {
  return [a - 1, b, c, d - 1, e, f].every(value => Math.abs(value) < nothing)
}

/** Whether the target looks as it does without animations. */
function isAtRest(target: AnimationTarget, { store, isShown }: ShownMoment): boolean {
  const sheet = store.sheetOf(target)
  const transform = store.getTransform(target)
  const effect = sheet.get('effect')
  const isWhole = typeof effect !== 'object' || !('filter' in effect) || effect.progress === (effect.mode === 0 ? 1 : 0)
  const isPainted = ['opacity', 'style.color'].some(name => sheet.has(name))
  return isShown(target) && isWhole && !isPainted && (!transform || isIdentity(transform))
}

const tolerance = 0.01

/** Returns how many times more pixels per mm an enlarged drawing needs, at least 1. */
function enlargementOf(transform: Readonly<Matrix2D> | undefined): number {
  if (!transform) return 1
  const { a, b, c, d } = transform
  const factor = Math.max(Math.hypot(a, b), Math.hypot(c, d))
  return factor > 1 + tolerance ? factor : 1
}

function isOpaque(sheet: AttributeSheet): boolean {
  return !isMasked(sheet) && opacityOf(sheet.get('effect')) === 1 && (sheet.get('opacity') ?? 1) === 1
}

/** Whether an effect hides a part of the drawing. */
function isMasked(sheet: AttributeSheet): boolean {
  const effect = sheet.get('effect')
  if (typeof effect !== 'object' || !('filter' in effect)) return false
  return effect.progress > 0 && effect.progress < 1 && findMask(effect.filter) !== undefined
}

interface FilteredPicture {
  readonly picture: EffectMaskRenderer
  readonly alpha: number
}

/** Returns the opacity that an effect gives a picture. It is 1 while a mask hides a part of the picture instead. */
export function opacityOf(effect: SheetValue | undefined): number {
  if (typeof effect !== 'object' || !('filter' in effect)) return 1
  const { progress, mode, filter } = effect
  const shown = mode === 0 ? progress : 1 - progress
  return shown <= 0 || shown >= 1 || !findMask(filter) ? Math.min(Math.max(shown, 0), 1) : 1
}

function applyFilter(picture: EffectMaskRenderer, effect: SheetValue | undefined): FilteredPicture {
  const alpha = opacityOf(effect)
  if (alpha === 0 || typeof effect !== 'object' || !('filter' in effect)) return { picture, alpha }
  const { progress, mode, filter } = effect
  const mask = progress > 0 && progress < 1 ? findMask(filter) : undefined
  return { picture: mask?.(picture, progress, mode) ?? picture, alpha }
}
