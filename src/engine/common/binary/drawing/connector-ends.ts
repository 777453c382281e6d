import { objectRegistry } from '../../base/object-registry'
import { nonVisualFields } from '../../drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { scopeOf } from './drawing-ids'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'

/** The number of the drawing that an end is tied to; undefined when it no longer stands where the connector does. */
export function tiedNumber(
  { numbers }: DrawingWriteState,
  connector: GraphicObjectBase,
  id: string | undefined,
): number | undefined {
  const tied = id === undefined ? undefined : objectRegistry.get(id)
  if (!(tied instanceof GraphicObjectBase) || tied.deleted) return undefined
  return scopeOf(tied.parent) === scopeOf(connector.parent) ? numbers.numberOf(tied) : undefined
}

/** Ties the connectors that were read, when all drawings are there. An end that names none comes loose. */
export function tieConnectors({ ties, numbers }: Pick<DrawingReadState, 'ties' | 'numbers'>): void {
  for (const { connector, end, number, site, scope } of ties.splice(0)) {
    const tied = numbers.find(number, scope)
    if (!tied || tied === connector) continue
    const ends = connector.props.nonVisual.cNvCxnSpPr.copy()
    if (end === 'start') Object.assign(ends, { stCxnId: tied.id, stCxnIdx: site })
    else Object.assign(ends, { endCxnId: tied.id, endCxnIdx: site })
    nonVisualFields.cNvCxnSpPr.put(connector, ends.share())
  }
}
