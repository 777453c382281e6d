/** The scroll bars beside the slide, where a mouse is at hand. The vertical one leads through all slides. */
import { CanvasScrollBar } from '../../common/input/scroll-bar/canvas-scroll-bar'
import { slideAt, slideUnderThumb } from './slide-scroll'
import type { SlideView } from './slide-view'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** The slide that the thumb of the scroll bar has come to, from 0; it is shown when the thumb is let go. */
    zyl_onPaintSlideNum: [index: number]
  }
}

/** In layout pixels. */
const thickness = 14
const step = 45

export class SlideScrollBars {
  private readonly slide: SlideView
  private readonly vertical: CanvasScrollBar
  private readonly horizontal: CanvasScrollBar
  private readonly holders: readonly [vertical: HTMLElement, horizontal: HTMLElement]
  /** Under the thumb that is dragged. */
  private wanted: number | undefined = undefined

  constructor(slide: SlideView) {
    this.slide = slide
    const add = (id: string, place: string): HTMLElement => {
      const holder = slide.view.ownerDocument.createElement('div')
      holder.id = id
      holder.style.cssText = `position:absolute;right:0;bottom:0;${place}`
      // A press on a bar is none on the slide below.
      holder.addEventListener('pointerdown', event => event.stopPropagation())
      slide.view.append(holder)
      return holder
    }
    this.holders = [
      add('id_vertical_scroll', `top:0;width:${thickness}px`),
      add('id_horizontal_scroll', `left:0;height:${thickness}px`),
    ]
    const settings = { showArrows: false, verticalStep: step, horizontalStep: step }
    this.vertical = new CanvasScrollBar(this.holders[0], { ...settings, direction: 'vertical' })
    this.horizontal = new CanvasScrollBar(this.holders[1], { ...settings, direction: 'horizontal' })
    this.vertical.on('scrollvertical', (position, maximum) => this.onVerticalScroll(position, maximum))
    this.vertical.on('onmouseup', () => this.showWanted())
    this.horizontal.on('scrollhorizontal', position => {
      const { scroll, place } = slide
      slide.scrollPage({ x: place.from.x + position, y: scroll.y })
    })
  }

  private onVerticalScroll(position: number, maximum: number): void {
    const { slide } = this
    const { metrics, host, scroll, place } = slide
    const { currentIndex, pages } = host.editor.presentation
    if (!metrics || pages.length === 0) return
    if (this.vertical.isDragging) {
      const index = slideUnderThumb({ position, maximum }, pages.length)
      if (index !== this.wanted) host.editor.raise('zyl_onPaintSlideNum', index)
      this.wanted = index
      return
    }
    const index = slideAt(position, metrics, currentIndex)
    if (index !== currentIndex) host.goToSlide(index, index < currentIndex ? 'end' : 'start')
    else slide.scrollPage({ x: scroll.x, y: place.from.y + position - metrics.slideStart })
  }

  private showWanted(): void {
    const { wanted } = this
    this.wanted = undefined
    if (wanted !== undefined) this.slide.host.goToSlide(wanted)
    this.update()
  }

  /** The slide is another one, stands elsewhere or has another size. */
  update(): void {
    const { slide, vertical, horizontal, holders } = this
    const { metrics, size, scroll, place } = slide
    if (!metrics || this.wanted !== undefined) return
    const isWide = metrics.contentWidth > size.width
    holders[0].style.display = metrics.contentHeight > size.height ? '' : 'none'
    holders[0].style.bottom = isWide ? `${thickness}px` : '0'
    holders[1].style.display = isWide ? '' : 'none'
    vertical.update({ screenHeight: size.height, contentHeight: metrics.contentHeight })
    horizontal.update({ screenWidth: size.width, contentWidth: metrics.contentWidth })
    vertical.scrollTo(metrics.slideStart + scroll.y - place.from.y, { isSilent: true })
    horizontal.scrollTo(scroll.x - place.from.x, { isSilent: true })
  }
}
