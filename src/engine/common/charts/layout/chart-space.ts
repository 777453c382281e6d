import type { Point } from '../../graphics/matrix-2d'

export interface Point3D extends Point {
  /** How far behind the front of the plot. */
  readonly z: number
}

/**
 * How a chart in space is seen. Everything in it has the place that a flat chart would give it, and a depth. All lengths are in mm,
 * places those in the chart.
 */
export interface ChartSpace {
  /** From the front of the plot to its back. */
  readonly depth: number
  project(x: number, y: number, z: number): Point
  /** Where the viewer stands among the points that are projected; for axes at right angles very far away. */
  readonly viewer: Point3D
}
