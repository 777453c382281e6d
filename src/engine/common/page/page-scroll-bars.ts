/*
 * Moving a bar scrolls the pages through `scrollTo`, with the other coordinate left as it is. In
 * the opposite direction, `update` copies the size and position of the pages to the bars.
 */
import { EdgeScrollBars } from './edge-scroll-bars'
import { scrollTo, snapVerticalScroll } from './page-scroll'
import type { PagesOnScreen } from './pages-on-screen'

/** Scroll bars for pages below each other. */
export class PageScrollBars extends EdgeScrollBars {
  private readonly page: PagesOnScreen

  constructor(page: PagesOnScreen) {
    super(page.elements.view)
    this.page = page
    this.vertical.on('scrollvertical', (position, maximum) => {
      const snapped = this.vertical.isDragging ? snapVerticalScroll(page, position, maximum).position : position
      scrollTo(page, { x: page.view.scroll.x, y: snapped })
    })
    this.horizontal.on('scrollhorizontal', position => scrollTo(page, { x: position, y: page.view.scroll.y }))
  }

  /** Called when the pages were scrolled in another way. `isResized` means that their size has also changed. */
  update({ isResized = false } = {}): void {
    const { vertical, horizontal } = this
    const { places, size, scroll } = this.page.view
    // The sizes come first, so that the comparisons below use the positions that the bars have
    // after resizing.
    if (isResized) this.setSizes(size, { width: places.contentWidth, height: places.contentHeight })
    // A dragged bar keeps its own position, which can differ from the snapped one of the pages.
    if (!vertical.isDragging && vertical.position !== scroll.y) vertical.scrollTo(scroll.y, { isSilent: true })
    if (!horizontal.isDragging && horizontal.position !== scroll.x) horizontal.scrollTo(scroll.x, { isSilent: true })
  }
}
