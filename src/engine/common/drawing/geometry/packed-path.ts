import type { PathPen } from '../../graphics/path-pen'
import type { RendererBase } from '../../graphics/renderer-base'
import { fullTurn, nearlyEqual } from '../format/rotation'
import type { DrawingBounds } from './drawing-bounds'
import { unitsPerRadian } from './ellipse-arc'
import { PathCommandId, pathCommandForms } from './path-commands'
import { hitInFill, type HitContext } from './path-hit-test'
import { measurePath, type MeasuredPath } from './path-length'
import { commandLengths, isRectangle, replayNumbers } from './path-numbers'

/** Length of one unit of the coordinates that callers pass, in mm. */
const unit = 1e-9

/** Full turn in 1/60,000 degree. An arc of exactly this angle would end at its start and be empty. */
const wholeTurn = 21_600_000

/**
 * Names of the numbers of a stored arc. The first two are its start point, the others correspond to the arguments of
 * `arcTo`.
 */
const arcValues = ['stX', 'stY', 'wR', 'hR', 'stAng', 'swAng']

/** Command with its id, and its coordinates under the names from `pathCommandForms`. */
type PackedCommand = { readonly id: number } & { readonly [name: string]: number }

/** Start and end of the text of one line, measured across the line. */
interface LineOffsets {
  readonly start: number
  readonly end: number
}

/**
 * Path whose commands are stored in an array of numbers that many paths share, because charts have thousands of them.
 * At index `offset` is the count of the path's numbers, followed by the numbers themselves (see `PathNumbers`).
 */
export class CPackedPath {
  fill = 'norm'
  stroke = true
  lastX = 0
  lastY = 0
  offset: number
  private readonly buffer: number[]

  constructor(buffer: number[] = []) {
    this.buffer = buffer
    this.offset = buffer.push(0) - 1
  }

  private get start(): number {
    return this.offset + 1
  }

  private get end(): number {
    return this.start + (this.buffer[this.offset] ?? 0)
  }

  moveTo(x: number, y: number): void {
    this.add(PathCommandId.moveTo, x * unit, y * unit)
  }

  lnTo(x: number, y: number): void {
    this.add(PathCommandId.lnTo, x * unit, y * unit)
  }

  quadBezTo(x0: number, y0: number, x1: number, y1: number): void {
    this.add(PathCommandId.quadBezTo, x0 * unit, y0 * unit, x1 * unit, y1 * unit)
  }

  cubicBezTo(x0: number, y0: number, x1: number, y1: number, x2: number, y2: number): void {
    this.add(PathCommandId.cubicBezTo, x0 * unit, y0 * unit, x1 * unit, y1 * unit, x2 * unit, y2 * unit)
  }

  close(): void {
    this.add(PathCommandId.close)
  }

  /** Adds an arc. `stAng` and `swAng` are ellipse parameters in 1/60,000 degree. */
  arcTo(wR: number, hR: number, stAng: number, swAng: number): void {
    const sweepAngle = nearlyEqual(Math.abs(swAng), wholeTurn) ? Math.sign(swAng) * (wholeTurn - 1) : swAng
    const start = aroundZero(stAng / unitsPerRadian)
    const end = aroundZero((stAng + sweepAngle) / unitsPerRadian)
    let sweep = end - start
    if (sweep > 0 && sweepAngle < 0) sweep -= fullTurn
    else if (sweep < 0 && sweepAngle > 0) sweep += fullTurn
    else if (sweep === 0 && sweepAngle !== 0) sweep = fullTurn
    const [x, y, radiusX, radiusY] = [this.lastX, this.lastY, wR * unit, hR * unit]
    this.add(PathCommandId.arcTo, x, y, radiusX, radiusY, start, sweep)
    this.lastX = x + radiusX * (Math.cos(start + sweep) - Math.cos(start))
    this.lastY = y + radiusY * (Math.sin(start + sweep) - Math.sin(start))
  }

  private add(...numbers: readonly number[]): void {
    const { buffer } = this
    // Another path was begun in the shared array, so this one is copied to the end of the array.
    if (this.end !== buffer.length) {
      const { offset, end } = this
      this.offset = buffer.length
      for (let at = offset; at < end; at++) buffer.push(buffer[at] ?? 0)
    }
    const { length } = numbers
    for (let i = 0; i < length; i++) buffer.push(numbers[i]!)
    buffer[this.offset] = buffer.length - this.start
    if (length > 1) {
      this.lastX = numbers[length - 2]!
      this.lastY = numbers[length - 1]!
    }
  }

