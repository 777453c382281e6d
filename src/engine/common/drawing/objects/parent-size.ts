import { TextAutofit } from '../../base/constants/drawing-codes'
import { getBodyProps } from '../shape-text/body-props'
import { movementTolerance } from '../geometry/hit-distances'
import { Stale, StaleAfter } from './drawing-staleness'
import type { Shape } from './shape/shape'

interface Size {
  readonly width: number
  readonly height: number
}

/** Parent size, in mm, for which shapes were last laid out. Only contains shapes that follow that size. */
const knownSizes = new WeakMap<Shape, Size>()

/**
 * Notes the new size of the shape's parent, or without `size` that it is no longer known. Returns whether the shape
 * depends on it and must be recalculated.
 */
export function onParentSizeChanged(shape: Shape, size?: Size): boolean {
  const { parent, props } = shape
  const isRelative = props.isWordShape === true && (parent?.hasRelativeWidth || parent?.hasRelativeHeight) === true
  const followsText = getBodyProps(shape).textFit?.type === TextAutofit.spAutoFit
  if (!isRelative && !followsText) return false
  const known = knownSizes.get(shape)
  const isSame =
    size && known
      ? Math.abs(size.width - known.width) <= movementTolerance &&
        Math.abs(size.height - known.height) <= movementTolerance
      : size === known
  if (size) knownSizes.set(shape, size)
  else knownSizes.delete(shape)
  if (isSame) return false
  shape.markStale(StaleAfter.Geometry | (isRelative ? Stale.Transform : 0))
  return true
}
