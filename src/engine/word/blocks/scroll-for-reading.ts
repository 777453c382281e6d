import type { ViewPort } from '../../common/page/view-port'
import type { PageRect } from '../text/block-element'

/** Share of the view above text that is scrolled into view for reading. */
const shareAbove = 0.25

/**
 * Scrolls to text that the user wants to read, such as a found place. If it wasn't visible, it is shown in the upper part
 * of the view, so that the text after it can be read.
 */
export function scrollForReading(viewPort: ViewPort, text: PageRect): void {
  const { pixelSize, visibleHeight } = viewPort
  const top = viewPort.toScreen(text).y * pixelSize
  const isVisible = visibleHeight === undefined || (top >= 0 && top + text.height <= visibleHeight)
  viewPort.scrollTo(text, isVisible ? undefined : visibleHeight * shareAbove)
}
