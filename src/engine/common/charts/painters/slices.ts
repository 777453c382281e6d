import type { CChartRenderer } from '../layout/chart-renderer'
import type { PointLabel } from '../layout/point-labels'
import { firstShown } from '../model/chart-walks'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { ChartPath } from './paint-path'
import { getExplosionBound, type Slice } from './slice-labels'

/** Returns the labels of the series that a pie shows. */
export const labelsOfPie = (plot: ChartPlot, renderer: CChartRenderer): readonly PointLabel[] =>
  renderer.labelsOf(plot).find((_, index) => plot.series[index] === firstShown(plot)) ?? []

const mostExplosion = 400
/** Largest width of a line around a slice, as a share of the average slice width at the rim. */
const mostOfSlice = 1 / 4

/** Start angles and sweep angles of the slices of a series, in radians, clockwise on the screen. */
interface Turns {
  readonly starts: Float64Array
  /** Not finite for points without a value. */
  readonly sweeps: Float64Array
}

/**
 * Returns the angles of all slices. The first one begins at the top, or at the angle that the plot sets. Negative
 * values count as positive.
 */
export function turnsOf({ values }: ChartSeries, { props }: ChartPlot): Turns {
  const { numbers } = values ?? {}
  const count = numbers?.count ?? 0
  const [starts, sweeps] = [new Float64Array(count), new Float64Array(count).fill(NaN)]
  // Values are divided by the greatest one, because the sum of very great numbers would not be finite.
  const greatest = numbers?.values.reduce((most, value) => Math.max(most, Math.abs(value)), 0) ?? 0
  const total = numbers?.values.reduce((sum, value) => sum + Math.abs(value) / greatest, 0) ?? 0
  let angle = (((props.firstSliceAng ?? 0) - 90) / 180) * Math.PI
  for (let index = 0; index < count; index++) {
    starts[index] = angle
    const value = numbers?.at(index)
    if (value === undefined || greatest === 0) continue
    const sweep = (Math.abs(value) / greatest / total) * 2 * Math.PI
    sweeps[index] = sweep
    angle += sweep
  }
  return { starts, sweeps }
}

/** Returns the largest width of the lines around slices, in mm. Without a limit they would cover hundreds of slices. */
export function widestLine(sweeps: Float64Array, radius: number): number {
  const count = sweeps.reduce((sum, sweep) => sum + (sweep > 0 ? 1 : 0), 0)
  return ((2 * Math.PI * radius) / Math.max(count, 1)) * mostOfSlice
}

/** Returns a function that returns how far a slice is moved outwards, as a share of the radius. */
export function explosionsOf({ props }: ChartSeries): (index: number) => number {
  const ofPoints = new Map(props.dPt?.map(({ idx, explosion }) => [idx, explosion]))
  return index => shareOf(ofPoints.get(index) ?? props.explosion)
}

export function greatestExplosion(series: readonly ChartSeries[]): number {
  const all = series.flatMap(({ props }) => [props.explosion, ...(props.dPt?.map(({ explosion }) => explosion) ?? [])])
  return all.reduce((most: number, explosion) => Math.max(most, shareOf(explosion)), 0)
}

const shareOf = (explosion = 0): number => Math.max(0, Math.min(explosion, mostExplosion)) / 100

/** Moves a slice outwards, but not beyond the edge of the plot. */
export function explode(slice: Slice, explosion: number, { metrics }: CChartRenderer): Slice {
  if (explosion === 0) return slice
  const { left, right, top, bottom } = metrics.plotBox
  const { center, radius, start, sweep } = slice
  const inBox = { ...slice, center: { x: center.x - left, y: center.y - top } }
  const most = getExplosionBound(inBox, { width: right - left, height: bottom - top })
  const distance = Math.min(explosion * radius, most)
  const middle = start + sweep / 2
  return {
    ...slice,
    center: { x: center.x + distance * Math.cos(middle), y: center.y + distance * Math.sin(middle) },
  }
}

/** Adds the outline of a slice to a path. If `hole` is greater than 0, it is a segment of a ring. */
export function traceSlice(path: ChartPath, { center, radius, start, sweep }: Slice, hole = 0): void {
  const isWhole = sweep > 2 * Math.PI - 1e-9
  const at = (distance: number, angle: number) =>
    [center.x + distance * Math.cos(angle), center.y + distance * Math.sin(angle)] as const
  path.moveTo(...at(radius, start))
  path.arcTo(radius, start, sweep)
  if (isWhole) path.closePath()
  if (hole > 0) {
    if (isWhole) path.moveTo(...at(hole, start + sweep))
    else path.lineTo(...at(hole, start + sweep))
    path.arcTo(hole, start + sweep, -sweep)
  } else if (!isWhole) path.lineTo(center.x, center.y)
  if (!isWhole || hole > 0) path.closePath()
}
