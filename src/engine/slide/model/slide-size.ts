import { emuPerMillimetre } from '../../common/base/constants/units'
import type { PageSize } from './slide-page'
import type { CSlideSize } from './presentation-props'

/** Of slides for which nobody says any size, in mm. */
export const defaultSlideSize: PageSize = { width: 254, height: 190.5 }

/** In mm. */
const leastSide = 25.4
const longestSide = 1422.4

const isUsable = (side: number): boolean => side >= leastSide && side <= longestSide

/** The size of slides in mm. Sizes that nobody can work with count as the default one. */
export function sizeInMillimetres({ cx = 0, cy = 0 }: Readonly<CSlideSize>): PageSize {
  const [width, height] = [cx / emuPerMillimetre, cy / emuPerMillimetre]
  return isUsable(width) && isUsable(height) ? { width, height } : defaultSlideSize
}
