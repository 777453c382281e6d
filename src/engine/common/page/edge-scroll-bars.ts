import { CanvasScrollBar } from '../input/scroll-bar/canvas-scroll-bar'

/** Thickness of the scroll bars, in layout pixels. */
const thickness = 14
/** Distance of one scroll step, in layout pixels. */
const step = 45

interface Size {
  readonly width: number
  readonly height: number
}

/** Two scroll bars that lie over the edges of a view, for devices with a mouse. */
export class EdgeScrollBars {
  readonly vertical: CanvasScrollBar
  readonly horizontal: CanvasScrollBar
  private readonly holders: readonly [vertical: HTMLElement, horizontal: HTMLElement]

  constructor(view: HTMLElement) {
    const add = (id: string, css: string): HTMLElement => {
      const holder = view.ownerDocument.createElement('div')
      holder.id = id
      holder.style.cssText = `position:absolute;right:0;bottom:0;${css}`
      // A press on a scroll bar must not reach the content below it.
      holder.addEventListener('pointerdown', event => event.stopPropagation())
      view.append(holder)
      return holder
    }
    this.holders = [
      add('id_vertical_scroll', `top:0;width:${thickness}px`),
      add('id_horizontal_scroll', `left:0;height:${thickness}px`),
    ]
    const settings = { showArrows: false, verticalStep: step, horizontalStep: step }
    this.vertical = new CanvasScrollBar(this.holders[0], { ...settings, direction: 'vertical' })
    this.horizontal = new CanvasScrollBar(this.holders[1], { ...settings, direction: 'horizontal' })
  }

  /**
   * Sets the size of the view and of its whole content, in layout pixels. Scroll bars are hidden if the content fits.
   */
  setSizes(view: Size, content: Size): void {
    const [vertical, horizontal] = this.holders
    const isWide = content.width > view.width
    vertical.style.display = content.height > view.height ? '' : 'none'
    vertical.style.bottom = isWide ? `${thickness}px` : '0'
    horizontal.style.display = isWide ? '' : 'none'
    this.vertical.update({ screenHeight: view.height, contentHeight: content.height })
    this.horizontal.update({ screenWidth: view.width, contentWidth: content.width })
  }
}
