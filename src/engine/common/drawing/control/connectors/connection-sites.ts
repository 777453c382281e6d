import type { Matrix2D } from '../../../graphics/matrix-2d'
import { CalculatedGeometry, type CalculatedSite } from '../../geometry/calculated-geometry'
import { getConnectionInfo, type CConnectionInfo } from '../../objects/shape/connection-info'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { isHidden } from '../../objects/drawing-hit-tests'
import { unitsPerRadian } from '../../geometry/ellipse-arc'
import type { Geometry } from '../../geometry/geometry'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { hitDistances } from '../../geometry/hit-distances'
import { presetGeometry } from '../../geometry/preset-geometries'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { directionOf } from './connector-route'

/** A point of a drawing to which a connector can be attached. */
export interface ConnectionSite {
  readonly drawing: GraphicObjectBase
  /** Index in the drawing's list of connection sites. */
  readonly index: number
}

/** Position and shape of a drawing, now or at the end of a drag. Lengths are in mm. */
export interface DrawingPlace {
  /** Transform from the drawing to the page. */
  readonly transform: Readonly<Matrix2D>
  readonly extX: number
  readonly extY: number
  /** Missing if the drawing's own geometry is used. */
  readonly geometry?: Readonly<Geometry> | undefined
}

/** Returns the connection sites of a drawing. Drawings without an outline use those of a rectangle. */
function sitesOf(drawing: GraphicObjectBase, { extX, extY, geometry }: DrawingPlace): readonly CalculatedSite[] {
  return new CalculatedGeometry(geometry ?? drawing.getGeometry() ?? presetGeometry('rect'), extX, extY).connectionSites
}

/**
 * Returns position and direction of a connection site, or undefined if the drawing has no such site. `toConnector` maps
 * page coordinates to those in which the connector is placed.
 */
export function getSiteInfo(
  { drawing, index }: ConnectionSite,
  place: DrawingPlace,
  toConnector: Readonly<Matrix2D>,
): CConnectionInfo | undefined {
  const site = sitesOf(drawing, place)[index]
  if (!site) return undefined
  const { extX, extY } = place
  const transform = place.transform.copy().multiply(toConnector)
  const bounds = new DrawingBounds(0, 0, extX, extY).transform(transform)
  const info = getConnectionInfo(drawing.rot, drawing.flipH, drawing.flipV, transform, bounds, site)
  // The direction from getConnectionInfo() is wrong if the drawing is flipped and then rotated. The line would cross
  // the drawing.
  const [x, y] = outwardDirection(site, place)
  const { a, b, c, d } = transform
  return { ...info, dir: directionOf(a * x + c * y, b * x + d * y) }
}

/**
 * Part of a drawing's size within which a connection site counts as being on an edge. Some preset shapes, such as waves
 * and scrolls, have sites on an edge that point into the shape.
 */
const edge = 1 / 5

/** Returns a vector that points from the site out of the drawing, in the drawing's coordinates. */
function outwardDirection(
  { ang, x, y }: CalculatedSite,
  { extX, extY }: DrawingPlace,
): readonly [x: number, y: number] {
  const angle = ang / unitsPerRadian
  const [dx, dy] = [Math.cos(angle), Math.sin(angle)]
  const isLevel = Math.abs(dx) >= Math.abs(dy)
  const [direction, position, length] = isLevel ? [dx, x, extX] : [dy, y, extY]
  const behind = direction > 0 ? position : length - position
  return behind <= edge * length ? [-dx, -dy] : [dx, dy]
}

/** Whether connectors can be attached to the drawing. */
export function canBeConnected(drawing: GraphicObjectBase): boolean {
  return !(drawing instanceof CShapeGroup) && drawing.kind !== 'connector' && !drawing.deleted && !isHidden(drawing)
}

/**
 * Returns the connection site within reach of a point on the page, or undefined if there is none. The frontmost drawing
 * is preferred, then the nearest site.
 */
export function findConnectionSite(
  drawings: readonly GraphicObjectBase[],
  x: number,
  y: number,
): ConnectionSite | undefined {
  const reach = hitDistances.outline
  for (const drawing of drawings.toReversed()) {
    const { left, top, right, bottom } = drawing.bounds
    if (x < left - reach || x > right + reach || y < top - reach || y > bottom + reach) continue
    if (drawing instanceof CShapeGroup) {
      const inside = findConnectionSite(drawing.spTree, x, y)
      if (inside) return inside
    } else if (canBeConnected(drawing)) {
      const nearest = nearestSite(drawing, x, y)
      if (nearest) return nearest
    }
  }
  return undefined
}

function nearestSite(drawing: GraphicObjectBase, x: number, y: number): ConnectionSite | undefined {
  const { transform } = drawing
  let nearest = hitDistances.outline
  let found: ConnectionSite | undefined
  for (const site of sitesOf(drawing, drawing)) {
    const distance = Math.hypot(transform.mapX(site.x, site.y) - x, transform.mapY(site.x, site.y) - y)
    if (distance > nearest) continue
    nearest = distance
    found = { drawing, index: site.idx }
  }
  return found
}
