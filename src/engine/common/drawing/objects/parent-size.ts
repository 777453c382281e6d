import { TextAutofit } from '../../base/constants/drawing-codes'
import { getBodyProps } from '../shape-text/body-props'
import { movementTolerance } from '../geometry/hit-distances'
import { Stale, StaleAfter } from './drawing-staleness'
import type { Shape } from './shape'

interface Size {
  readonly width: number
  readonly height: number
}

/** What the shapes were laid out for that follow the size of their page, in mm. */
const knownSizes = new WeakMap<Shape, Size>()

/**
 * What the shape stands on has another size; without one, none is known any more. Answers whether the shape follows it and has to
 * be calculated again.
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
