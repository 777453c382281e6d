/** The scroll bars beside the pages, where a mouse is at hand. They lie over the edges of the view. */
import { CanvasScrollBar } from '../input/scroll-bar/canvas-scroll-bar'
import { scrollTo, snapVerticalScroll } from './page-scroll'
import type { PagesOnScreen } from './pages-on-screen'

/** In layout pixels. */
const thickness = 14
const step = 45

export class PageScrollBars {
  private readonly page: PagesOnScreen
  private readonly vertical: CanvasScrollBar
  private readonly horizontal: CanvasScrollBar
  private readonly holders: readonly [vertical: HTMLElement, horizontal: HTMLElement]

  constructor(page: PagesOnScreen) {
    this.page = page
    const add = (id: string, place: string): HTMLElement => {
      const holder = page.elements.view.ownerDocument.createElement('div')
      holder.id = id
      holder.style.cssText = `position:absolute;right:0;bottom:0;${place}`
      // A press on a bar is none on the pages below.
      holder.addEventListener('pointerdown', event => event.stopPropagation())
      page.elements.view.append(holder)
      return holder
    }
    this.holders = [
      add('id_vertical_scroll', `top:0;width:${thickness}px`),
      add('id_horizontal_scroll', `left:0;height:${thickness}px`),
    ]
    const settings = { showArrows: false, verticalStep: step, horizontalStep: step }
    this.vertical = new CanvasScrollBar(this.holders[0], { ...settings, direction: 'vertical' })
    this.horizontal = new CanvasScrollBar(this.holders[1], { ...settings, direction: 'horizontal' })
    this.vertical.on('scrollvertical', (position, maximum) => {
      const snapped = this.vertical.isDragging ? snapVerticalScroll(page, position, maximum).position : position
      scrollTo(page, { x: page.view.scroll.x, y: snapped })
    })
    this.horizontal.on('scrollhorizontal', position => scrollTo(page, { x: position, y: page.view.scroll.y }))
  }

  /** The pages have another size, or were scrolled by other means. */
  update({ isResized = false } = {}): void {
    const { vertical, horizontal, holders, page } = this
    const { places, size, scroll } = page.view
    if (isResized) {
      const isWide = places.contentWidth > size.width
      holders[0].style.display = places.contentHeight > size.height ? '' : 'none'
      holders[0].style.bottom = isWide ? `${thickness}px` : '0'
      holders[1].style.display = isWide ? '' : 'none'
      vertical.update({ screenHeight: size.height, contentHeight: places.contentHeight })
      horizontal.update({ screenWidth: size.width, contentWidth: places.contentWidth })
    }
    if (!vertical.isDragging && vertical.position !== scroll.y) vertical.scrollTo(scroll.y, { isSilent: true })
    if (!horizontal.isDragging && horizontal.position !== scroll.x) horizontal.scrollTo(scroll.x, { isSilent: true })
  }
}
