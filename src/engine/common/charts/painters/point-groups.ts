import { c_oZylFill } from '../../base/constants/drawing-codes'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartSeries } from '../model/parts/series'
import { getPointFormat, type PointFormat } from '../styles/point-format'
import type { ChartPath } from './paint-path'

/** Points that look like the one at `index`, in one path. */
export interface PointGroup {
  readonly series: ChartSeries
  readonly index: number
  readonly path: ChartPath
}

/** Gradients and pictures are laid out over the outline, so each point has its own. */
const isLaidOver = ({ brush }: PointFormat): boolean =>
  brush?.type === c_oZylFill.FILL_TYPE_GRADIENT || brush?.type === c_oZylFill.FILL_TYPE_PICTURE

/** Builds the outlines of the points of a series that have a place. */
export function groupPoints(
  renderer: CChartRenderer,
  series: ChartSeries,
  places: Float64Array,
  trace: (path: ChartPath, index: number) => void,
): readonly PointGroup[] {
  const indexes = new Map<PointFormat | number, number[]>()
  places.forEach((place, index) => {
    if (!Number.isFinite(place)) return
    const format = getPointFormat(series, index)
    const key = isLaidOver(format) ? index : format
    const alike = indexes.get(key)
    if (alike) alike.push(index)
    else indexes.set(key, [index])
  })
  return Array.from(indexes.values(), alike => {
    const path = renderer.createPath()
    for (const index of alike) trace(path, index)
    return { series, index: alike[0] ?? 0, path }
  })
}
