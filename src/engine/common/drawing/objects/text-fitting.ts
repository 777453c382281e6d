import { textRectOf } from './calculated-geometry'
import type { Geometry } from './geometry'

export interface FittedExtents {
  readonly w: number
  readonly h: number
  /** No such size was found; this is where the search ended. */
  readonly failed: boolean
}

const tolerance = 0.001
const mostSteps = 50

/**
 * The size of a drawing whose text rectangle is that large, in mm. One side can be fixed: then only the other one is sought,
 * and the text's own along the fixed side does not count.
 */
export function findExtentsForTextRect(
  geometry: Readonly<Geometry>,
  textWidth: number,
  textHeight: number,
  fixedWidth?: number,
  fixedHeight?: number,
): FittedExtents {
  const isWidthFixed = fixedWidth !== undefined
  const isHeightFixed = !isWidthFixed && fixedHeight !== undefined
  let w = fixedWidth ?? textWidth
  let h = isHeightFixed ? fixedHeight : textHeight
  let error = Infinity
  for (let step = 0; step < mostSteps && !(error <= tolerance); step++) {
    const { l, t, r, b } = textRectOf(geometry, w, h)
    const dw = isWidthFixed ? 0 : textWidth - (r - l)
    const dh = isHeightFixed ? 0 : textHeight - (b - t)
    w += dw
    h += dh
    error = Math.max(Math.abs(dw), Math.abs(dh))
  }
  return { w, h, failed: !(error <= tolerance) }
}
