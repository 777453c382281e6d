import type { PathPen as OutlinePen } from '../../libfont/font-engine/glyph-outline'
import { Matrix2D } from '../../graphics/matrix-2d'
import { cubicOfQuadratic, type PathPen } from '../../graphics/path-pen'
import { PathCommandId } from '../geometry/path-commands'
import { replayNumbers, type PathNumbers } from '../geometry/path-numbers'

/** Path as it was painted. Copies of a letter share their `numbers`. */
export interface RecordedPath {
  /** Commands with their coordinates, in mm from (x, y). There are no quadratic curves and no arcs. */
  readonly numbers: PathNumbers
  readonly x: number
  readonly y: number
  readonly isFilled: boolean
  readonly isStroked: boolean
}

/** Records the commands of a path or of a glyph outline. */
export class PathRecording implements PathPen, OutlinePen {
  readonly numbers: number[] = []
  x = 0
  y = 0
  private startX = 0
  private startY = 0

  moveTo(x: number, y: number): void {
    this.numbers.push(PathCommandId.moveTo, x, y)
    this.x = this.startX = x
    this.y = this.startY = y
  }

  lineTo(x: number, y: number): void {
    if (this.numbers.length === 0) return this.moveTo(x, y)
    this.numbers.push(PathCommandId.lnTo, x, y)
    this.x = x
    this.y = y
  }

  quadTo(controlX: number, controlY: number, x: number, y: number): void {
    if (this.numbers.length === 0) this.moveTo(controlX, controlY)
    this.curveTo(...cubicOfQuadratic(this.x, this.y, controlX, controlY, x, y))
  }

  curveTo(c1X: number, c1Y: number, c2X: number, c2Y: number, x: number, y: number): void {
    if (this.numbers.length === 0) this.moveTo(c1X, c1Y)
    this.numbers.push(PathCommandId.cubicBezTo, c1X, c1Y, c2X, c2Y, x, y)
    this.x = x
    this.y = y
  }

  /** Adds a straight line as a curve, so that a warp can bend it later. */
  curveStraightTo(x: number, y: number): void {
    const [fromX, fromY] = [this.x, this.y]
    const at = (from: number, to: number, share: number): number => from + (to - from) * share
    this.curveTo(at(fromX, x, 1 / 3), at(fromY, y, 1 / 3), at(fromX, x, 2 / 3), at(fromY, y, 2 / 3), x, y)
  }

  /** Adds all commands of another path. */
  append({ numbers }: PathRecording): void {
    replayNumbers(numbers, this)
  }

  closePath(): void {
    if (this.numbers.length === 0) return
    this.numbers.push(PathCommandId.close)
    this.x = this.startX
    this.y = this.startY
  }

  quadraticCurveTo(controlX: number, controlY: number, x: number, y: number): void {
    this.quadTo(controlX, controlY, x, y)
  }

  bezierCurveTo(c1X: number, c1Y: number, c2X: number, c2Y: number, x: number, y: number): void {
    this.curveTo(c1X, c1Y, c2X, c2Y, x, y)
  }
}

/** Passes path commands on to another pen, with each point mapped by a matrix. */
export class TransformingPen implements PathPen {
  private readonly pen: PathPen
  private readonly matrix: Readonly<Matrix2D>

  constructor(pen: PathPen, matrix: Readonly<Matrix2D>) {
    this.pen = pen
    this.matrix = matrix
  }

  moveTo(x: number, y: number): void {
    const { pen, matrix } = this
    pen.moveTo(matrix.mapX(x, y), matrix.mapY(x, y))
  }

  lineTo(x: number, y: number): void {
    const { pen, matrix } = this
    pen.lineTo(matrix.mapX(x, y), matrix.mapY(x, y))
  }

  quadTo(cX: number, cY: number, x: number, y: number): void {
    const { pen, matrix } = this
    pen.quadTo(matrix.mapX(cX, cY), matrix.mapY(cX, cY), matrix.mapX(x, y), matrix.mapY(x, y))
  }

  curveTo(aX: number, aY: number, bX: number, bY: number, x: number, y: number): void {
    const { pen, matrix } = this
    const [firstX, firstY] = [matrix.mapX(aX, aY), matrix.mapY(aX, aY)]
    pen.curveTo(firstX, firstY, matrix.mapX(bX, bY), matrix.mapY(bX, bY), matrix.mapX(x, y), matrix.mapY(x, y))
  }

  closePath(): void {
    this.pen.closePath()
  }
}

/** Sends the commands of a recorded path to a pen. Returns false if there are none. */
export function replayPath({ numbers, x, y }: RecordedPath, pen: PathPen): boolean {
  return replayNumbers(numbers, x === 0 && y === 0 ? pen : new TransformingPen(pen, new Matrix2D(1, 0, 0, 1, x, y)))
}
