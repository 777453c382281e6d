import { emuPerMillimetre } from '../../common/base/constants/units'
import type { PageSize } from './slide-page'
import type { CSlideSize } from './presentation-props'

/** Slide size if a file names none, in mm. */
export const defaultSlideSize: PageSize = { width: 254, height: 190.5 }

/** Shortest possible side of a slide, in mm. */
const leastSide = 25.4
/** Longest possible side of a slide, in mm. */
const longestSide = 1422.4

const isUsable = (side: number): boolean => side >= leastSide && side <= longestSide

/** Converts a slide size to mm. Sizes that are too small or too large become the default size. */
export function sizeInMillimetres({ cx = 0, cy = 0 }: Readonly<CSlideSize>): PageSize {
  const [width, height] = [cx / emuPerMillimetre, cy / emuPerMillimetre]
  return isUsable(width) && isUsable(height) ? { width, height } : defaultSlideSize
}