  replay(pen: PathPen): boolean {
    return replayNumbers(this.buffer, pen, this.start, this.end)
  }

  /** Draws the path with the renderer's current brush and pen. */
  draw(renderer: RendererBase): void {
    const isFilled = this.fill !== 'none'
    if (this.start === this.end || (renderer.purpose.onlyFilledPaths && !isFilled)) return
    renderer.beginPath()
    if (this.replay(renderer)) {
      if (isFilled) renderer.fill()
      if (this.stroke && !renderer.purpose.withoutStrokes) renderer.stroke()
    }
    renderer.endPath()
  }

  hitInFill(context: HitContext, x: number, y: number): boolean {
    return hitInFill(this.buffer, context, x, y, this.start, this.end)
  }

  measure(): MeasuredPath {
    return measurePath(this.buffer, this.start, this.end)
  }

  isRectangle(): boolean {
    return isRectangle(this.buffer, nearlyEqual, this.start, this.end)
  }

  /** Returns the command at `index`, or undefined after the last one. */
  getCommand(index: number): PackedCommand | undefined {
    let at = this.start
    for (let passed = 0; passed < index && at < this.end; passed++) at += this.lengthAt(at)
    const id = this.buffer[at]
    if (id === undefined || at >= this.end) return undefined
    const names = id === PathCommandId.arcTo ? arcValues : (pathCommandForms[id]?.values ?? [])
    return { id, ...Object.fromEntries(names.map((name, i) => [name, this.buffer[at + 1 + i] ?? 0])) }
  }

  private lengthAt(at: number): number {
    return commandLengths[this.buffer[at] ?? 0] ?? this.buffer.length
  }

  /**
   * Bends the path from a box into the area between an upper and a lower edge. The relative horizontal position in
   * `box` becomes the position along both edges, and the relative vertical position that between the edges.
   */
  mapPointsIntoRect(box: Readonly<DrawingBounds>, upper: MeasuredPath, lower: MeasuredPath): void {
    this.mapPoints((x, y) => {
      const across = box.w === 0 ? 0 : (x - box.left) / box.w
      const down = box.h === 0 ? 0 : (y - box.top) / box.h
      const from = upper.pointAt(across)
      const to = lower.pointAt(across)
      return [from.x + (to.x - from.x) * down, from.y + (to.y - from.y) * down]
    })
  }

  /**
   * Places the path along a guide, which the text follows from left to right. `width` and `height` are the size of the
   * whole text, and `scale` is the part of the height that is used. `offsets` replaces this height for a single line.
   * If `reversed` is true, the text hangs below the guide.
   */
  mapPointsOntoPath(
    guide: MeasuredPath,
    reversed: boolean,
    width: number,
    height: number,
    scale: number,
    offsets?: LineOffsets,
  ): void {
    const lineHeight = offsets ? offsets.end - offsets.start : height * scale
    this.mapPoints((x, y) => {
      const down = y - (offsets?.start ?? 0)
      const distance = reversed ? down : lineHeight - down
      const pathPoint = guide.pointAt(width === 0 ? 0 : x / width)
      const side = reversed ? -distance : distance
      return [pathPoint.x + pathPoint.tangentY * side, pathPoint.y - pathPoint.tangentX * side]
    })
  }

  /** Replaces each point with the result of `map`. Arcs are left unchanged. */
  private mapPoints(map: (x: number, y: number) => readonly [number, number]): void {
    const { buffer, end } = this
    for (let at = this.start; at < end; at += this.lengthAt(at)) {
      if (buffer[at] === PathCommandId.arcTo) continue
      for (let i = at + 1; i < at + this.lengthAt(at); i += 2) {
        ;[buffer[i], buffer[i + 1]] = map(buffer[i] ?? 0, buffer[i + 1] ?? 0)
      }
    }
  }
}

/** Returns the same direction as an angle between -π and π. */
function aroundZero(angle: number): number {
  return Math.atan2(Math.sin(angle), Math.cos(angle))
}
