import type { ContentWidth } from '../text/paragraph/content-bounds'
import type { CBlockContainer } from './block-container'
import { frameOf } from './frame-groups'

/** How narrow and how wide the text can be, in mm. A frame is as wide as it says. Turned text is as wide as it is high. */
export function getMinMaxContentWidth({ content }: CBlockContainer, isRotated = false): ContentWidth {
  let [minimum, maximum] = [0, 0]
  for (const element of content) {
    const width = element.getMinMaxContentWidth(isRotated)
    if (isRotated) {
      minimum += width.minimum
      maximum += width.maximum
      continue
    }
    const given = frameOf(element)?.W ?? 0
    minimum = Math.max(minimum, given || width.minimum)
    maximum = Math.max(maximum, given || width.maximum)
  }
  return { minimum, maximum }
}
