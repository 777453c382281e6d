import { spanInBand } from '../../common/drawing/format/text-wrap-polygon'
import type { Point } from '../../common/graphics/matrix-2d'
import { WrapKind, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { BlockElement } from '../text/block-element'
import type { LineInterval } from '../text/item-contract'
import type { Bounds } from '../text/layout/layout-records'
import { positionTolerance } from '../text/props/text-constants'

/** An object that text flows around. The bounds are in mm on the page and include the distances to the text. */
export interface WrapObject extends Bounds {
  readonly wrap: WrapKind
  /** Closed outline on the page for tight and through wrapping, without the distances. */
  readonly polygon?: readonly Point[] | undefined
  readonly distances: Bounds
  /** Undefined for tables and frames. */
  readonly drawing?: CParagraphDrawing | undefined
  /** The floating table. Text in its own cells doesn't flow around it. */
  readonly table?: BlockElement | undefined
}

/** Gaps between an object and the edge of the text that are narrower than this stay empty, in mm. */
const narrowGap = { square: 6.35, polygon: 3.175 }

/**
 * Vertical distance to the next attempt to place a line beside an outline, in mm. Room for a word can begin at any
 * height there.
 */
const nextTry = 1

const nothing: readonly LineInterval[] = []

/** Returns the ranges of a line that are taken up by objects, from left to right. Overlapping ranges are joined. */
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
