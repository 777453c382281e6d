import type { Matrix2D } from '../../graphics/matrix-2d'
import { CalculatedGeometry, type CalculatedSite } from '../geometry/calculated-geometry'
import { getConnectionInfo, type CConnectionInfo } from '../objects/connection-info'
import { DrawingBounds } from '../geometry/drawing-bounds'
import { isHidden } from '../objects/drawing-hit-tests'
import { unitsPerRadian } from '../geometry/ellipse-arc'
import type { Geometry } from '../geometry/geometry'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { hitDistances } from '../geometry/hit-distances'
import { presetGeometry } from '../geometry/preset-geometries'
import { CShapeGroup } from '../objects/shape-group'
import { directionOf } from './connector-route'

/** A place where a connector is tied to a drawing. */
export interface ConnectionSite {
  readonly drawing: GraphicObjectBase
  /** In the list of the drawing's sites. */
  readonly index: number
}

/** Where a drawing is, or would be at the end of a drag. Lengths are in mm. */
export interface DrawingPlace {
  /** To the page. */
  readonly transform: Readonly<Matrix2D>
  readonly extX: number
  readonly extY: number
  /** Missing: as the drawing has it. */
  readonly geometry?: Readonly<Geometry> | undefined
}

/** Drawings without an outline have the sites of their box. */
function sitesOf(drawing: GraphicObjectBase, { extX, extY, geometry }: DrawingPlace): readonly CalculatedSite[] {
  return new CalculatedGeometry(geometry ?? drawing.getGeometry() ?? presetGeometry('rect'), extX, extY).connectionSites
}

/**
 * What a connector finds at a site; undefined when the drawing has no such site. `toConnector` leads from the page to the space
 * that the connector stands in.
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
  // The table of directions knows no flips that come before a turn: the line would run through the drawing.
  const [x, y] = wayOut(site, place)
  const { a, b, c, d } = transform
  return { ...info, dir: directionOf(a * x + c * y, b * x + d * y) }
}

/** Some published shapes, such as waves and scrolls, have sites at their upper side that look down, and the reverse. */
const edge = 1 / 5

/** A vector that leads from the site out of the drawing, in its own coordinates. */
function wayOut({ ang, x, y }: CalculatedSite, { extX, extY }: DrawingPlace): readonly [x: number, y: number] {
  const angle = ang / unitsPerRadian
  const [dx, dy] = [Math.cos(angle), Math.sin(angle)]
  const isLevel = Math.abs(dx) >= Math.abs(dy)
  const [way, place, length] = isLevel ? [dx, x, extX] : [dy, y, extY]
  const behind = way > 0 ? place : length - place
  return behind <= edge * length ? [-dx, -dy] : [dx, dy]
}

/** Whether connectors can be tied to the drawing. */
export function canBeConnected(drawing: GraphicObjectBase): boolean {
  return !(drawing instanceof CShapeGroup) && drawing.kind !== 'connector' && !drawing.deleted && !isHidden(drawing)
}

/** The nearest site that a point of the page is within reach of; drawings in front go first. */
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
