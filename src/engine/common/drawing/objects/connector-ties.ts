import type { CConnectionProps } from '../format/non-visual-properties'
import { presetGeometry, wholeGeometry } from '../geometry/preset-geometries'
import type { DrawingCopyOptions } from './copy-options'
import { nonVisualFields } from './drawing-props'
import type { GraphicObjectBase } from './graphic-object-base'

/** The copies of drawings, by the ids of what they were copied from. */
type Copies = ReadonlyMap<string, GraphicObjectBase>

/** Copies drawings that belong together. Connectors among them are tied to the copies, and hold nothing of the originals. */
export function copyDrawings(
  drawings: readonly GraphicObjectBase[],
  options: DrawingCopyOptions = {},
): readonly GraphicObjectBase[] {
  const idMap = options.idMap ?? new Map<string, GraphicObjectBase>()
  const copies = drawings.map(drawing => drawing.copy({ ...options, idMap }))
  // Whoever collects the copies of more drawings ties them together afterwards.
  if (!options.idMap) tieCopies(idMap)
  return copies
}

/** Ties the connectors among copies that nobody knows yet: see `idMap` of `DrawingCopyOptions`. */
export function tieCopies(copies: Copies): void {
  for (const copy of copies.values()) {
    nonVisualFields.cNvCxnSpPr.put(copy, remappedTies(copy.props.nonVisual.cNvCxnSpPr, copies))
  }
}

/** After copying: ties both ends of a connector to the copies of what they were tied to. Ends without a copy come loose. */
export function remapConnections(connector: GraphicObjectBase, copies: Copies): void {
  const ties = connector.props.nonVisual.cNvCxnSpPr
  nonVisualFields.cNvCxnSpPr.set(connector, remappedTies(ties, copies))
}

export function remappedTies(ties: Readonly<CConnectionProps>, copies: Copies): Readonly<CConnectionProps> {
  if (ties.stCxnId === undefined && ties.endCxnId === undefined) return ties
  const remapped = ties.copy()
  const start = copyWithSite(copies, ties.stCxnId, ties.stCxnIdx)
  remapped.stCxnId = start?.id
  if (!start) remapped.stCxnIdx = undefined
  const end = copyWithSite(copies, ties.endCxnId, ties.endCxnIdx)
  remapped.endCxnId = end?.id
  if (!end) remapped.endCxnIdx = undefined
  return remapped.share()
}

function copyWithSite(copies: Copies, id = '', index = -1): GraphicObjectBase | undefined {
  const copy = copies.get(id)
  const { connectionSites = [] } = wholeGeometry(copy?.getGeometry() ?? presetGeometry('rect'))
  return connectionSites[index] ? copy : undefined
}
