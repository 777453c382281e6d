import { emuPerMillimetre } from '../../base/constants/units'
import { outlineBox, OutlineVerb } from '../../libfont/font-engine/glyph-outline'
import type { PathPen } from '../../graphics/path-pen'
import { DrawingBounds } from './drawing-bounds'
import type { Geometry } from './geometry'
import { calculatePath, programOf, type HandleProgram, type OutlineProgram } from './outline-program'
import { PathCommandId, type CPathCommandList } from './path-commands'
import { hitDistances } from './hit-distances'
import { hitInFill, hitInStroke, type HitContext, type HitInfo } from './path-hit-test'
import { isRectangle, replayNumbers } from './path-numbers'

/**
 * Adjustment handle at one size of the drawing: its position in mm, and the range of the adjustments that it changes.
 */
export interface CalculatedHandle {
  readonly x: number
  readonly y: number
  /**
   * Name of the adjustment that is set by x, or by the angle of a polar handle. Undefined if the handle doesn't move
   * that way.
   */
  readonly first: string | undefined
  readonly firstMin: number
  readonly firstMax: number
  /**
   * Name of the adjustment that is set by y, or by the radius of a polar handle. Undefined if the handle doesn't move
   * that way.
   */
  readonly second: string | undefined
  readonly secondMin: number
  readonly secondMax: number
}

/** Place where a connector can be tied to a drawing, in mm. The angle is in 1/60,000 degree. */
export interface CalculatedSite {
  readonly ang: number
  readonly x: number
  readonly y: number
  readonly idx: number
}

/** Rectangle for the text of a drawing, in mm from its upper left corner. */
interface CalculatedRect {
  readonly l: number
  readonly t: number
  readonly r: number
  readonly b: number
}

/** Path of an outline, calculated for one size of the drawing. */
export class CalculatedPath {
  /** Commands from which the path was calculated. */
  readonly list: Readonly<CPathCommandList>
  /** Calculated commands; see `PathNumbers`. */
  readonly numbers: number[] = []

  constructor(list: Readonly<CPathCommandList>) {
    this.list = list
  }

  /** Sends the commands to `pen` and returns false if there are none. The caller begins and ends the path. */
  replay(pen: PathPen): boolean {
    return replayNumbers(this.numbers, pen)
  }

  hitInFill(context: HitContext, x: number, y: number): boolean {
    return this.list.isFilled && hitInFill(this.numbers, context, x, y)
  }

  /** Whether a point hits the line of the path. If it hits a cubic curve, `info` receives the path and the command. */
  hitInStroke(x: number, y: number, info?: HitInfo, pathIndex?: number): boolean {
    const hit = hitInStroke(this.numbers, x, y, hitDistances.outline)
    if (hit === undefined) return false
    if (info && this.list.commands?.[hit]?.id === PathCommandId.cubicBezTo) {
      info.pathIndex = pathIndex
      info.commandIndex = hit
    }
    return true
  }

  isRectangle(): boolean {
    return isRectangle(this.numbers, (a, b) => Math.abs(a - b) <= 1e-4)
  }
}

/**
 * A geometry calculated for one size, in mm from the drawing's upper left corner. All parts are calculated on demand.
 */
export class CalculatedGeometry {
  geometry: Readonly<Geometry>
  width: number
  height: number
  private program: OutlineProgram | undefined = undefined
  private knownPaths: readonly CalculatedPath[] | undefined = undefined
  private isCurrent = false

  constructor(geometry: Readonly<Geometry>, width: number, height: number) {
    this.geometry = geometry
    this.width = width
    this.height = height
  }

  /**
   * Changes the geometry or the size. The objects in `paths` are reused, because a drag calls this with every movement.
   */
  calculate(geometry: Readonly<Geometry>, width: number, height: number): void {
    this.geometry = geometry
    this.width = width
    this.height = height
    this.isCurrent = false
  }

  get paths(): readonly CalculatedPath[] {
    if (this.knownPaths && this.isCurrent) return this.knownPaths
    const { geometry, width, height } = this
    const program = programOf(geometry)
    if (!this.knownPaths || program !== this.program) {
      this.program = program
      this.knownPaths = program.paths.map(({ list }) => new CalculatedPath(list))
    }
    const values = program.guides.evaluate(width, height, geometry.adjustments)
    this.knownPaths.forEach((path, i) => {
      const pathProgram = program.paths[i]
      if (pathProgram) calculatePath(pathProgram, values, width, height, path.numbers)
    })
    this.isCurrent = true
    return this.knownPaths
  }

