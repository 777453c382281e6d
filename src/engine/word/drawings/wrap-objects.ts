import { DrawingBounds } from '../../common/drawing/objects/drawing-bounds'
import { CTextWrapPolygon } from '../../common/drawing/format/text-wrap-polygon'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { WrapKind, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { Bounds } from '../text/layout/layout-records'
import type { WrapObject } from './wrap-ranges'

/** Files can hold anything. */
function validDistance(distance = 0): number {
  return Number.isFinite(distance) ? Math.max(distance, 0) : 0
}

/** What text makes room for around a drawing that stands in its place already; undefined without wrapping. */
export function wrapObjectOf(drawing: CParagraphDrawing): WrapObject | undefined {
  const { graphic, placement, isWrapped } = drawing
  if (!graphic || !isWrapped) return undefined
  const { WrapKind: wrap = WrapKind.Square, DistL, DistT, DistR, DistB, EffectExtent } = placement
  const distances = {
    left: validDistance(DistL),
    top: validDistance(DistT),
    right: validDistance(DistR),
    bottom: validDistance(DistB),
  }
  const isPolygon = wrap === WrapKind.Tight || wrap === WrapKind.Through
  const polygon = isPolygon ? outlineOf(drawing) : undefined
  if (polygon) return { ...widened(boundsOf(polygon), distances), wrap, polygon, distances }
  const { Left = 0, Top = 0, Right = 0, Bottom = 0 } = EffectExtent ?? {}
  const box =
    graphic instanceof GraphicObjectBase
      ? new DrawingBounds(0, 0, graphic.extX, graphic.extY).transform(graphic.transform)
      : graphic.bounds
  const effects = {
    left: validDistance(Left),
    top: validDistance(Top),
    right: validDistance(Right),
    bottom: validDistance(Bottom),
  }
  return { ...widened(widened(box, effects), distances), wrap, distances }
}

/** The outline that text follows; undefined when it holds no area, and the box counts. */
function outlineOf(drawing: CParagraphDrawing): WrapObject['polygon'] {
  const { graphic } = drawing
  if (!graphic) return undefined
  const polygon = drawing.wrapPolygon ?? new CTextWrapPolygon()
  polygon.calculate(graphic)
  const points = polygon.calculatedPoints
  if (points.some(({ x, y }) => !Number.isFinite(x) || !Number.isFinite(y))) return undefined
  const { left, top, right, bottom } = boundsOf(points)
  return right > left && bottom > top ? points : undefined
}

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

function widened({ left, top, right, bottom }: Bounds, by: Bounds): Bounds {
  return { left: left - by.left, top: top - by.top, right: right + by.right, bottom: bottom + by.bottom }
}
