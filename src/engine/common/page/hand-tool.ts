/*
 * Dragging moves the content with the pointer: `begin` stores the pointer and the scroll position,
 * and `move` does nothing before it or after `end`.
 */
import type { Point } from '../graphics/matrix-2d'
import type { PagesOnScreen } from './pages-on-screen'
import { scrollTo } from './page-scroll'

/** Scrolls the pages with the mouse, in the same way as with a finger. */
export class HandTool {
  private readonly page: PagesOnScreen
  private start: { readonly pointer: Point; readonly scroll: Point } | undefined

  constructor(page: PagesOnScreen) {
    this.page = page
  }

  get isDragging(): boolean {
    return this.start !== undefined
  }

  begin(pointer: Point): void {
    this.start = { pointer, scroll: this.page.view.scroll }
    this.page.setCursor('grabbing')
  }

  move({ x, y }: Point): void {
    if (!this.start) return
    const { pointer, scroll } = this.start
    // Measured from the start of the drag, not from the last move: dragged from 100 to 80, a
    // scroll of 300 becomes 320.
    scrollTo(this.page, { x: scroll.x + pointer.x - x, y: scroll.y + pointer.y - y })
  }

  end(): void {
    this.start = undefined
    this.page.setCursor('default')
  }
}
