import type { RendererBase } from '../../graphics/renderer-base'
import { fullTurn } from '../format/rotation'

/** Number of angle units in one radian. Angles in outlines are in 1/60,000 degree. */
export const unitsPerRadian = 10_800_000 / Math.PI

/**
 * Converts the direction of a point, seen from the centre of an ellipse, to the ellipse parameter of this point. Both
 * are in radians, and full turns are kept.
 */
export function ellipseParameter(angle: number, wR: number, hR: number): number {
  if (wR === hR || wR === 0 || hR === 0) return angle
  const difference = Math.atan2(wR * Math.sin(angle), hR * Math.cos(angle)) - angle
  return angle + difference - fullTurn * Math.round(difference / fullTurn)
}

/** Largest number of curves in an arc, each a quarter turn. Longer arcs would only draw the same ellipse again. */
const mostPieces = 8

/**
 * Draws an elliptical arc from the point (x, y) as cubic curves of at most a quarter turn each. `start` and `sweep` are
 * ellipse parameters in radians.
 */
export function drawArc(
  x: number,
  y: number,
  wR: number,
  hR: number,
  start: number,
  sweep: number,
  pen: Pick<RendererBase, 'curveTo'>,
): void {
  const shown = Math.abs(sweep) > 2 * fullTurn ? Math.sign(sweep) * (fullTurn + (Math.abs(sweep) % fullTurn)) : sweep
  const pieces = Math.min(mostPieces, Math.ceil(Math.abs(shown) / (fullTurn / 4) - 1e-9))
  if (!(pieces > 0)) return
  const step = shown / pieces
  const reach = (4 / 3) * Math.tan(step / 4)
  const centerX = x - wR * Math.cos(start)
  const centerY = y - hR * Math.sin(start)
  let cos = Math.cos(start)
  let sin = Math.sin(start)
  for (let piece = 1; piece <= pieces; piece++) {
    const nextCos = Math.cos(start + piece * step)
    const nextSin = Math.sin(start + piece * step)
    pen.curveTo(
      centerX + wR * (cos - reach * sin),
      centerY + hR * (sin + reach * cos),
      centerX + wR * (nextCos + reach * nextSin),
      centerY + hR * (nextSin - reach * nextCos),
      centerX + wR * nextCos,
      centerY + hR * nextSin,
    )
    cos = nextCos
    sin = nextSin
  }
}
