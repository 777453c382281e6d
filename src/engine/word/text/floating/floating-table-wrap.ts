import type { LineInterval } from '../item-contract'
import { FrameWrap } from '../props/frame-props'
import { WrapKind } from './paragraph-drawing'

/** What a floating object takes of a line. */
export interface CWrapInterval extends LineInterval {
  readonly bottom: number
  /** On both sides. */
  readonly wrap: WrapKind
}

/** A part of a page where a line is to stand, in mm. */
interface WrapBand {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
  /** Where the letters stand, without the distance to other lines. */
  readonly innerTop: number
  readonly innerBottom: number
  /** The text's edges. */
  readonly leftLimit: number
  readonly rightLimit: number
}

/** A floating table or a text frame, as the text knows it that flows around. */
interface FloatingBlock {
  readonly id: string
  /** Counted from the document's start. */
  readonly lastPage: number
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  /** To the text on the left and on the right; above and below. */
  readonly horizontalDistance?: number | undefined
  readonly verticalDistance?: number | undefined
  /** A `FrameWrap`. */
  readonly wrap?: number | undefined
}

/** Between a floating table and the text beside it, in mm, where a document says nothing. */
export const usualDistance = 3.175

/** A gap that is narrower than this is no place for text. */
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

/** Makes room for a floating table in the lines beside it. */
export class CFloatingTableWrap {
  readonly block: FloatingBlock
  readonly wrapKind: WrapKind

  constructor(block: FloatingBlock) {
    this.block = block
    this.wrapKind = wrapKinds.get(block.wrap ?? FrameWrap.Auto) ?? WrapKind.Square
  }

  /** Adds what the table takes of the band, if it takes anything. `isSquare`: whatever its own kind is. */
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
