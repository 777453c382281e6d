/** Finds and removes what objects show in blacked-out areas. All areas are in points of the page. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import {
  type AnimationTexture,
  renderToTexture,
  type TexturedDrawing,
} from '../../common/drawing/objects/picture/render-to-texture'
import type { Quad } from '../file/text-selection'
import type { PointRect } from '../module/rendering-module'
import type { PdfPageObject } from './page-object'

/** Resolution of the pictures that replace shapes, tables and the like: 300 dots per inch. */
export const pixelsPerMm = 300 / 25.4

/** Returns the box of an object on its page, in mm. */
export function boxOf({ bounds: { left, top, right, bottom } }: PdfPageObject): DrawingBounds {
  return new DrawingBounds(...[left, top, right, bottom].map(length => length * millimetresPerPoint))
}

/** What an object shows on its page. */
export interface ObjectLook extends TexturedDrawing {
  /** Finished picture of the object, with its sides in points. */
  readonly picture?: PointRect & { readonly canvas: HTMLCanvasElement }
}

/** Longest side, in pixels, of a picture that is only used to find out what an object shows. */
const longestSide = 2000

/** Whether an object shows something in one of the areas, or nothing at all. Also true if there is no memory to find out. */
export function isTouched(look: ObjectLook, quads: readonly Quad[]): boolean {
  const { bounds, picture } = look
  const texture = renderToTexture(look, { scale: Math.min(pixelsPerMm, longestSide / Math.max(bounds.w, bounds.h)) })
  if (!texture) return true
  if (picture) {
    const { canvas, left, top, right, bottom } = picture
    const context = contextOf(texture)
    context?.scale(millimetresPerPoint, millimetresPerPoint)
    context?.drawImage(canvas, left, top, right - left, bottom - top)
  }
  const before = paintOf(texture)
  cutOut(texture, quads)
  return before === 0 || paintOf(texture) < before
}

/** Returns the context of a picture. Its units are mm on the page. */
function contextOf({ canvas, scale, x, y }: AnimationTexture): CanvasRenderingContext2D | null {
  const context = canvas.getContext('2d')
  context?.setTransform(scale, 0, 0, scale, -x * scale, -y * scale)
  return context
}

/** Removes what a picture of an object shows in some areas. */
export function cutOut(texture: AnimationTexture, quads: readonly Quad[]): void {
  const context = contextOf(texture)
  if (!context) return
  context.globalCompositeOperation = 'destination-out'
  fillQuads(context, quads)
}

/** Returns the sum of the opacities of all pixels. */
export function paintOf({ canvas }: AnimationTexture): number {
  const { data = [] } = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height) ?? {}
  let sum = 0
  for (let index = 3; index < data.length; index += 4) sum += data[index]!
  return sum
}

/** Fills areas, which are in points. The units of the canvas are mm. */
export function fillQuads(context: CanvasRenderingContext2D, quads: readonly Quad[]): void {
  for (const quad of quads) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] = quad.map(
      length => length * millimetresPerPoint,
    )
    context.beginPath()
    context.moveTo(x1, y1)
    context.lineTo(x2, y2)
    context.lineTo(x4, y4)
    context.lineTo(x3, y3)
    context.fill()
  }
}
