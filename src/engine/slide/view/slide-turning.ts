import type { ScrollerRelease } from '../../common/input/touch/touch-scroller'

/** Distance beyond the end of a slide that a finger has to pull it to reach another slide, in layout pixels. */
const farPull = 60
/** Speed above which a shorter pull also leads to another slide, in layout pixels per ms. */
const flickSpeed = 0.3

/** Change to the next or previous slide, which moves in along an axis. */
export interface SlideTurn {
  readonly step: 1 | -1
  readonly axis: 'x' | 'y'
  /** 1 if the slide comes from below or from the right, -1 if it comes from above or from the left. */
  readonly side: 1 | -1
  /** Distance at which the finger released the old slide, in layout pixels along the axis. */
  readonly pull: number
}

/** Returns the change of slide that follows when a finger releases a slide, or undefined if it has only scrolled. */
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

/** Returns how far the content is pulled beyond its near end, or as a negative number beyond its far end. */
function pastEnd(offset: number, end: number): number {
  return offset > 0 ? offset : Math.min(offset - end, 0)
}
