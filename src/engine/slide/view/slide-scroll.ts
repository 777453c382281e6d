import { millimetresPerPixel } from '../../common/base/constants/units'
import type { PageArea } from '../../common/graphics/renderer-base'
import type { PageSize, SlidePage } from '../model/slide-page'

/** Around the slide, in layout pixels. */
export const slideMargin = 10

interface ScrolledSlide {
  /** Of the view, in layout pixels. */
  readonly width: number
  readonly height: number
  /** In per cent. */
  readonly zoom: number
  /** In mm. */
  readonly slide: PageSize
  /** Around everything on the slide, in mm from its corner. */
  readonly reach: PageArea
  readonly index: number
  readonly count: number
}

/** How slides can be scrolled, in layout pixels: one below the other, each in a range of its own. */
export interface ScrollMetrics {
  readonly contentWidth: number
  readonly contentHeight: number
  /** Of the range that belongs to one slide. */
  readonly slideHeight: number
  /** Where the current slide begins, and where its end comes into sight. */
  readonly slideStart: number
  readonly slideEnd: number
  /** Where the range begins when the slide stands in the middle of the view: 0 or less. */
  readonly left: number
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

/** What sticks out further than this many times the slide's size cannot be scrolled to. */
const farthest = 2

/** Around the slide and everything on it, in mm from its corner. */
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

/** The slide whose number is shown while the thumb of the scroll bar is dragged. */
export function slideUnderThumb({ position, maximum }: ScrollBarPlace, count: number): number {
  return Math.max(Math.min(Math.trunc((position * count) / Math.max(1, maximum)), count - 1), 0)
}

/** A position so little above a slide, as a part of its range, means that slide. */
const bias = 0.01

/** The slide that a position of the scroll bar stands for. Beyond the end of the current one, the next is meant. */
export function slideAt(position: number, { slideHeight, slideEnd }: ScrollMetrics, current: number): number {
  const index = Math.trunc(position / slideHeight + bias)
  return index === current && position > slideEnd ? index + 1 : index
}
