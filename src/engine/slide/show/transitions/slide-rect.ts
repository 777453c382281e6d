import type { PixelRect } from '../../../common/page/page-pictures'

interface Size {
  readonly width: number
  readonly height: number
}

/** Returns the largest area for a slide in the middle of the canvas, in whole pixels. */
export function fitSlide(canvas: Size, slide: Size): PixelRect {
  const scale = Math.min(canvas.width / slide.width, canvas.height / slide.height)
  const width = Math.max(Math.round(slide.width * scale), 1)
  const height = Math.max(Math.round(slide.height * scale), 1)
  return { x: Math.floor((canvas.width - width) / 2), y: Math.floor((canvas.height - height) / 2), width, height }
}