  /** Rectangle for the text. */
  get rect(): CalculatedRect {
    return textRectOf(this.geometry, this.width, this.height)
  }

  get xyHandles(): readonly CalculatedHandle[] {
    return this.evaluated((program, values) => program.xyHandles.map(handle => calculatedHandle(handle, values)))
  }

  get polarHandles(): readonly CalculatedHandle[] {
    return this.evaluated((program, values) => program.polarHandles.map(handle => calculatedHandle(handle, values)))
  }

  get connectionSites(): readonly CalculatedSite[] {
    return this.evaluated((program, values) =>
      program.sites.map(([ang = 0, x = 0, y = 0], idx) => ({
        ang: values[ang] ?? 0,
        x: (values[x] ?? 0) / emuPerMillimetre,
        y: (values[y] ?? 0) / emuPerMillimetre,
        idx,
      })),
    )
  }

  private evaluated<Result>(read: (program: OutlineProgram, values: readonly number[]) => Result): Result {
    const program = programOf(this.geometry)
    return read(program, program.guides.evaluate(this.width, this.height, this.geometry.adjustments))
  }

  hitInFill(context: HitContext, x: number, y: number): boolean {
    return this.paths.some(path => path.hitInFill(context, x, y))
  }

  hitInStroke(x: number, y: number, info?: HitInfo): boolean {
    return this.paths.some((path, i) => path.hitInStroke(x, y, info, i))
  }

  /** Returns the bounding box of the outline without the width of its line, or undefined if nothing is drawn. */
  getBounds(options: { readonly onlyFilled?: boolean } = {}): DrawingBounds | undefined {
    return boundsOfPaths(this.paths.filter(({ list }) => !options.onlyFilled || list.isFilled))
  }
}

/** Returns the rectangle for the text without calculating the rest of the outline. */
export function textRectOf(geometry: Readonly<Geometry>, width: number, height: number): CalculatedRect {
  const program = programOf(geometry)
  const values = program.guides.evaluate(width, height, geometry.adjustments)
  const [l = 0, t = 0, r = 0, b = 0] = program.rect.map(index => (values[index] ?? 0) / emuPerMillimetre)
  return { l, t, r, b }
}

function calculatedHandle({ first, second, indexes }: HandleProgram, guideValues: readonly number[]): CalculatedHandle {
  const [x = 0, y = 0, firstMin = 0, firstMax = 0, secondMin = 0, secondMax = 0] = indexes.map(
    index => guideValues[index] ?? 0,
  )
  return {
    x: x / emuPerMillimetre,
    y: y / emuPerMillimetre,
    first,
    firstMin,
    firstMax,
    second,
    secondMin,
    secondMax,
  }
}

/** Returns the bounding box of all paths, or undefined if they are empty. */
export function boundsOfPaths(paths: Iterable<{ replay(pen: PathPen): unknown }>): DrawingBounds | undefined {
  const pen = new OutlinePen()
  for (const path of paths) path.replay(pen)
  if (pen.points.length === 0) return undefined
  // `outlineBox` is made for letters, whose y axis points up, so `bottom` is the upper edge here.
  const { left, bottom, right, top } = outlineBox(pen)
  return new DrawingBounds(left, bottom, right, top)
}

/** Collects paths in the form that `outlineBox` needs. */
class OutlinePen implements PathPen {
  readonly verbs: number[] = []
  readonly points: number[] = []

  moveTo(x: number, y: number): void {
    this.add(OutlineVerb.Move, x, y)
  }

  lineTo(x: number, y: number): void {
    this.add(OutlineVerb.Line, x, y)
  }

  quadTo(x1: number, y1: number, x2: number, y2: number): void {
    this.add(OutlineVerb.Quadratic, x1, y1, x2, y2)
  }

  curveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    this.add(OutlineVerb.Cubic, x1, y1, x2, y2, x3, y3)
  }

  closePath(): void {}

  private add(verb: OutlineVerb, ...coordinates: readonly number[]): void {
    this.verbs.push(verb)
    this.points.push(...coordinates)
  }
}
