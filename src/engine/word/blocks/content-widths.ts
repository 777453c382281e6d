import type { ContentWidth } from '../text/paragraph/content-bounds'
import type { CBlockContainer } from './block-container'
import { frameOf } from './frame-groups'

/**
 * Returns the smallest and largest width of the text, in mm. A frame has the width that it sets itself. For rotated
 * text, the heights of the elements are added up.
 */
export function getMinMaxContentWidth({ content }: CBlockContainer, isRotated = false): ContentWidth {
  let [minimum, maximum] = [0, 0]
  for (const element of content) {
    const width = element.getMinMaxContentWidth(isRotated)
    if (isRotated) {
      minimum += width.minimum
      maximum += width.maximum
      continue
    }
    const frameWidth = frameOf(element)?.W ?? 0
    minimum = Math.max(minimum, frameWidth || width.minimum)
    maximum = Math.max(maximum, frameWidth || width.maximum)
  }
  return { minimum, maximum }
}
