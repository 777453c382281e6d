import { FlatteningPen } from '../../../graphics/line-ends'
import { cornersOfRectangle, type Point } from '../../../graphics/matrix-2d'
import { registerWrapContour } from '../../format/text-wrap-polygon'
import { GraphicObjectBase } from '../graphic-object-base'
import { getPictureFill } from '../picture/image-ids'

/**
 * Returns the contour around which text flows, in mm on the page: the visible part of a picture that is smaller than
 * its drawing, or else the largest filled part of the outline. Returns undefined if nothing is filled.
 */
export function getWrapContour(drawing: GraphicObjectBase): readonly Point[] | undefined {
  const { calculatedGeometry: outline, transform } = drawing
  const visible = visiblePartOf(drawing)
  if (visible) return visible.map(({ x, y }) => ({ x: transform.mapX(x, y), y: transform.mapY(x, y) }))
  const pen = new FlatteningPen()
  for (const path of outline?.paths ?? []) if (path.list.isFilled) path.replay(pen)
  let largest: readonly Point[] = []
  for (const { points } of pen.parts) if (areaOf(points) > areaOf(largest)) largest = points
  if (largest.length < 3) return undefined
  return largest.map(({ x, y }) => ({ x: transform.mapX(x, y), y: transform.mapY(x, y) }))
}

/** Returns the corners of the visible picture if it is smaller than its drawing, in the drawing's own coordinates. */
function visiblePartOf(drawing: GraphicObjectBase): readonly Point[] | undefined {
  const { kind, extX, extY } = drawing
  const { l = 0, t = 0, r = 100, b = 100 } = (kind === 'picture' && getPictureFill(drawing)?.srcRect) || {}
  const preset = drawing.getGeometry()?.preset ?? 'rect'
  if (preset !== 'rect' || (l >= 0 && t >= 0 && r <= 100 && b <= 100)) return undefined
  const clip = (part: number, from: number, to: number, length: number): number =>
    Math.max(0, Math.min(((part - from) / (to - from)) * length, length))
  const [left, right] = [clip(0, l, r, extX), clip(100, l, r, extX)]
  const [top, bottom] = [clip(0, t, b, extY), clip(100, t, b, extY)]
  if (!(right > left && bottom > top)) return undefined
  return cornersOfRectangle({ left, top, right, bottom })
}

function areaOf(points: readonly Point[]): number {
  const doubled = points.reduce((sum, { x, y }, i) => {
    const next = points[i + 1] ?? points[0]!
    return sum + x * next.y - next.x * y
  }, 0)
  return Math.abs(doubled) / 2
}

registerWrapContour(drawing => (drawing instanceof GraphicObjectBase ? getWrapContour(drawing) : undefined))
