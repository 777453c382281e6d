import type { MemoryStream } from '../../base/memory-stream'
import type { Matrix2D, Point } from '../matrix-2d'
import { cubicOfQuadratic } from '../path-pen'
import { ClipEnd, metafileCommands as commands, type MetafileCommand } from './metafile-commands'
import type { MetafilePage } from './metafile-page'

/** Step of a path, with the transform that applies to it. */
interface PathStep {
  readonly transform: Readonly<Matrix2D>
  write(stream: MemoryStream): void
}

/**
 * Writes the current path and the clips of a page, and remembers them. A stream has only one current path, and can only
 * remove all clips at once, so some of them have to be written again.
 */
export class PathWriter {
  private readonly page: MetafilePage
  private readonly stream: MemoryStream
  private steps: PathStep[] = []
  private readonly clips: (readonly PathStep[])[] = []
  private lastPoint: Point | undefined = undefined
  private partStart: Point | undefined = undefined

  constructor(page: MetafilePage, stream: MemoryStream) {
    this.page = page
    this.stream = stream
  }

  get clipCount(): number {
    return this.clips.length
  }

  begin(transform: Readonly<Matrix2D>): void {
    this.steps = []
    this.lastPoint = this.partStart = undefined
    this.add(transform, commands.beginPath)
  }

  end(): void {
    if (this.steps.length > 0) commands.endPath.write(this.stream)
    this.steps = []
  }

  moveTo(transform: Readonly<Matrix2D>, x: number, y: number): void {
    this.lastPoint = this.partStart = { x, y }
    this.add(transform, commands.moveTo, x, y)
  }

  lineTo(transform: Readonly<Matrix2D>, x: number, y: number): void {
    this.reach(x, y, x, y)
    this.add(transform, commands.lineTo, x, y)
  }

  quadTo(transform: Readonly<Matrix2D>, controlX: number, controlY: number, x: number, y: number): void {
    const from = this.reach(controlX, controlY, x, y)
    this.add(transform, commands.curveTo, ...cubicOfQuadratic(from.x, from.y, controlX, controlY, x, y))
  }

  curveTo(
    transform: Readonly<Matrix2D>,
    ...points: readonly [c1X: number, c1Y: number, c2X: number, c2Y: number, x: number, y: number]
  ): void {
    this.reach(points[0], points[1], points[4], points[5])
    this.add(transform, commands.curveTo, ...points)
  }

  close(transform: Readonly<Matrix2D>): void {
    this.lastPoint = this.partStart
    this.add(transform, commands.closePath)
  }

  /**
   * Moves the end of the path to (x, y) and returns its previous end. A path that hasn't begun yet begins at (fromX,
   * fromY).
   */
  private reach(fromX: number, fromY: number, x: number, y: number): Point {
    const from = this.lastPoint ?? { x: fromX, y: fromY }
    this.partStart ??= from
    this.lastPoint = { x, y }
    return from
  }

  /** Adds and writes a step. Does nothing if an argument isn't a finite number. */
  private add<Args extends readonly number[]>(
    transform: Readonly<Matrix2D>,
    command: MetafileCommand<Args>,
    ...args: Args
  ): void {
    if (!args.every(Number.isFinite)) return
    if (this.steps.length === 0 && command.code !== commands.beginPath.code) this.add(transform, commands.beginPath)
    const step: PathStep = { transform, write: stream => command.write(stream, ...args) }
    this.steps.push(step)
    this.writeSteps([step])
  }

  private writeSteps(steps: readonly PathStep[]): void {
    for (const step of steps) {
      this.page.setTransform(step.transform)
      step.write(this.stream)
    }
  }

  /** Calls `draw`, which builds other paths, and then restores the current path. */
  keepPath(draw: () => void): void {
    const { steps, lastPoint, partStart } = this
    this.steps = []
    draw()
    this.end()
    Object.assign(this, { steps, lastPoint, partStart })
    this.writeSteps(steps)
  }

  /** Begins a path that becomes a clip when `endClip` is called. */
  beginClip(): void {
    commands.beginClip.write(this.stream)
    this.steps = []
    this.lastPoint = this.partStart = undefined
  }

  endClip(): void {
    this.clips.push(this.steps)
    this.steps = []
    commands.endClip.write(this.stream, ClipEnd.Clip)
  }

  /**
   * Removes all clips except the first `count`. The stream can only remove all of them, so the others are written
   * again.
   */
  keepClips(count: number): void {
    const { clips, stream, steps } = this
    if (count === clips.length) return
    clips.length = count
    commands.endClip.write(stream, ClipEnd.AllOff)
    for (const clip of clips) {
      commands.beginClip.write(stream)
      this.writeSteps(clip)
      commands.endClip.write(stream, ClipEnd.Clip)
    }
    this.writeSteps(steps)
  }
}
