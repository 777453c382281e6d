/*
 * Picks the contour that text wraps around from a drawing's filled paths, unless a drawing rule
 * supplies its own, and registers this lookup when the module loads.
 */
import { FlatteningPen } from '../../graphics/line-ends'
import type { Point } from '../../graphics/matrix-2d'
import { registerWrapContour } from '../format/text-wrap-polygon'
import { drawingRules } from './drawing-rules'
import { GraphicObjectBase } from './graphic-object-base'

/** The largest filled part of the outline, on the page in mm; undefined for drawings that are just a box. */
export function getWrapContour(drawing: GraphicObjectBase): readonly Point[] | undefined {
  if (drawingRules.getWrapContour) return drawingRules.getWrapContour(drawing)
  const { calculatedGeometry: outline, transform } = drawing
  const pen = new FlatteningPen()
  for (const path of outline?.paths ?? []) if (path.list.isFilled) path.replay(pen)
  let largest: readonly Point[] = []
  for (const { points } of pen.parts) if (areaOf(points) > areaOf(largest)) largest = points
  // Also reached without filled paths or when every part has zero area, since only a strictly
  // larger area replaces the empty start.
  if (largest.length < 3) return undefined
  return largest.map(({ x, y }) => ({ x: transform.mapX(x, y), y: transform.mapY(x, y) }))
}

/**
 * Sums cross products along the closed outline; a 2 by 3 rectangle gives 12, halved to 6. The
 * absolute value makes direction irrelevant.
 */
function areaOf(points: readonly Point[]): number {
  const doubled = points.reduce((sum, { x, y }, i) => {
    const next = points[i + 1] ?? points[0]!
    return sum + x * next.y - next.x * y
  }, 0)
  return Math.abs(doubled) / 2
}

registerWrapContour(drawing => (drawing instanceof GraphicObjectBase ? getWrapContour(drawing) : undefined))
