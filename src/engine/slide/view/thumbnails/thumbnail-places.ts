import type { Point } from '../../../common/graphics/matrix-2d'
import { ThumbnailsPosition } from '../page-layout'

/** Space at both ends of the strip, and above the pictures of a row for their numbers, in layout pixels. */
const endMargin = 17
/** Space on the side of the pictures that has no numbers, in layout pixels. */
const farMargin = 10
/** Space beside the numbers of a column, in layout pixels. */
const numberMargin = 14
/** Space between two pictures, in layout pixels. */
const gap = 21
/** Size of a layout's picture in relation to that of its master. */
const layoutScale = 0.87

/** Properties of the strip on which the positions of the thumbnails depend. Lengths are in device pixels. */
export interface Strip {
  readonly position: ThumbnailsPosition
  /** Whether a row begins at the right. */
  readonly isRightToLeft: boolean
  readonly width: number
  readonly height: number
  readonly pixelRatio: number
  /** Width of a slide divided by its height. */
  readonly aspect: number
  /** Whether each thumbnail shows a layout. */
  readonly items: readonly boolean[]
  /** Width of the largest slide number. */
  readonly numberWidth: number
}

/** Area on the canvas, in device pixels. */
export interface ThumbnailRect {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

interface Place {
  /** Distance from the beginning of the strip. */
  readonly start: number
  readonly length: number
  /** Distance from the side of the strip. */
  readonly side: number
  readonly breadth: number
}

/** Positions of the thumbnails in their strip. Drawing, presses and scrolling use the same ones. */
export class ThumbnailPlaces {
  readonly strip: Strip
  /** Length of the whole strip, with the margins at its ends, in device pixels. */
  readonly length: number
  private readonly places: readonly Place[]

  constructor(strip: Strip) {
    this.strip = strip
    const { position, width, height, pixelRatio, aspect, items, numberWidth } = strip
    const isRow = position === ThumbnailsPosition.bottom
    const [end, far, between] = [endMargin, farMargin, gap].map(length => Math.round(length * pixelRatio)) as [
      number,
      number,
      number,
    ]
    const near = isRow ? end : Math.round(numberWidth + numberMargin * pixelRatio)
    const breadth = Math.max(Math.trunc(isRow ? height : width) - near - far, 1)
    const length = Math.max(Math.trunc(isRow ? breadth * aspect : breadth / aspect), 1)
    let start = end
    this.places = items.map(isLayout => {
      const scale = isLayout ? layoutScale : 1
      const place = {
        start: Math.round(start),
        length: Math.max(Math.round(length * scale), 1),
        side: near + Math.round(breadth * (1 - scale)),
        breadth: Math.max(Math.round(breadth * scale), 1),
      }
      start += length * scale + between
      return place
    })
    this.length = Math.round(2 * end + (items.length === 0 ? 0 : start - end - between))
  }

  get isRow(): boolean {
    return this.strip.position === ThumbnailsPosition.bottom
  }

  get count(): number {
    return this.places.length
  }

  /** Length of the visible part of the strip. */
  private get viewLength(): number {
    return this.isRow ? this.strip.width : this.strip.height
  }

  get farthestScroll(): number {
    return Math.max(this.length - this.viewLength, 0)
  }

  /**
   * Returns the area of a thumbnail on the canvas, or undefined if there is none. `scroll` is the distance from the
   * beginning of the strip.
   */
  rectOf(index: number, scroll: number): ThumbnailRect | undefined {
    const place = this.places[index]
    if (!place) return undefined
    const { start, length, side, breadth } = place
    const from = start - scroll
    if (!this.isRow) return { left: side, top: from, right: side + breadth, bottom: from + length }
    const left = this.strip.isRightToLeft ? this.strip.width - from - length : from
    return { left, top: side, right: left + length, bottom: side + breadth }
  }

  /**
   * Returns the indexes of the first and the last thumbnail that is at least partly visible, including its frame. If
   * there is none, `last` is -1.
   */
  visible(scroll: number): { readonly first: number; readonly last: number } {
    const first = this.places.findIndex(({ start, length }) => start + length + endMargin > scroll)
    const last = this.places.findLastIndex(({ start }) => start - endMargin < scroll + this.viewLength)
    return first < 0 || last < first ? { first: 0, last: -1 } : { first, last }
  }

  /** Returns the index of the thumbnail at a point of the canvas, or -1 if there is none. */
  hitTestThumbnail({ x, y }: Point, scroll: number): number {
    return this.places.findIndex((_place, index) => {
      const { left, top, right, bottom } = this.rectOf(index, scroll)!
      return left <= x && x <= right && top <= y && y <= bottom
    })
  }

  /** Returns the index of the thumbnail nearest to a point of the canvas along the strip, or -1 if there is none. */
  findNearest(point: Point, scroll: number): number {
    const at = this.alongStrip(point, scroll)
    const behind = this.places.findIndex(
      ({ start, length }) => at <= start + length + (gap * this.strip.pixelRatio) / 2,
    )
    return behind < 0 ? this.places.length - 1 : behind
  }

  /**
   * Returns the index of the gap nearest to a point of the canvas, or -1 for a point outside.
   * Index 0 is the gap before the first thumbnail.
   */
  getInsertIndex({ x, y }: Point, scroll: number): number {
    const { width, height } = this.strip
    if (!(x >= 0 && y >= 0 && x <= width && y <= height)) return -1
    const at = this.alongStrip({ x, y }, scroll)
    let [found, nearest] = [-1, Infinity]
    this.places.forEach(({ start, length }, index) => {
      for (const [edge, position] of [start, start + length].entries()) {
        const distance = Math.abs(at - position)
        if (distance < nearest) [found, nearest] = [index + edge, distance]
      }
    })
    return found
  }

  private alongStrip({ x, y }: Point, scroll: number): number {
    if (!this.isRow) return y + scroll
    return (this.strip.isRightToLeft ? this.strip.width - x : x) + scroll
  }

  /** Returns the middle of a gap on the canvas, along the strip. */
  middleOfGap(gapIndex: number, scroll: number): number {
    const half = (gap * this.strip.pixelRatio) / 2
    const [before, behind] = [this.places[gapIndex - 1], this.places[gapIndex]]
    const position = behind ? behind.start - half : before ? before.start + before.length + half : 0
    const at = Math.round(position - scroll)
    return this.isRow && this.strip.isRightToLeft ? this.strip.width - at : at
  }

  /** Returns the scroll position at which a thumbnail is visible with a little space around it. */
  scrollFor(index: number, scroll: number): number {
    const place = this.places[index]
    // A strip that is hidden, for example by a soft keyboard, keeps its position.
    if (!place || this.viewLength === 0) return scroll
    const room = (gap * this.strip.pixelRatio) / 3
    const [from, to] = [place.start - room, place.start + place.length + room]
    const next = from < scroll ? from : to > scroll + this.viewLength ? Math.min(to - this.viewLength, from) : scroll
    return this.limited(next)
  }

  limited(scroll: number): number {
    return Math.round(Math.max(0, Math.min(scroll || 0, this.farthestScroll)))
  }
}
