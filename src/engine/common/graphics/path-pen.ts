import type { RendererBase } from './renderer-base'

/** Object that receives the steps of a path. */
export type PathPen = Pick<RendererBase, 'moveTo' | 'lineTo' | 'quadTo' | 'curveTo' | 'closePath'>

/** Returns the arguments of `curveTo` for the curve that `quadTo` draws from the point (fromX, fromY). */
export function cubicOfQuadratic(
  fromX: number,
  fromY: number,
  ...[controlX, controlY, x, y]: Parameters<PathPen['quadTo']>
): Parameters<PathPen['curveTo']> {
  const third = (end: number, control: number): number => end + (2 / 3) * (control - end)
  return [third(fromX, controlX), third(fromY, controlY), third(x, controlX), third(y, controlY), x, y]
}
