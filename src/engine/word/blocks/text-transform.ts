import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { CBlockContainer } from './block-container'

/** Returns the transform from a text to its page, or undefined. Text in a drawing or in a rotated cell has one. */
export function transformOf(text: CBlockContainer | undefined): Readonly<Matrix2D> | undefined {
  for (let outer = text; outer; outer = outer.outerContainer) if (outer.transform) return outer.transform
  return undefined
}
