import { measurePath } from '../../common/drawing/geometry/path-length'
import { PathCommandId } from '../../common/drawing/geometry/path-commands'
import type { Point } from '../../common/graphics/matrix-2d'

/** A command of a motion path. Its coordinates are fractions of the slide's width and height. */
export interface MotionCommand {
  readonly letter: 'M' | 'L' | 'C' | 'Z'
  readonly numbers: readonly number[]
}

const lengths = { M: 2, L: 2, C: 6, Z: 0 } as const
const piece = /([a-z])|[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/gi
const mostCommands = 10_000

/**
 * Parses a path such as "M 0 0 L 0.25 0 E". Lower-case letters are relative to the current point. "E" and unknown
 * letters end the path.
 */
export function parsePath(text: string): readonly MotionCommand[] {
  const commands: MotionCommand[] = []
  let letter: string | undefined
  let numbers: number[] = []
  let [x, y, startX, startY] = [0, 0, 0, 0]
  const add = (name: MotionCommand['letter'], isRelative: boolean): void => {
    const placed = numbers.map((value, index) => (isRelative ? value + (index % 2 === 0 ? x : y) : value))
    numbers = []
    commands.push({ letter: name, numbers: placed })
    if (name === 'Z') [x, y] = [startX, startY]
    else [x = 0, y = 0] = placed.slice(-2)
    if (name === 'M') [startX, startY] = [x, y]
  }
  for (const [found, name] of text.matchAll(piece)) {
    if (commands.length >= mostCommands) break
    if (name !== undefined) {
      letter = name
      numbers = []
      const upper = name.toUpperCase()
      if (upper === 'Z') add('Z', false)
      else if (upper !== 'M' && upper !== 'L' && upper !== 'C') break
      continue
    }
    const upper = letter?.toUpperCase()
    if (upper !== 'M' && upper !== 'L' && upper !== 'C') break
    numbers.push(Number(found))
    // Further points after a move are lines.
    if (numbers.length === lengths[upper]) {
      add(upper, letter !== upper)
      if (upper === 'M') letter = letter === 'M' ? 'L' : 'l'
    }
  }
  return commands
}

interface Segment extends MotionCommand {
  readonly from: Point
  readonly to: Point
  /** Length of the path up to the end of this segment. */
  readonly length: number
}

export class MotionPath {
  private readonly segments: readonly Segment[]

  constructor(commands: readonly MotionCommand[]) {
    const segments: Segment[] = []
    let start: Point = { x: 0, y: 0 }
    let from = start
    let length = 0
    for (const { letter, numbers } of commands) {
      const [x = 0, y = 0] = numbers.slice(-2)
      const to = letter === 'Z' ? start : { x, y }
      if (letter === 'M') start = to
      if (letter === 'L' || letter === 'Z') length += Math.hypot(to.x - from.x, to.y - from.y)
      if (letter === 'C') {
        const curve = [PathCommandId.moveTo, from.x, from.y, PathCommandId.cubicBezTo, ...numbers]
        length += measurePath(curve).length
      }
      segments.push({ letter, numbers, from, to, length })
      from = to
    }
    this.segments = segments
  }

  /**
   * Returns the point at a progress from 0 to 1, in fractions of the slide, or undefined if the path has no commands.
   */
  pointAt(progress: number): Point | undefined {
    const { segments } = this
    const last = segments.at(-1)
    if (!last) return undefined
    const target = last.length * progress
    const index = segments.findIndex(({ length }) => length >= target)
    const segment = segments[index] ?? last
    const { letter, from, to, length, numbers } = segment
    if (letter === 'M') return to
    const before = segments[segments.indexOf(segment) - 1]?.length ?? 0
    const part = length > before ? (target - before) / (length - before) : 0
    if (letter !== 'C') return { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbers
    return { x: bezier(from.x, x1, x2, to.x, part), y: bezier(from.y, y1, y2, to.y, part) }
  }
}

function bezier(a: number, b: number, c: number, d: number, t: number): number {
  const s = 1 - t
  return s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d
}
