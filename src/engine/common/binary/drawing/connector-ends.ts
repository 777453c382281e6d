import { objectRegistry } from '../../base/object-registry'
import { nonVisualFields } from '../../drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { scopeOf } from './drawing-ids'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'

/**
 * Returns the number of the drawing that an end of `connector` is attached to. Undefined if the end isn't attached, or
 * if that drawing is deleted or in another sheet, slide or text.
 */
export function attachedNumber(
  { numbers }: DrawingWriteState,
  connector: GraphicObjectBase,
  id: string | undefined,
): number | undefined {
  const tied = id === undefined ? undefined : objectRegistry.get(id)
  if (!(tied instanceof GraphicObjectBase) || tied.deleted) return undefined
  return scopeOf(tied.parent) === scopeOf(connector.parent) ? numbers.numberOf(tied) : undefined
}

/**
 * Attaches the connectors that were read to their drawings. Must be called when all drawings have been read. An end
 * whose drawing isn't found stays unattached.
 */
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
