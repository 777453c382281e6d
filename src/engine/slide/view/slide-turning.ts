import type { ScrollerRelease } from '../../common/input/touch/touch-scroller'

/** A slide that was pulled so far beyond an end turns, in layout pixels. */
const farPull = 60
/** A faster finger needs no way, in pixels for each millisecond. */
const flickSpeed = 0.3

/** A turn to the slide before or behind, which comes in along an axis: from below and from the right with 1. */
export interface SlideTurn {
  readonly step: 1 | -1
  readonly axis: 'x' | 'y'
  readonly side: 1 | -1
  /** Where the slide was left along the axis, in layout pixels from its place. */
  readonly pull: number
}

/** Where a finger that lets the slide go leads to; undefined while it only scrolls. */
export function turnAfter(release: ScrollerRelease, isRightToLeft: boolean): SlideTurn | undefined {
  const { offset, end, speed } = release
  const beyond = { x: pastEnd(offset.x, end.x), y: pastEnd(offset.y, end.y) }
  const axis = Math.abs(beyond.x) > Math.abs(beyond.y) ? 'x' : 'y'
  const pull = beyond[axis]
  if (pull === 0) return undefined
  const isFlick = Math.abs(speed[axis]) > flickSpeed && Math.sign(speed[axis]) === Math.sign(pull)
  if (Math.abs(pull) <= farPull && !isFlick) return undefined
  const side = pull < 0 ? 1 : -1
  const step = axis === 'x' && isRightToLeft ? (-side as 1 | -1) : side
  return { step, axis, side, pull }
}

/** How far content is pulled beyond its near end, or, negative, beyond its far one. */
function pastEnd(offset: number, end: number): number {
  return offset > 0 ? offset : Math.min(offset - end, 0)
}
