import type { PathPen } from '../../graphics/path-pen'
import { drawArc } from './ellipse-arc'
import { PathCommandId } from './path-commands'

/**
 * Calculated path as an array of numbers: the id of each command, followed by its coordinates in mm. An arc has its
 * start point, both radii, and its start and sweep as ellipse parameters in radians.
 */
export type PathNumbers = readonly number[]

/** Id that replaces a command with invalid coordinates, so that the indexes of the other commands don't change. */
export const noCommand = 8

/** Count of numbers that each command takes, including its id. Indexed by command id. */
export const commandLengths: readonly number[] = [3, 3, 7, 5, 7, 1, 7, 7, 1]

/** Draws the commands from `start` to `end` whose id is accepted by `wants`. Returns whether there were any. */
export function replayNumbers(
  numbers: PathNumbers,
  pen: PathPen,
  start = 0,
  end = numbers.length,
  wants: (id: number) => boolean = () => true,
): boolean {
  let hasCommands = false
  let at = start
  const value = (offset: number): number => numbers[at + offset] ?? 0
  for (; at < end; at += commandLengths[value(0)] ?? end) {
    const id = value(0)
    if (id === noCommand || !wants(id)) continue
    hasCommands = true
    if (id === PathCommandId.moveTo) pen.moveTo(value(1), value(2))
    else if (id === PathCommandId.lnTo) pen.lineTo(value(1), value(2))
    else if (id === PathCommandId.quadBezTo) pen.quadTo(value(1), value(2), value(3), value(4))
    else if (id === PathCommandId.close) pen.closePath()
    else if (id === PathCommandId.cubicBezTo || id === PathCommandId.segment) {
      pen.curveTo(value(1), value(2), value(3), value(4), value(5), value(6))
    } else drawArc(value(1), value(2), value(3), value(4), value(5), value(6), pen)
  }
  return hasCommands
}

/** Whether the path consists only of four corners joined by horizontal and vertical lines. */
export function isRectangle(
  numbers: PathNumbers,
  isSame: (a: number, b: number) => boolean,
  start = 0,
  end = numbers.length,
): boolean {
  const corners: number[] = []
  let count = 0
  for (let at = start; at < end; at += commandLengths[numbers[at] ?? noCommand] ?? end) {
    const id = numbers[at]
    count++
    if (id === PathCommandId.close && count === 5) continue
    if (id !== (count === 1 ? PathCommandId.moveTo : PathCommandId.lnTo)) return false
    corners.push(numbers[at + 1] ?? 0, numbers[at + 2] ?? 0)
  }
  if (count !== 5) return false
  const [x0 = 0, y0 = 0, x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = x0, y4 = y0] = corners
  if (!isSame(x4, x0) || !isSame(y4, y0)) return false
  return isSame(x0, x1)
    ? isSame(y1, y2) && isSame(x2, x3) && isSame(y3, y0)
    : isSame(y0, y1) && isSame(x1, x2) && isSame(y2, y3) && isSame(x3, x0)
}
