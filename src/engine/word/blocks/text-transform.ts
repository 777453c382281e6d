import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { CBlockContainer } from './block-container'

/** Leads from a text to the page: a drawing or a turned cell around it has one. */
export function transformOf(text: CBlockContainer | undefined): Readonly<Matrix2D> | undefined {
  for (let outer = text; outer; outer = outer.outerContainer) if (outer.transform) return outer.transform
  return undefined
}
