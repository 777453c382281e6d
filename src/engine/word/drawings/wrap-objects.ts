import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { CTextWrapPolygon } from '../../common/drawing/format/text-wrap-polygon'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Point } from '../../common/graphics/matrix-2d'
import { WrapKind, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { Bounds } from '../text/layout/layout-records'
import { collectWrapRanges, type WrapObject } from './wrap-ranges'

/** Returns finite distances that aren't negative, because files can contain any value. */
export function validDistances(left = 0, top = 0, right = 0, bottom = 0): Bounds {
  const valid = (distance: number): number => (Number.isFinite(distance) ? Math.max(distance, 0) : 0)
  return { left: valid(left), top: valid(top), right: valid(right), bottom: valid(bottom) }
}

/** Returns the area that text flows around for a placed drawing. Undefined if text doesn't flow around the drawing. */
export function wrapObjectOf(drawing: CParagraphDrawing): WrapObject | undefined {
  const { graphic, placement, isWrapped } = drawing
  if (!graphic || !isWrapped) return undefined
  const { WrapKind: wrap = WrapKind.Square, DistL, DistT, DistR, DistB, EffectExtent } = placement
  const distances = validDistances(DistL, DistT, DistR, DistB)
  const isPolygon = wrap === WrapKind.Tight || wrap === WrapKind.Through
  const polygon = isPolygon ? outlineOf(drawing) : undefined
  if (polygon) return { ...widened(boundsOf(polygon), distances), wrap, polygon, distances, drawing }
  const box =
    graphic instanceof GraphicObjectBase
      ? new DrawingBounds(0, 0, graphic.extX, graphic.extY).transform(graphic.transform)
      : graphic.bounds
  const { Left, Top, Right, Bottom } = EffectExtent ?? {}
  const effects = validDistances(Left, Top, Right, Bottom)
  return { ...widened(widened(box, effects), distances), wrap, distances, drawing }
}

/**
 * Returns the outline that text follows. Undefined if its area is too small, so that the bounding box is used instead.
 */
function outlineOf(drawing: CParagraphDrawing): WrapObject['polygon'] {
  const { graphic } = drawing
  if (!graphic) return undefined
  const polygon = drawing.wrapPolygon ?? new CTextWrapPolygon()
  polygon.calculate(graphic)
  const points = polygon.calculatedPoints
  const doubleArea = points.reduce((sum, { x, y }, i) => {
    const before = points.at(i - 1)!
    return sum + before.x * y - x * before.y
  }, 0)
  return Number.isFinite(doubleArea) && Math.abs(doubleArea) > leastArea ? points : undefined
}

/** Twice the smallest area of an outline that text can follow, in square mm. */
const leastArea = 0.01

function boundsOf(points: NonNullable<WrapObject['polygon']>): Bounds {
  const bounds = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
  for (const { x, y } of points) {
    bounds.left = Math.min(bounds.left, x)
    bounds.top = Math.min(bounds.top, y)
    bounds.right = Math.max(bounds.right, x)
    bounds.bottom = Math.max(bounds.bottom, y)
  }
  return bounds
}

/** Smallest height above or below an object that has room for a line, in mm. */
const leastLine = 5
/** Smallest width beside an object that has room for text, in mm. */
const leastWidth = 6.35

/** Whether text has room above, below or beside an object. Otherwise it overlaps the object. */
export function leavesRoom({ left, top, right, bottom }: Bounds, text: Bounds): boolean {
  return (
    top - text.top >= leastLine ||
    text.bottom - bottom >= leastLine ||
    left - text.left >= leastWidth ||
    text.right - right >= leastWidth
  )
}

/** Whether there is a height at which a line fits beside the objects in a column of text. */
export function haveLineBeside(wraps: readonly WrapObject[], text: Bounds): boolean {
  for (let { top } = text; top + leastLine <= text.bottom; top += leastLine) {
    let { left } = text
    for (const range of collectWrapRanges(wraps, { ...text, top, bottom: top + leastLine })) {
      if (range.left - left >= leastWidth) return true
      left = Math.max(left, range.right)
    }
    if (text.right - left >= leastWidth) return true
  }
  return false
}

export function isSameBox(a: Bounds, b: Bounds | undefined): boolean {
  return (
    b !== undefined && (['left', 'top', 'right', 'bottom'] as const).every(side => Math.abs(a[side] - b[side]) < 0.01)
  )
}

/** Whether text flows around both objects in the same way. */
export function isSameWrap(a: WrapObject, b: WrapObject | undefined): boolean {
  const isSameOutline =
    a.polygon?.length === b?.polygon?.length && a.polygon?.every((point, i) => isNear(point, b?.polygon?.[i]))
  return a.wrap === b?.wrap && isSameBox(a, b) && isSameOutline !== false
}

function isNear(a: Point, b: Point | undefined): boolean {
  return b !== undefined && Math.abs(a.x - b.x) + Math.abs(a.y - b.y) < 0.01
}

export function widened({ left, top, right, bottom }: Bounds, by: Bounds): Bounds {
  return { left: left - by.left, top: top - by.top, right: right + by.right, bottom: bottom + by.bottom }
}
