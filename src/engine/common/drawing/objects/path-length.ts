import type { Point } from '../../graphics/matrix-2d'

/** A place on a path and the way the path goes there. */
export interface PathPoint extends Point {
  /** Of length 1; 0, 0 on a path that is one point. */
  readonly tangentX: number
  readonly tangentY: number
}

/** A path as a way along which things are set: text on a curve, the points of a warped outline. */
export interface MeasuredPath {
  readonly length: number
  /** `share` of the length, from 0 to 1. What lies outside goes on straight. */
  pointAt(share: number): PathPoint
}
