import type { CConnectionProps } from '../../format/non-visual-properties'
import { presetGeometry, wholeGeometry } from '../../geometry/preset-geometries'
import type { DrawingCopyOptions } from '../copy-options'
import { nonVisualFields } from '../drawing-props'
import type { GraphicObjectBase } from '../graphic-object-base'

/** Copies of drawings by the ids of the originals. */
type Copies = ReadonlyMap<string, GraphicObjectBase>

/** Copies several drawings. Connectors among the copies are tied to other copies, never to the originals. */
export function copyDrawings(
  drawings: readonly GraphicObjectBase[],
  options: DrawingCopyOptions = {},
): readonly GraphicObjectBase[] {
  const idMap = options.idMap ?? new Map<string, GraphicObjectBase>()
  const copies = drawings.map(drawing => drawing.copy({ ...options, idMap }))
  // If the caller provides `idMap`, it calls `tieCopies` itself after copying more drawings.
  if (!options.idMap) tieCopies(idMap)
  return copies
}

/**
 * Ties the connectors among new copies to the copies of the drawings they were tied to, without recording changes. See
 * `idMap` in `DrawingCopyOptions`.
 */
export function tieCopies(copies: Copies): void {
  for (const copy of copies.values()) {
    nonVisualFields.cNvCxnSpPr.put(copy, remappedTies(copy.props.nonVisual.cNvCxnSpPr, copies))
  }
}

/**
 * Ties both ends of a copied connector to the copies of the drawings they were tied to. Ends without such a copy become
 * free.
 */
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
