import { millimetresPerPixel } from '../../common/base/constants/units'
import type { PageArea } from '../../common/graphics/renderer-base'
import type { PageSize, SlidePage } from '../model/slide-page'

/** Space around the slide, in layout pixels. */
export const slideMargin = 10

interface ScrolledSlide {
  /** Width of the view, in layout pixels. */
  readonly width: number
  /** Height of the view, in layout pixels. */
  readonly height: number
  /** Zoom in percent. */
  readonly zoom: number
  /** Size of the slide, in mm. */
  readonly slide: PageSize
  /** Area of the slide and everything on it, in mm from the slide's corner. */
  readonly reach: PageArea
  readonly index: number
  readonly count: number
}

/** Scroll ranges of the slides, in layout pixels. The slides are one below the other, each in a range of its own. */
export interface ScrollMetrics {
  readonly contentWidth: number
  readonly contentHeight: number
  /** Height of the range that belongs to one slide. */
  readonly slideHeight: number
  /** Scroll position at which the current slide begins. */
  readonly slideStart: number
  /** Scroll position at which the end of the current slide becomes visible. */
  readonly slideEnd: number
  /** Left end of the range, relative to the position with the slide in the middle of the view. 0 or less. */
  readonly left: number
  /** Upper end of the range, relative to the position with the slide in the middle of the view. 0 or less. */
  readonly top: number
}

export function computeScrollMetrics(scrolled: ScrolledSlide): ScrollMetrics {
  const { width, height, zoom, slide, reach, index, count } = scrolled
  const scale = zoom / 100 / millimetresPerPixel
  const range = (view: number, length: number, from: number, to: number) => {
    const middle = Math.trunc(view / 2)
    const half = Math.trunc((scale * length) / 2)
    const start = Math.min(0, middle - (half - Math.trunc(from * scale)) - slideMargin)
    const end = Math.max(view - 1, middle + (Math.trunc(to * scale) - half) + slideMargin)
    return { start, length: end - start + 1 }
  }
  const across = range(width, slide.width, reach.left, reach.right)
  const down = range(height, slide.height, reach.top, reach.bottom)
  const slideHeight = Math.max(down.length, height)
  const slideStart = count === 0 ? 0 : index * slideHeight
  return {
    contentWidth: across.length,
    contentHeight: Math.trunc(slideHeight * Math.max(count, 1)),
    slideHeight,
    slideStart,
    slideEnd: slideStart + slideHeight - height,
    left: across.start,
    top: down.start,
  }
}

/** Largest distance from the slide that can be scrolled to, in slide sizes. */
const farthest = 2

/** Returns the area of the slide and everything on it, in mm from the slide's corner. */
export function reachOf(page: SlidePage): PageArea {
  const { width, height } = page.size
  let [left, top, right, bottom] = [0, 0, width, height]
  for (const { bounds } of page.drawings) {
    if (!Object.values(bounds).every(side => typeof side !== 'number' || Number.isFinite(side))) continue
    left = Math.min(left, Math.max(bounds.left, -farthest * width))
    top = Math.min(top, Math.max(bounds.top, -farthest * height))
    right = Math.max(right, Math.min(bounds.right, (1 + farthest) * width))
    bottom = Math.max(bottom, Math.min(bounds.bottom, (1 + farthest) * height))
  }
  return { left, top, right, bottom }
}

interface ScrollBarPlace {
  readonly position: number
  readonly maximum: number
}

/** Returns the index of the slide whose number is shown while the thumb of the scroll bar is dragged. */
export function slideUnderThumb({ position, maximum }: ScrollBarPlace, count: number): number {
  return Math.max(Math.min(Math.trunc((position * count) / Math.max(1, maximum)), count - 1), 0)
}

/** Distance above a slide that already counts as that slide, as a fraction of its range. */
const bias = 0.01

/**
 * Returns the index of the slide at a position of the scroll bar. After the end of the current slide, it is the next
 * one.
 */
export function slideAt(position: number, { slideHeight, slideEnd }: ScrollMetrics, current: number): number {
  const index = Math.trunc(position / slideHeight + bias)
  return index === current && position > slideEnd ? index + 1 : index
}
