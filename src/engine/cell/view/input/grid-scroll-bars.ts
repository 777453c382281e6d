/** The scroll bars beside the grid, for use with a mouse. */
import { CanvasScrollBar } from '../../../common/input/scroll-bar/canvas-scroll-bar'
import type { BookView } from '../book/book-view'
import {
  horizontalScrollRange,
  scrollPosition,
  scrollStep,
  scrollTo,
  verticalScrollRange,
} from '../sheet/visible-range'

/** Width in layout pixels, the same as in the style sheet. */
export const scrollBarWidth = 14

export class GridScrollBars {
  private readonly view: BookView
  private readonly vertical: CanvasScrollBar
  private readonly horizontal: CanvasScrollBar
  private readonly holders: readonly [HTMLElement, HTMLElement]

  constructor(view: BookView, element: HTMLElement) {
    this.view = view
    const add = (className: string): HTMLElement => {
      const holder = element.ownerDocument.createElement('div')
      holder.className = className
      element.append(holder)
      // A press on a scroll bar must not reach the grid below it.
      holder.addEventListener('pointerdown', event => event.stopPropagation())
      return holder
    }
    this.holders = [add('grid-scroll-bar is-vertical'), add('grid-scroll-bar is-horizontal')]
    this.vertical = new CanvasScrollBar(this.holders[0], { direction: 'vertical', showArrows: false })
    this.horizontal = new CanvasScrollBar(this.holders[1], { direction: 'horizontal', showArrows: false })
    this.vertical.on('scrollvertical', position => this.scroll({ vertical: position / scrollStep }))
    this.horizontal.on('scrollhorizontal', position => {
      this.scroll({ horizontal: this.fromStart(position / scrollStep) })
    })
  }

  /** Called when the size or the scroll position of the sheet may have changed. */
  update(): void {
    const { view, vertical, horizontal, holders } = this
    const sheetView = view.activeSheetView
    const { width, height } = view.canvases.viewSize
    const [rows, columns] = [verticalScrollRange(sheetView), horizontalScrollRange(sheetView)]
    holders[0].hidden = rows <= 0
    holders[1].hidden = columns <= 0
    vertical.update({ screenHeight: height, contentHeight: height + rows * scrollStep })
    horizontal.update({ screenWidth: width, contentWidth: width + columns * scrollStep })
    const position = scrollPosition(sheetView)
    if (!vertical.isDragging) vertical.scrollTo(position.vertical * scrollStep, { isSilent: true })
    const offset = this.fromStart(position.horizontal) * scrollStep
    if (!horizontal.isDragging) horizontal.scrollTo(offset, { isSilent: true })
  }

  /**
   * Converts a horizontal position between sheet and scroll bar. A right-to-left sheet begins at the right end of the
   * bar.
   */
  private fromStart(position: number): number {
    const { activeSheetView } = this.view
    return activeSheetView.isRightToLeft ? horizontalScrollRange(activeSheetView) - position : position
  }

  private scroll(position: Parameters<typeof scrollTo>[1]): void {
    if (scrollTo(this.view.activeSheetView, position)) this.view.requestDraw()
  }
}
