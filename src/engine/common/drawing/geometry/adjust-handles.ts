import type { Matrix2D } from '../../graphics/matrix-2d'
import type { TrackDrawer } from '../../graphics/track-drawer'
import type { CalculatedGeometry, CalculatedHandle } from './calculated-geometry'

/** A handle by its place in the list of its kind. */
export interface HandleHit {
  readonly polar: boolean
  readonly index: number
}

/** The handle less than `radius` away from a point of the drawing, in mm. Those along x and y go first. */
export function hitToAdj(
  { xyHandles, polarHandles }: CalculatedGeometry,
  x: number,
  y: number,
  radius: number,
): HandleHit | undefined {
  const isNear = (handle: CalculatedHandle): boolean => Math.hypot(handle.x - x, handle.y - y) < radius
  const index = xyHandles.findIndex(isNear)
  if (index >= 0) return { polar: false, index }
  const polarIndex = polarHandles.findIndex(isNear)
  return polarIndex >= 0 ? { polar: true, index: polarIndex } : undefined
}

/** Draws all handles. Whoever calls knows that the drawing may be edited. */
export function drawAdjustments(
  { xyHandles, polarHandles }: CalculatedGeometry,
  drawer: Pick<TrackDrawer, 'drawAdjustmentHandle'>,
  transform: Readonly<Matrix2D>,
  isActive: boolean,
): void {
  for (const { x, y } of [...xyHandles, ...polarHandles]) drawer.drawAdjustmentHandle(transform, x, y, isActive)
}
