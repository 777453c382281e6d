import { objectRegistry } from '../../base/object-registry'
import type { CConnectionProps } from '../format/non-visual-properties'
import { CConnectorShape } from '../objects/connector-shape'
import { GraphicObjectBase } from '../objects/graphic-object-base'
import { outermostOf } from './command-protocol'
import type { ConnectionSite } from './connection-sites'
import { CMoveTrack } from './tracks/move'
import type { DrawingTrack } from './tracks/track'

/** 0 is where the connector begins. */
export type EndIndex = 0 | 1

/** Something holds the line, or has held it once. */
export function isTied({ props }: GraphicObjectBase): boolean {
  const { stCxnId, endCxnId } = props.nonVisual.cNvCxnSpPr
  return stCxnId !== undefined || endCxnId !== undefined
}

/** What the ends of a connector are tied to, among the drawings that stand on its page themselves. */
export function sitesOfEnds(
  { props }: CConnectorShape,
  own: ReadonlySet<GraphicObjectBase>,
): readonly [start: ConnectionSite | undefined, end: ConnectionSite | undefined] {
  const siteAt = (id: string | undefined, index = -1): ConnectionSite | undefined => {
    const drawing = tiedDrawing(id)
    return drawing && own.has(outermostOf(drawing)) ? { drawing, index } : undefined
  }
  const { stCxnId, stCxnIdx, endCxnId, endCxnIdx } = props.nonVisual.cNvCxnSpPr
  return [siteAt(stCxnId, stCxnIdx), siteAt(endCxnId, endCxnIdx)]
}

/** Files and peers can name anything. */
function tiedDrawing(id: string | undefined): GraphicObjectBase | undefined {
  const object = id === undefined ? undefined : objectRegistry.get(id)
  return object instanceof GraphicObjectBase && !object.deleted ? object : undefined
}

/** The ties of a connector after an end was tied to a site, or to nothing. */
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

/** Part of a step. */
export function tieEnd(connector: CConnectorShape, index: EndIndex, site: ConnectionSite | undefined): void {
  const before = connector.props.nonVisual.cNvCxnSpPr
  const ties = tiesWith(before, index, site)
  if (!ties.isEqual(before)) connector.setCNvCxnSpPr(ties)
}

/** Without the lines that join others of the drawings: those go where these go. */
export function withoutJoiningLines(drawings: readonly GraphicObjectBase[]): readonly GraphicObjectBase[] {
  const given = new Set(drawings)
  const isAmong = (id: string | undefined): boolean => {
    let outer = tiedDrawing(id)
    while (outer && !given.has(outer)) outer = outer.group
    return outer !== undefined && !(outer instanceof CConnectorShape)
  }
  return drawings.filter(drawing => {
    const { stCxnId, endCxnId } = drawing.props.nonVisual.cNvCxnSpPr
    return !(drawing instanceof CConnectorShape && isAmong(stCxnId) && isAmong(endCxnId))
  })
}

/** Lines that were dragged away come loose from what has stayed behind. Part of the step that ends the drag. */
export function untieMoved(tracks: readonly DrawingTrack[]): void {
  const moves = tracks.filter(track => track instanceof CMoveTrack)
  const moved = new Set(moves.map(({ drawing }) => drawing))
  const stayedBehind = (id: string | undefined): boolean => {
    let outer = tiedDrawing(id)
    while (outer && !moved.has(outer)) outer = outer.group
    return id !== undefined && !outer
  }
  for (const { drawing, hasMoved } of moves) {
    if (!(drawing instanceof CConnectorShape) || !hasMoved) continue
    const { stCxnId, endCxnId } = drawing.props.nonVisual.cNvCxnSpPr
    if (stayedBehind(stCxnId)) tieEnd(drawing, 0, undefined)
    if (stayedBehind(endCxnId)) tieEnd(drawing, 1, undefined)
  }
}
