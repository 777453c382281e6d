import { platform } from '../../common/base/platform'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PixelRect } from '../../common/page/page-pictures'
import type { PageSize } from '../model/slide-page'
import { fitSlide } from './transitions/slide-rect'
import type { TransitionPlace } from './transitions/transition-player'

/** Canvas that fills the area of a slide show. The slide is in its middle. */
export class ShowCanvas implements TransitionPlace {
  readonly canvas: HTMLCanvasElement
  slide: PixelRect = { x: 0, y: 0, width: 1, height: 1 }
  private readonly stage: HTMLElement
  private readonly getSize: () => PageSize

  constructor(stage: HTMLElement, getSize: () => PageSize) {
    this.stage = stage
    this.getSize = getSize
    this.canvas = platform.createCanvas(1, 1)
    this.canvas.style.cssText = 'position:absolute;left:0;top:0;width:100%;height:100%'
    this.canvas.setAttribute('role', 'img')
    stage.append(this.canvas)
  }

  /** Adapts the canvas to the size of its area. Returns true if the size has changed; the canvas is then empty. */
  fit(): boolean {
    const { canvas, stage } = this
    const { pixelRatio } = platform.screen
    const width = Math.max(Math.round(stage.clientWidth * pixelRatio), 1)
    const height = Math.max(Math.round(stage.clientHeight * pixelRatio), 1)
    if (width === canvas.width && height === canvas.height) return false
    Object.assign(canvas, { width, height })
    this.slide = fitSlide({ width, height }, this.getSize())
    return true
  }

  /** Converts layout pixels of the window to mm on the slide. The point may be outside the slide. */
  toSlidePoint({ x, y }: Point): Point {
    const { left, top, scale } = this.slidePosition
    return { x: (x - left) / scale, y: (y - top) / scale }
  }

  toScreen({ x, y }: Point): Point {
    const { left, top, scale } = this.slidePosition
    return { x: left + x * scale, y: top + y * scale }
  }

  /** Position of the slide in the window, in layout pixels. `scale` is in layout pixels per mm. */
  private get slidePosition(): { readonly left: number; readonly top: number; readonly scale: number } {
    const { x, y, width } = this.slide
    const { left, top } = this.canvas.getBoundingClientRect()
    const { pixelRatio } = platform.screen
    return { left: left + x / pixelRatio, top: top + y / pixelRatio, scale: width / pixelRatio / this.getSize().width }
  }

  free(): void {
    Object.assign(this.canvas, { width: 0, height: 0 })
  }
}
