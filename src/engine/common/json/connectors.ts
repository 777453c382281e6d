import { int32, type PlainObject } from '../base/records/records'
import { CConnectionProps } from '../drawing/format/non-visual-properties'
import { remappedTies } from '../drawing/objects/connector-ties'
import { nonVisualFields } from '../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { isObject } from './json-forms'
import type { CJsonReader } from './json-reader'

/**
 * Returns the connections of a connector: for each end, the id of the connected drawing and the index of its connection
 * site.
 */
export function writeTies({ props }: GraphicObjectBase): PlainObject {
  const { stCxnId, stCxnIdx, endCxnId, endCxnIdx } = props.nonVisual.cNvCxnSpPr
  return {
    stCxn: stCxnId === undefined ? undefined : { id: stCxnId, idx: stCxnIdx },
    endCxn: endCxnId === undefined ? undefined : { id: endCxnId, idx: endCxnIdx },
  }
}

/** Returns the key of a drawing that is referred to by its number in a file. JSON from other programs does that. */
const numbered = (id: number): string => `number ${id}`

/** Reads the connections of a connector. They contain the ids from the JSON until all drawings have been read. */
export function readTies(reader: CJsonReader, plain: unknown, connector: GraphicObjectBase): CConnectionProps {
  const { stCxn, endCxn } = isObject(plain) ? plain : {}
  const [start, end] = [readEnd(stCxn), readEnd(endCxn)]
  if (start || end) {
    reader.atEnd(() => {
      const ties = remappedTies(connector.props.nonVisual.cNvCxnSpPr, drawingsOf(reader, connector))
      nonVisualFields.cNvCxnSpPr.put(connector, ties)
    })
  }
  return new CConnectionProps({
    stCxnId: start?.id,
    stCxnIdx: start?.site,
    endCxnId: end?.id,
    endCxnIdx: end?.site,
  })
}

function readEnd(plain: unknown): { readonly id: string; readonly site: number | undefined } | undefined {
  if (!isObject(plain)) return undefined
  const { id, idx } = plain
  if (typeof id !== 'string' && typeof id !== 'number') return undefined
  return { id: typeof id === 'number' ? numbered(id) : id, site: int32.fromPlain(idx) }
}

/**
 * Returns the drawings by all ids that a connection can contain. The connector itself is left out, because it can't be
 * connected to itself.
 */
function drawingsOf(
  { drawingIdMap, nvIdMap }: CJsonReader,
  connector: GraphicObjectBase,
): ReadonlyMap<string, GraphicObjectBase> {
  const drawings = new Map<string, GraphicObjectBase>()
  for (const [id, drawing] of nvIdMap) if (drawing !== connector) drawings.set(numbered(id), drawing)
  for (const [id, drawing] of drawingIdMap) if (drawing && drawing !== connector) drawings.set(id, drawing)
  return drawings
}
