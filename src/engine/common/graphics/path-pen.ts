import type { RendererBase } from './renderer-base'

/** What takes the steps of a path. */
export type PathPen = Pick<RendererBase, 'moveTo' | 'lineTo' | 'quadTo' | 'curveTo' | 'closePath'>

/** What `curveTo` takes for the curve that `quadTo` draws from a point. */
export function cubicOfQuadratic(
  fromX: number,
  fromY: number,
  ...[controlX, controlY, x, y]: Parameters<PathPen['quadTo']>
): Parameters<PathPen['curveTo']> {
  const third = (end: number, control: number): number => end + (2 / 3) * (control - end)
  return [third(fromX, controlX), third(fromY, controlY), third(x, controlX), third(y, controlY), x, y]
}
