import type { RendererBase } from '../../graphics/renderer-base'
import { fullTurn } from '../format/rotation'

/** Angles of outlines are in 1/60,000 degree. */
export const unitsPerRadian = 10_800_000 / Math.PI

/**
 * The parameter of the point of an ellipse that one sees from its centre under the angle, both in radians. Whole turns stay.
 */
export function ellipseParameter(angle: number, wR: number, hR: number): number {
  if (wR === hR || wR === 0 || hR === 0) return angle
  const difference = Math.atan2(wR * Math.sin(angle), hR * Math.cos(angle)) - angle
  return angle + difference - fullTurn * Math.round(difference / fullTurn)
}

/** Quarter turns; what goes further round draws the same again. */
const mostPieces = 8

/** An arc from the given point on, as cubic curves of a quarter turn at most. `start` and `sweep` are parameters. */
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
