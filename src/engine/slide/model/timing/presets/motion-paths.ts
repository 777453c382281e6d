import { CalculatedGeometry } from '../../../../common/drawing/geometry/calculated-geometry'
import { presetGeometry } from '../../../../common/drawing/geometry/preset-geometries'
import type { PathPen } from '../../../../common/graphics/path-pen'
import { moveAlong, type PresetBuilder } from './preset-parts'

/** Effect number of a path that the user has drawn. */
export const ownPath = 0
const duration = 2000
/** Length of the preset paths, as a fraction of the slide size. */
const size = 0.25
const digits = 5

const shown = (...values: readonly number[]): string =>
  values.map(value => String(Number(value.toFixed(digits)))).join(' ')

function line(x: number, y: number): string {
  return `M 0 0 L ${shown(x * size, y * size)} E`
}

/** Returns a path along half a circle. `x` and `y` are the direction from its start to its end. */
function arc(x: number, y: number): string {
  const bend = 0.55
  const [toX, toY] = [x * size, y * size]
  // The half circle is to the right of the straight line, or below it.
  const [sideX, sideY] = x === 0 ? [size / 2, 0] : [0, size / 2]
  const first = [sideX * bend, sideY * bend, sideX + (toX / 2) * (1 - bend), sideY + (toY / 2) * (1 - bend)]
  const middle = [sideX + toX / 2, sideY + toY / 2]
  const second = [sideX + (toX / 2) * (1 + bend), sideY + (toY / 2) * (1 + bend)]
  const last = [toX + sideX * bend, toY + sideY * bend, toX, toY]
  return `M 0 0 C ${shown(...first, ...middle)} C ${shown(...second, ...last)} E`
}

/** Returns a path along the outline of a preset shape. It begins and ends at the drawing's position. */
function around(shape: string): string {
  const steps: string[] = []
  let origin: readonly [number, number] | undefined
  const relative = (...points: readonly number[]): string => {
    const [x, y] = (origin ??= [points[0] ?? 0, points[1] ?? 0])
    return shown(...points.map((value, index) => value - (index % 2 === 0 ? x : y)))
  }
  const pen: PathPen = {
    moveTo: (x, y) => void steps.push(`M ${relative(x, y)}`),
    lineTo: (x, y) => void steps.push(`L ${relative(x, y)}`),
    quadTo: (x1, y1, x, y) => void steps.push(`C ${relative(x1, y1, x1, y1, x, y)}`),
    curveTo: (...points) => void steps.push(`C ${relative(...points)}`),
    closePath: () => void steps.push('Z'),
  }
  new CalculatedGeometry(presetGeometry(shape), size, size).paths[0]?.replay(pen)
  return [...steps, 'E'].join(' ')
}

/** Returns a path with two loops that meet at the drawing's position. */
function figureOfEight(isUpright: boolean): string {
  const half = size / 2
  const loop = (sign: 1 | -1): string => {
    const points = [half * sign, -half, half * sign, half, 0, 0]
    return `C ${shown(...(isUpright ? points.map((_, index) => points[index ^ 1] ?? 0) : points))}`
  }
  return `M 0 0 ${loop(1)} ${loop(-1)} Z E`
}

const paths: ReadonlyMap<number, () => string> = new Map([
  [ownPath, () => line(1, 0)],
  [1, () => around('ellipse')],
  [3, () => around('diamond')],
  [4, () => around('hexagon')],
  [5, () => around('star5')],
  [7, () => around('rect')],
  [13, () => around('triangle')],
  [15, () => around('pentagon')],
  [22, () => figureOfEight(true)],
  [26, () => figureOfEight(false)],
  [35, () => line(-1, 0)],
  [42, () => line(0, 1)],
  [63, () => line(1, 0)],
  [64, () => line(0, -1)],
  [37, () => arc(0, 1)],
  [44, () => arc(0, -1)],
  [51, () => arc(-1, 0)],
  [58, () => arc(1, 0)],
])

/** Builders of motion paths by their numbers in files. The option of `ownPath` is the path itself. */
export const motionPaths: ReadonlyMap<number, PresetBuilder> = new Map(
  [...paths].map(([id, path]) => [
    id,
    ({ option }) => [moveAlong(id === ownPath && typeof option === 'string' ? option : path(), duration)],
  ]),
)
