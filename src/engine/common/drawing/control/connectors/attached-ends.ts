import { objectRegistry } from '../../../base/object-registry'
import type { CConnectionProps } from '../../format/non-visual-properties'
import { CConnectorShape } from '../../objects/shape/connector-shape'
import { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { outermostOf } from '../commands/command-protocol'
import type { ConnectionSite } from './connection-sites'
import { CMoveTrack } from '../tracks/move'
import type { DrawingTrack } from '../tracks/track'

/** End of a connector: 0 is its start, 1 its end. */
export type EndIndex = 0 | 1

/** Whether a connector is attached to a drawing, even if that no longer exists. */
export function isAttached({ props }: GraphicObjectBase): boolean {
  const { stCxnId, endCxnId } = props.nonVisual.cNvCxnSpPr
  return stCxnId !== undefined || endCxnId !== undefined
}

/**
 * Returns the connection sites to which the ends of a connector are attached. Only these `drawings`, and members of
 * groups among them, are considered. The site of a loose end is undefined.
 */
export function sitesOfEnds(
  { props }: CConnectorShape,
  drawings: ReadonlySet<GraphicObjectBase>,
): readonly [start: ConnectionSite | undefined, end: ConnectionSite | undefined] {
  const siteAt = (id: string | undefined, index = -1): ConnectionSite | undefined => {
    const drawing = attachedDrawing(id)
    return drawing && drawings.has(outermostOf(drawing)) ? { drawing, index } : undefined
  }
  const { stCxnId, stCxnIdx, endCxnId, endCxnIdx } = props.nonVisual.cNvCxnSpPr
  return [siteAt(stCxnId, stCxnIdx), siteAt(endCxnId, endCxnIdx)]
}

/** Returns the drawing with the given id. Undefined if there is none, because files and other users can send any id. */
function attachedDrawing(id: string | undefined): GraphicObjectBase | undefined {
  const object = id === undefined ? undefined : objectRegistry.get(id)
  return object instanceof GraphicObjectBase && !object.deleted ? object : undefined
}

/** Returns the attachments of a connector after changing one end. Without a `site`, the end is detached. */
export function tiesWith(
  ties: Readonly<CConnectionProps>,
  index: EndIndex,
  site: ConnectionSite | undefined,
): Readonly<CConnectionProps> {
  const changed = ties.copy()
  if (index === 0) {
    changed.stCxnId = site?.drawing.id
    changed.stCxnIdx = site?.index
  } else {
    changed.endCxnId = site?.drawing.id
    changed.endCxnIdx = site?.index
  }
  return changed
}

/** Attaches one end of a connector to a site, or detaches it. Part of a running undo step. */
export function tieEnd(connector: CConnectorShape, index: EndIndex, site: ConnectionSite | undefined): void {
  const before = connector.props.nonVisual.cNvCxnSpPr
  const ties = tiesWith(before, index, site)
  if (!ties.isEqual(before)) connector.setCNvCxnSpPr(ties)
}

/** Returns the connectors among the drawings, and those inside groups among them. */
export function connectorsIn(drawings: readonly GraphicObjectBase[]): readonly CConnectorShape[] {
  return drawings.flatMap(drawing => {
    if (drawing instanceof CShapeGroup) return connectorsIn(drawing.spTree)
    return drawing instanceof CConnectorShape && !drawing.deleted ? drawing : []
  })
}

/** Connectors that follow other drawings: those with both ends attached to them, or also those with only one. */
export type FollowingLines = 'joining' | 'touching'

/** Returns the drawings without connectors that follow the others anyway. */
export function withoutFollowingLines(
  drawings: readonly GraphicObjectBase[],
  lines: FollowingLines = 'joining',
): readonly GraphicObjectBase[] {
  const drawingSet = new Set(drawings)
  const isAmong = (id: string | undefined): boolean => {
    let outer = attachedDrawing(id)
    while (outer && !drawingSet.has(outer)) outer = outer.group
    return outer !== undefined && !(outer instanceof CConnectorShape)
  }
  return drawings.filter(drawing => {
    if (!(drawing instanceof CConnectorShape)) return true
    const { stCxnId, endCxnId } = drawing.props.nonVisual.cNvCxnSpPr
    const ends = [stCxnId, endCxnId]
    return lines === 'joining' ? !ends.every(isAmong) : !ends.some(isAmong)
  })
}

/**
 * Detaches connectors that were dragged away from drawings that did not move, alone or inside a group. Part of the undo
 * step that ends the drag.
 */
export function untieMoved(tracks: readonly DrawingTrack[]): void {
  const moves = tracks.filter(track => track instanceof CMoveTrack)
  const moved = new Set(moves.map(({ drawing }) => drawing))
  const stayedBehind = (id: string | undefined): boolean => {
    let outer = attachedDrawing(id)
    while (outer && !moved.has(outer)) outer = outer.group
    return id !== undefined && !outer
  }
  for (const connector of connectorsIn(moves.filter(({ hasMoved }) => hasMoved).map(({ drawing }) => drawing))) {
    const { stCxnId, endCxnId } = connector.props.nonVisual.cNvCxnSpPr
    if (stayedBehind(stCxnId)) tieEnd(connector, 0, undefined)
    if (stayedBehind(endCxnId)) tieEnd(connector, 1, undefined)
  }
}
