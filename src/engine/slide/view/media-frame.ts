import type { Point } from '../../common/graphics/matrix-2d'
import type { PageArea } from '../../common/graphics/renderer-base'
import type { SlideView } from './slide-view'

/**
 * Returns the area of the screen where a video on the current slide is played, in whole layout pixels. `media` is the
 * area on the slide, in mm. Returns undefined if there is no slide or no `media`.
 */
export function getMediaFrameRect(slide: SlideView, media: PageArea | undefined): PageArea | undefined {
  if (!media || !slide.page) return undefined
  const view = slide.view.getBoundingClientRect()
  const toWindow = (point: Point): Point => {
    const { x, y } = slide.toScreen(point)
    return { x: Math.trunc(view.left + x), y: Math.trunc(view.top + y) }
  }
  const [from, to] = [toWindow({ x: media.left, y: media.top }), toWindow({ x: media.right, y: media.bottom })]
  return { left: from.x, top: from.y, right: to.x, bottom: to.y }
}
