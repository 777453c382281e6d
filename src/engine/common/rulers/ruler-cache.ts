import { millimetresPerPixel } from '../base/constants/units'
import { onCanvasesEmptied } from '../base/kept-canvases'
import { platform } from '../base/platform'

/** Height of the picture of the horizontal ruler, in mm. It has a margin above and below the ruler. */
const horizontalThickness = 8
/** Width of the picture of the vertical ruler, in mm. */
const verticalThickness = 5

interface RulerPictureSize {
  readonly width: number
  readonly height: number
  /** Length of the page, in device pixels. */
  readonly page: number
}

/** Returns the size of the picture of a ruler along a page of `length` mm, in device pixels. */
export function rulerPictureSize(
  direction: 'horizontal' | 'vertical',
  length: number,
  zoom: number,
  ratio: number,
): RulerPictureSize {
  const page = (zoom * ratio * length) / millimetresPerPixel
  const isHorizontal = direction === 'horizontal'
  const room = isHorizontal ? 10 * Math.round(ratio) : Math.round(10 * ratio)
  const along = Math.trunc(room + page + (ratio > 1 ? Math.round(ratio) : 0))
  const thickness = isHorizontal ? horizontalThickness : verticalThickness
  const across = Math.trunc((thickness * ratio) / millimetresPerPixel)
  return isHorizontal ? { width: along, height: across, page } : { width: across, height: along, page }
}

/** Picture of a ruler. Scrolling only moves it. */
export class RulerPicture {
  private readonly direction: 'horizontal' | 'vertical'
  canvas: HTMLCanvasElement | undefined
  isOutdated = true

  constructor(direction: 'horizontal' | 'vertical') {
    this.direction = direction
    onCanvasesEmptied(() => (this.canvas = undefined))
  }

  /** Adapts the canvas to a page of `length` mm, and returns the length of the page in device pixels. */
  prepare(length: number, zoom: number): number {
    const { width, height, page } = rulerPictureSize(this.direction, length, zoom, platform.screen.pixelRatio)
    if (this.canvas?.width !== width || this.canvas.height !== height) {
      this.canvas = platform.createCanvas(width, height)
      this.isOutdated = true
    }
    return page
  }
}
