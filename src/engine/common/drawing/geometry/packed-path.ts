import type { PathPen } from '../../graphics/path-pen'
import type { RendererBase } from '../../graphics/renderer-base'
import { fullTurn, nearlyEqual } from '../format/rotation'
import type { DrawingBounds } from './drawing-bounds'
import { unitsPerRadian } from './ellipse-arc'
import { PathCommandId, pathCommandForms } from './path-commands'
import { hitInFill, type HitContext } from './path-hit-test'
import { measurePath, type MeasuredPath } from './path-length'
import { commandLengths, isRectangle, replayNumbers } from './path-numbers'

/** Callers pass lengths in the units of paths that are 1e9 units wide and high. */
const unit = 1e-9

/** A full turn in 1/60,000 degree. One that ended where it began would be no arc at all. */
const wholeTurn = 21_600_000

/** The start point is what an arc has before the values that it is given by. */
const arcValues = ['stX', 'stY', 'wR', 'hR', 'stAng', 'swAng']

/** A command by its id, with its coordinates under the names that `pathCommandForms` gives them. */
type PackedCommand = { readonly id: number } & { readonly [name: string]: number }

/** Where the text of a line begins and ends, across the line. */
interface LineOffsets {
  readonly start: number
  readonly end: number
}

/**
 * A path whose commands are numbers in a row that many paths share, as charts and warped texts have thousands of them. From
 * `offset` on stand the count of its numbers, then the numbers themselves (see `PathNumbers`).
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

  /** The angles are parameters of the ellipse, in 1/60,000 degree. */
  arcTo(wR: number, hR: number, stAng: number, swAng: number): void {
    const wanted = nearlyEqual(Math.abs(swAng), wholeTurn) ? Math.sign(swAng) * (wholeTurn - 1) : swAng
    const start = aroundZero(stAng / unitsPerRadian)
    const end = aroundZero((stAng + wanted) / unitsPerRadian)
    let sweep = end - start
    if (sweep > 0 && wanted < 0) sweep -= fullTurn
    else if (sweep < 0 && wanted > 0) sweep += fullTurn
    else if (sweep === 0 && wanted !== 0) sweep = fullTurn
    const [x, y, radiusX, radiusY] = [this.lastX, this.lastY, wR * unit, hR * unit]
    this.add(PathCommandId.arcTo, x, y, radiusX, radiusY, start, sweep)
    this.lastX = x + radiusX * (Math.cos(start + sweep) - Math.cos(start))
    this.lastY = y + radiusY * (Math.sin(start + sweep) - Math.sin(start))
  }

  private add(...numbers: readonly number[]): void {
    const { buffer } = this
    // Another path was begun meanwhile: this one goes on behind it.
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

  /** With the renderer's brush and pen. */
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

  /** Undefined behind the last command. */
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
   * Bends the path from a box into the space between an upper and a lower edge: each point goes as far along both edges as it
   * was across the box, and as far from one to the other as it was down.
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
   * Sets the path upon a guide, along which it runs from left to right. `width` and `height` are those of the whole text,
   * `scale` is how much of the height counts; `offsets` say it for one line. `reversed`: it hangs below the guide.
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
      const place = guide.pointAt(width === 0 ? 0 : x / width)
      const side = reversed ? -distance : distance
      return [place.x + place.tangentY * side, place.y - place.tangentX * side]
    })
  }

  /** Arcs stay where they are. */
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

/** The same direction between -π and π. */
function aroundZero(angle: number): number {
  return Math.atan2(Math.sin(angle), Math.cos(angle))
}
