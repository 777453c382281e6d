import { spanInBand } from '../../common/drawing/format/text-wrap-polygon'
import type { Point } from '../../common/graphics/matrix-2d'
import { WrapKind, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { BlockElement } from '../text/block-element'
import type { LineInterval } from '../text/item-contract'
import type { Bounds } from '../text/layout/layout-records'
import { positionTolerance } from '../text/props/text-constants'

/** Something that text makes room for. The box is on the page, in mm, with the distances to the text. */
export interface WrapObject extends Bounds {
  readonly wrap: WrapKind
  /** Of tight and through wrapping: a closed outline on the page, without the distances. */
  readonly polygon?: readonly Point[] | undefined
  readonly distances: Bounds
  /** Missing in what headers leave of the page. */
  readonly drawing?: CParagraphDrawing | undefined
  /** A floating table: the text in its own cells makes no room for it. */
  readonly table?: BlockElement | undefined
}

/** A gap to the edge of the text that is narrower than this is no place for text, in mm. */
const narrowGap = { square: 6.35, polygon: 3.175 }

/** Beside an outline, room for a word can begin at any height: so far down the next try is made, in mm. */
const nextTry = 1

const nothing: readonly LineInterval[] = []

/** What the objects of a page take of a line, from left to right. Where they overlap, they are one. */
export function collectWrapRanges(objects: readonly WrapObject[], line: Bounds): readonly LineInterval[] {
  let found: LineInterval[] | undefined
  for (const object of objects) {
    const isBeside = object.top < line.bottom - positionTolerance && line.top < object.bottom - positionTolerance
    const range = isBeside ? rangeOf(object, line) : undefined
    if (range) (found ??= []).push(range)
  }
  return found ? joined(found) : nothing
}

function rangeOf(object: WrapObject, line: Bounds): LineInterval | undefined {
  const { wrap, polygon, distances, bottom } = object
  if (wrap === WrapKind.TopAndBottom) {
    const isAside = object.right <= line.left || line.right <= object.left
    return isAside ? undefined : { left: line.left, right: line.right, bottom }
  }
  if (!polygon) return snapped(object.left, object.right, bottom, line, narrowGap.square)
  const span = spanInBand(polygon, line.top - distances.bottom, line.bottom + distances.top)
  if (!span) return undefined
  const end = Math.min(bottom, line.top + nextTry)
  return snapped(span.min - distances.left, span.max + distances.right, end, line, narrowGap.polygon)
}

function snapped(left: number, right: number, bottom: number, line: Bounds, narrow: number): LineInterval | undefined {
  if (right <= line.left || line.right <= left) return undefined
  return {
    left: left < line.left + narrow ? line.left : left,
    right: right > line.right - narrow ? line.right : right,
    bottom,
  }
}

function joined(ranges: LineInterval[]): readonly LineInterval[] {
  if (ranges.length === 1) return ranges
  ranges.sort((a, b) => a.left - b.left)
  const result: LineInterval[] = []
  for (const range of ranges) {
    const last = result.at(-1)
    if (!last || range.left > last.right) result.push(range)
    else {
      const [right, bottom] = [Math.max(last.right, range.right), Math.min(last.bottom!, range.bottom!)]
      result[result.length - 1] = { left: last.left, right, bottom }
    }
  }
  return result
}
