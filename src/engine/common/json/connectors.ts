import { int32, type PlainObject } from '../base/records/records'
import { CConnectionProps } from '../drawing/format/non-visual-properties'
import { remappedTies } from '../drawing/objects/connector-ties'
import { nonVisualFields } from '../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { isObject } from './json-forms'
import type { CJsonReader } from './json-reader'

/** The drawings that both ends are tied to, by their ids, each with the index of its connection site. */
export function writeTies({ props }: GraphicObjectBase): PlainObject {
  const { stCxnId, stCxnIdx, endCxnId, endCxnIdx } = props.nonVisual.cNvCxnSpPr
  return {
    stCxn: stCxnId === undefined ? undefined : { id: stCxnId, idx: stCxnIdx },
    endCxn: endCxnId === undefined ? undefined : { id: endCxnId, idx: endCxnIdx },
  }
}

/** Texts from elsewhere name drawings by the numbers that these have in files. */
const numbered = (id: number): string => `number ${id}`

/** The ends name what they did when they were written, until all drawings are there. */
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

/** By all names that ends can have for them. A connector is never tied to itself. */
function drawingsOf(
  { drawingIdMap, nvIdMap }: CJsonReader,
  connector: GraphicObjectBase,
): ReadonlyMap<string, GraphicObjectBase> {
  const drawings = new Map<string, GraphicObjectBase>()
  for (const [id, drawing] of nvIdMap) if (drawing !== connector) drawings.set(numbered(id), drawing)
  for (const [id, drawing] of drawingIdMap) if (drawing && drawing !== connector) drawings.set(id, drawing)
  return drawings
}
