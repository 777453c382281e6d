import type { LineInterval } from '../item-contract'
import { FrameWrap } from '../props/frame-props'
import { WrapKind } from './paragraph-drawing'

/** Part of a line that a floating object takes up. */
export interface CWrapInterval extends LineInterval {
  readonly bottom: number
  /** Way in which text wraps on both sides of the object. */
  readonly wrap: WrapKind
}

/** Part of a page in which a line is to be placed, in mm. */
interface WrapBand {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
  /** Top of the text in the line, without the distance to other lines. */
  readonly innerTop: number
  /** Bottom of the text in the line, without the distance to other lines. */
  readonly innerBottom: number
  /** Left edge of the text on the page. */
  readonly leftLimit: number
  /** Right edge of the text on the page. */
  readonly rightLimit: number
}

/** Position and distances of a floating table or text frame. Text flows around it. Lengths are in mm. */
interface FloatingBlock {
  readonly id: string
  /** Index of the last page with a part of the block, counted from the document's start. */
  readonly lastPage: number
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  /** Distance to the text on the left and on the right. */
  readonly horizontalDistance?: number | undefined
  /** Distance to the text above and below. */
  readonly verticalDistance?: number | undefined
  /** A value of `FrameWrap`. */
  readonly wrap?: number | undefined
}

/** Distance between a floating table and the text next to it, in mm, if the document doesn't define one. */
export const usualDistance = 3.175

/** Smallest width of a gap in which text is placed, in mm. */
const narrowGaps: ReadonlyMap<WrapKind, number> = new Map([
  [WrapKind.Square, 6.35],
  [WrapKind.Tight, 3.175],
  [WrapKind.Through, 3.175],
])

const wrapKinds: ReadonlyMap<number, WrapKind> = new Map([
  [FrameWrap.None, WrapKind.None],
  [FrameWrap.NotBeside, WrapKind.TopAndBottom],
  [FrameWrap.Through, WrapKind.Through],
  [FrameWrap.Tight, WrapKind.Tight],
])

/** Reserves space for a floating table or a text frame in the lines next to it. */
export class CFloatingTableWrap {
  readonly block: FloatingBlock
  readonly wrapKind: WrapKind

  constructor(block: FloatingBlock) {
    this.block = block
    this.wrapKind = wrapKinds.get(block.wrap ?? FrameWrap.Auto) ?? WrapKind.Square
  }

  /**
   * Adds the part of the band that the table takes up, if there is any. With `isSquare`, text wraps as with
   * `WrapKind.Square`, regardless of the table's own setting.
   */
  getWrapIntervals(band: WrapBand, intervals: CWrapInterval[], { isSquare = false } = {}): CWrapInterval[] {
    const { x, y, width, height, horizontalDistance, verticalDistance = 0 } = this.block
    const isTight = this.wrapKind === WrapKind.Tight || this.wrapKind === WrapKind.Through
    const [top, bottom] = isTight ? [band.innerTop, band.innerBottom] : [band.top, band.bottom]
    const end = y + height + verticalDistance
    if (bottom < y - verticalDistance || top > end) return intervals
    const wrap = isSquare ? WrapKind.Square : this.wrapKind
    if (wrap === WrapKind.None) return intervals
    const distance = horizontalDistance ?? usualDistance
    let left = x - distance
    let right = x + width + distance
    if (wrap === WrapKind.TopAndBottom) {
      if (right < band.leftLimit || left > band.rightLimit) return intervals
      left = band.left
      right = band.right
    } else {
      const narrow = narrowGaps.get(wrap) ?? 0
      if (left < band.leftLimit + narrow) left = band.left
      if (right > band.rightLimit - narrow) right = band.right
    }
    intervals.push({ left, right, bottom: end, wrap })
    return intervals
  }
}
