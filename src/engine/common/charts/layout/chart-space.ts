import type { Point } from '../../graphics/matrix-2d'

export interface Point3D extends Point {
  /** Distance behind the front of the plot, in mm. */
  readonly z: number
}

/**
 * Projection of a 3-D chart. Each point has the position that it would have in a flat chart, and a depth. Lengths are
 * in mm and positions are relative to the chart.
 */
export interface ChartSpace {
  /** Distance between the front and the back of the plot. */
  readonly depth: number
  /** Returns the position in the chart at which a point is seen. */
  project(x: number, y: number, z: number): Point
  /** Position of the viewer, in the same coordinates as the points. With right-angled axes it is very far away. */
  readonly viewer: Point3D
}
