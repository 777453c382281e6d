import { EdgeScrollBars } from '../../common/page/edge-scroll-bars'
import { slideAt, slideUnderThumb } from './slide-scroll'
import type { SlideView } from './slide-view'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised when the dragged thumb of the scroll bar reaches another slide. `index` begins with 0.
     * The slide is shown when the thumb is released.
     */
    zyl_onPaintSlideNum: [index: number]
  }
}

/** Scroll bars beside the slide. The vertical one leads through all slides. */
export class SlideScrollBars extends EdgeScrollBars {
  private readonly slide: SlideView
  /** Index of the slide under the thumb that is being dragged. */
  private draggedIndex: number | undefined = undefined

  constructor(slide: SlideView) {
    super(slide.view)
    this.slide = slide
    this.vertical.on('scrollvertical', (position, maximum) => this.onVerticalScroll(position, maximum))
    this.vertical.on('onmouseup', () => this.showDraggedSlide())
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
      if (index !== this.draggedIndex) host.editor.raise('zyl_onPaintSlideNum', index)
      this.draggedIndex = index
      return
    }
    const index = slideAt(position, metrics, currentIndex)
    if (index !== currentIndex) host.goToSlide(index, index < currentIndex ? 'end' : 'start')
    else slide.scrollPage({ x: scroll.x, y: place.from.y + position - metrics.slideStart })
  }

  private showDraggedSlide(): void {
    const { draggedIndex } = this
    this.draggedIndex = undefined
    if (draggedIndex !== undefined) this.slide.host.goToSlide(draggedIndex)
    this.update()
  }

  /** Called when the current slide, its position or its size has changed. */
  update(): void {
    const { slide, vertical, horizontal } = this
    const { metrics, size, scroll, place } = slide
    if (this.draggedIndex !== undefined) return
    this.setSizes(size, metrics ? { width: metrics.contentWidth, height: metrics.contentHeight } : size)
    if (!metrics) return
    vertical.scrollTo(metrics.slideStart + scroll.y - place.from.y, { isSilent: true })
    horizontal.scrollTo(scroll.x - place.from.x, { isSilent: true })
  }
}
