/**
 * Motion of touched content along one axis, as functions of time. Offsets are in pixels, from 0 at the start down to
 * `end`, which is negative. Times are in ms, speeds in pixels per ms.
 */

/** Factor by which gliding content slows down in each ms. */
const FRICTION = 0.998
const BRAKE = -Math.log(FRICTION)
/** Speed at or below which content counts as stopped. */
const STANDSTILL = 0.01

/** Time in ms in which content that was pulled or thrown past its end returns. */
const RETURN_TIME = 300
const SPRING = 0.025

/** Period before the release over which the speed is measured, in ms. */
const SPEED_TIME = 100

/**
 * Returns the offset of the content for a finger position. Past an end, the content moves half as far as the finger.
 */
export function offsetUnderFinger(finger: number, end: number): number {
  const inside = limited(finger, end)
  return inside + (finger - inside) / 2
}

/** Returns the finger position that leads to the given offset. Inverse of offsetUnderFinger(). */
export function fingerForOffset(offset: number, end: number): number {
  const inside = limited(offset, end)
  return inside + (offset - inside) * 2
}

/** State of content at the moment when it was released. */
export interface Motion {
  readonly offset: number
  readonly speed: number
}

/** Returns the offset of content that was released `time` ms ago. `isOver` is true when it has stopped. */
export function offsetAfter({ offset, speed }: Motion, end: number, time: number): { offset: number; isOver: boolean } {
  const inside = limited(offset, end)
  // Content past an end glides on only if the glide leads back inside. Otherwise it returns to the end.
  const goal = offset + speed / BRAKE
  if (offset !== inside && (offset > 0 ? goal > 0 : goal < end)) return returning(inside, offset - inside, speed, time)
  if (Math.abs(speed) <= STANDSTILL) return { offset, isOver: true }

  const wall = speed > 0 ? 0 : end
  const part = ((wall - offset) * BRAKE) / speed
  const wallTime = part < 1 ? -Math.log(1 - part) / BRAKE : Infinity
  if (time > wallTime) return returning(wall, 0, speed * FRICTION ** wallTime, time - wallTime)
  const speedNow = speed * FRICTION ** time
  return { offset: offset + (speed - speedNow) / BRAKE, isOver: Math.abs(speedNow) <= STANDSTILL }
}

function returning(wall: number, distance: number, speed: number, time: number): { offset: number; isOver: boolean } {
  if (time >= RETURN_TIME) return { offset: wall, isOver: true }
  const passed = (distance + (speed + SPRING * distance) * time) * Math.exp(-SPRING * time)
  return { offset: wall + passed, isOver: false }
}

export interface Sample {
  readonly time: number
  readonly x: number
  readonly y: number
}

/** Returns the finger's speed at the last sample, which is its release. 0 if the finger rested before. */
export function releaseSpeed(samples: readonly Sample[]): { x: number; y: number } {
  const last = samples.at(-1)
  const first = last && samples.find(sample => last.time - sample.time <= SPEED_TIME)
  if (!first || last.time === first.time) return { x: 0, y: 0 }
  const duration = last.time - first.time
  return { x: (last.x - first.x) / duration, y: (last.y - first.y) / duration }
}

export const limited = (offset: number, end: number) => Math.min(0, Math.max(end, offset))
