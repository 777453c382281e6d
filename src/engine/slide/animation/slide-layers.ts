import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import type { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { Slide } from '../model/slide'
import { drawBehindDrawings } from '../model/slide-drawing'
import { AnimationTextureCache, drawTexture, type NamedDrawing } from './animation-textures'
import type { AnimationSheetStore, AnimationTarget } from './attribute-sheets'
import type { SheetValue } from './behaviour-values'
import type { EffectMaskRenderer } from './masks/effect-masks'
import { findMask } from './masks/filters'
import type { AnimatedDrawing, AnimatedPart } from './split-text'

/** A moment of the animations. */
export interface ShownMoment {
  readonly store: AnimationSheetStore
  /** Whether the target is there at all. */
  readonly isShown: (target: AnimationTarget) => boolean
  readonly isMoving: boolean
}

/** Draws a slide in the middle of its animations. What stands still between two of them is one picture. */
export class SlideLayers {
  private readonly textures = new AnimationTextureCache()
  private readonly layers: readonly (NamedDrawing | AnimatedDrawing)[]
  private readonly area: Readonly<DrawingBounds>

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
    for (const drawing of slide.drawings) {
      const moving = animated.find(held => held.drawing === drawing)
      if (moving) {
        closeLayer()
        layers.push(moving)
      } else still.push(drawing)
    }
    closeLayer()
    this.layers = layers
  }

  draw(graphics: CanvasGraphics, moment: ShownMoment): void {
    const scale = graphics.coordinateTransform.a
    for (const layer of this.layers) {
      if ('parts' in layer) {
        for (const part of layer.parts) {
          const { pieces = [] } = part
          const isWhole = pieces.every(({ targets: [own] }) => !own || isAtRest(own, moment))
          for (const shown of isWhole ? [part] : pieces) {
            if (shown.targets.every(moment.isShown)) this.drawPart(graphics, shown, moment)
          }
        }
      } else {
        const picture = this.textures.getTexture(layer, { scale, within: this.area })
        if (picture) drawTexture(graphics, picture)
      }
    }
  }

  private drawPart(graphics: CanvasGraphics, part: AnimatedPart, { store, isMoving }: ShownMoment): void {
    const { drawing, noText, targets } = part
    let transform: Matrix2D | undefined
    for (const target of targets) {
      const own = store.getTransform(target)
      if (own && !isIdentity(own)) transform = transform ? transform.multiply(own) : own
    }
    const paints = targets.map(target => (target.drawing === drawing ? store.fillAndLine(target) : undefined))
    const scale = graphics.coordinateTransform.a * (isMoving ? 1 : enlargementOf(transform))
    const request = { scale, noText, paint: paints.find(paint => paint !== undefined), keepsScale: isMoving }
    let picture = this.textures.getTexture(drawing, request)
    let alpha = 1
    for (const target of targets) {
      const sheet = store.sheetOf(target)
      const opacity = sheet.get('opacity')
      const filtered = picture && applyFilter(picture, sheet.get('effect'))
      picture = filtered?.picture
      alpha *= (filtered?.alpha ?? 0) * (typeof opacity === 'number' ? opacity : 1)
    }
    if (picture && alpha > 0) drawTexture(graphics, picture, transform, alpha)
  }

  free(): void {
    this.textures.clear()
  }
}

/** Less than what anybody sees, in mm and as a factor. */
const nothing = 1e-6

function isIdentity({ a, b, c, d, e, f }: Readonly<Matrix2D>): boolean {
  return [a - 1, b, c, d - 1, e, f].every(value => Math.abs(value) < nothing)
}

/** The target looks as if there were no animations. */
function isAtRest(target: AnimationTarget, { store, isShown }: ShownMoment): boolean {
  const sheet = store.sheetOf(target)
  const transform = store.getTransform(target)
  const effect = sheet.get('effect')
  const isWhole = typeof effect !== 'object' || !('filter' in effect) || effect.progress === (effect.mode === 0 ? 1 : 0)
  return isShown(target) && isWhole && !sheet.has('opacity') && (!transform || isIdentity(transform))
}

const tolerance = 0.01

/** By how much a drawing that rests needs more pixels. */
function enlargementOf(transform: Readonly<Matrix2D> | undefined): number {
  if (!transform) return 1
  const { a, b, c, d } = transform
  const factor = Math.max(Math.hypot(a, b), Math.hypot(c, d))
  return factor > 1 + tolerance ? factor : 1
}

interface FilteredPicture {
  readonly picture: EffectMaskRenderer
  readonly alpha: number
}

/** How much of a picture its filter lets through. */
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
