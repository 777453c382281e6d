/**
 * How touched content moves along one axis, as functions of time. Offsets are in pixels and run from 0 down to `end`,
 * which is negative; times are in milliseconds, speeds in pixels for each.
 */

/** What a gliding speed is multiplied by in each millisecond. */
const FRICTION = 0.998
const BRAKE = -Math.log(FRICTION)
/** Slower than this nobody sees the content move. */
const STANDSTILL = 0.01

/** Content that was pulled or thrown past its end is back after this time. */
const RETURN_TIME = 300
const SPRING = 0.025

/** Speed is taken from this time before the release. */
const SPEED_TIME = 100

/** Content follows the finger one to one, and half as far past an end. */
export function offsetUnderFinger(finger: number, end: number): number {
  const inside = limited(finger, end)
  return inside + (finger - inside) / 2
}

/** The finger's offset that leads to the given one. */
export function fingerForOffset(offset: number, end: number): number {
  const inside = limited(offset, end)
  return inside + (offset - inside) * 2
}

export interface Motion {
  /** Where and how fast it began. */
  readonly offset: number
  readonly speed: number
}

/** Where content is that was let go `time` ago; `isOver` when it rests. */
export function offsetAfter({ offset, speed }: Motion, end: number, time: number): { offset: number; isOver: boolean } {
  const inside = limited(offset, end)
  // Past an end, only a glide that leads back inside goes on; anything else returns to the end.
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

/** The finger's speed at the last of its samples, its release. A finger that rested before has none. */
export function releaseSpeed(samples: readonly Sample[]): { x: number; y: number } {
  const last = samples.at(-1)
  const first = last && samples.find(sample => last.time - sample.time <= SPEED_TIME)
  if (!first || last.time === first.time) return { x: 0, y: 0 }
  const duration = last.time - first.time
  return { x: (last.x - first.x) / duration, y: (last.y - first.y) / duration }
}

export const limited = (offset: number, end: number) => Math.min(0, Math.max(end, offset))
