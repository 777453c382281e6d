import type { Point } from '../../graphics/matrix-2d'
import type { CChartRenderer } from './chart-renderer'

/** How a chart in space is seen. All lengths are in pixels. */
export interface ChartSpace {
  readonly depth: number
  /** Where a point of the chart is seen that lies `z` behind its front. */
  project(x: number, y: number, z: number): Point
  /** How far behind the front the lines of these axes stand. */
  readonly valueAxisDepthOffset: number
  readonly categoryAxisDepthOffset: number
}

/** Undefined until somebody registers: charts in space are painted flat then. */
export let createChartSpace: ((renderer: CChartRenderer) => ChartSpace) | undefined

/** Asked when the metrics of a chart in space are known. */
export function registerChartSpace(create: (renderer: CChartRenderer) => ChartSpace): void {
  createChartSpace = create
}
