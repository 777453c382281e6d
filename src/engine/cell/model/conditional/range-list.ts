/** Operations on the cells that a rule covers, which are a list of a few ranges. */
import { CellRectangle, compareCells, type CellOffset } from '../cell-rectangle'
import { shiftedArea } from '../structure/cell-shift'

export type RangeList = readonly CellRectangle[]

export function cutOut(ranges: RangeList, holes: RangeList): RangeList {
  return holes.reduce<RangeList>((rest, hole) => rest.flatMap(range => range.difference(hole)), ranges)
}

export function areRangesEqual(one: RangeList, other: RangeList): boolean {
  return one.length === other.length && one.every((range, i) => range.isEqual(other[i]!))
}

/**
 * Returns the ranges after cells were inserted in `block`, or deleted if the offset is negative. A range between the
 * sides of the block moves, grows and shrinks like a reference; a wider one is cut at the sides. Returns the same list
 * if nothing changes.
 */
export function shiftRanges(ranges: RangeList, block: CellRectangle, offset: CellOffset): RangeList {
  const moving = shiftedArea(block, offset)
  const shifted = ranges.flatMap((range): RangeList => {
    if (!range.intersects(moving)) return [range]
    if (range.isShiftedBy(block, offset)) {
      const whole = range.shift(block, offset)
      return whole ? [whole] : []
    }
    const inside = range.intersection(moving)?.shift(block, offset)
    return [...range.difference(moving), ...(inside ? [inside] : [])]
  })
  return areRangesEqual(shifted, ranges) ? ranges : joinRanges(shifted)
}

/**
 * Returns the ranges after holes were cut out and others were added. Neighbours are joined. Returns the same list if
 * nothing changes.
 */
export function cutAndJoin(ranges: RangeList, holes: RangeList, added: RangeList = []): RangeList {
  const isCut = (range: CellRectangle): boolean => holes.some(hole => hole.intersects(range))
  // A rule can have thousands of ranges, so only those that change are joined again.
  const kept = ranges.filter(range => !isCut(range))
  const changed = [...cutOut(ranges.filter(isCut), holes), ...added]
  return areRangesEqual([...kept, ...changed], ranges) ? ranges : joinRanges(changed, kept)
}

/** Joins neighbouring ranges that form a rectangle, also with those in `others`, which are already joined. */
export function joinRanges(ranges: RangeList, others: RangeList = []): RangeList {
  const joined = [...others]
  for (let range of ranges) {
    for (let i = 0; i < joined.length; i++) {
      const other = joined[i]!
      if (!areOneRectangle(range, other)) continue
      joined.splice(i, 1)
      range = range.union(other)
      i = -1
    }
    joined.push(range)
  }
  return joined
}

/**
 * Whether two ranges are neighbours and form a rectangle together. Called for every pair of ranges, of which files can
 * have thousands.
 */
function areOneRectangle(one: CellRectangle, other: CellRectangle): boolean {
  if (one.r1 === other.r1 && one.r2 === other.r2) return one.c2 + 1 === other.c1 || other.c2 + 1 === one.c1
  return one.c1 === other.c1 && one.c2 === other.c2 && (one.r2 + 1 === other.r1 || other.r2 + 1 === one.r1)
}

/** Returns ranges that contain the same cells but don't overlap. */
export function withoutOverlaps(ranges: RangeList): RangeList {
  // In the order from top to bottom, a range can only overlap earlier ones that reach down to its first row.
  let open: CellRectangle[] = []
  return ranges.toSorted(compareCells).flatMap(range => {
    open = open.filter(({ r2 }) => r2 >= range.r1)
    const rest = cutOut([range], open)
    open.push(range)
    return rest
  })
}

/**
 * Returns a single range if the ranges can be joined one by one, from top to bottom, and always form a rectangle.
 * Otherwise returns the same list.
 */
export function mergeRanges(ranges: RangeList): RangeList {
  if (ranges.length < 2) return ranges
  const [first, ...rest] = ranges.toSorted(compareCells)
  let { c1, r1, c2, r2 } = first!
  for (const range of rest) {
    if (range.r1 === r1 && range.r2 === r2 && range.c1 <= c2 + 1) c2 = Math.max(c2, range.c2)
    else if (range.c1 === c1 && range.c2 === c2 && range.r1 <= r2 + 1) r2 = Math.max(r2, range.r2)
    else return ranges
  }
  return [new CellRectangle(c1, r1, c2, r2)]
}

/**
 * Returns the cell in the first row and the first column of all ranges. Formulas of rules are relative to this cell.
 */
export function baseOf(ranges: RangeList): CellRectangle {
  const { c1, r1 } = boundsOf(ranges)
  return new CellRectangle(c1, r1)
}

export function boundsOf(ranges: RangeList): CellRectangle {
  return ranges.length === 0 ? new CellRectangle(0, 0) : ranges.reduce((all, range) => all.union(range))
}
