import type { Matrix2D } from '../../graphics/matrix-2d'
import type { TrackDrawer } from '../../graphics/track-drawer'
import type { CalculatedGeometry, CalculatedHandle } from './calculated-geometry'

/** Handle of an outline, named by its kind and its index in the list of that kind. */
export interface HandleHit {
  readonly polar: boolean
  readonly index: number
}

/**
 * Returns the handle less than `radius` away from the point (x, y) of the drawing, in mm. Handles along x and y take
 * precedence over polar ones. Returns undefined if there is none.
 */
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

/** Draws all adjustment handles of an outline. The caller has checked that the drawing may be edited. */
export function drawAdjustments(
  { xyHandles, polarHandles }: CalculatedGeometry,
  drawer: Pick<TrackDrawer, 'drawAdjustmentHandle'>,
  transform: Readonly<Matrix2D>,
  isActive: boolean,
): void {
  for (const { x, y } of [...xyHandles, ...polarHandles]) drawer.drawAdjustmentHandle(transform, x, y, isActive)
}
