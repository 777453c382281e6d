import { int32, type PlainObject } from '../base/records/records'
import { CConnectionProps } from '../drawing/format/non-visual-properties'
import { remappedTies } from '../drawing/objects/shape/connector-ties'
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

/** Reads the connections of a connector. They contain the ids from the JSON until all drawings have been read. */
export function readTies(reader: CJsonReader, plain: unknown, connector: GraphicObjectBase): CConnectionProps {
  const { stCxn, endCxn } = isObject(plain) ? plain : {}
  const [start, end] = [readEnd(stCxn), readEnd(endCxn)]
  const ends = [start, end].filter(tied => tied !== undefined)
  if (ends.length > 0) {
    const { drawingIdMap, nvIdMap } = reader
    reader.atEnd(() => {
      const drawings = new Map<string, GraphicObjectBase>()
      for (const { id, number } of ends) {
        const drawing = number === undefined ? drawingIdMap.get(id) : nvIdMap.get(number)
        // A connector can't be connected to itself.
        if (drawing && drawing !== connector) drawings.set(id, drawing)
      }
      const ties = remappedTies(connector.props.nonVisual.cNvCxnSpPr, drawings)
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

interface AttachedEnd {
  readonly id: string
  /** Number of the drawing in a file, by which JSON from other programs refers to it. */
  readonly number: number | undefined
  /** Index of the connection site. */
  readonly site: number | undefined
}

function readEnd(plain: unknown): AttachedEnd | undefined {
  if (!isObject(plain)) return undefined
  const { id, idx } = plain
  if (typeof id !== 'string' && typeof id !== 'number') return undefined
  const number = typeof id === 'number' ? id : undefined
  return { id: number === undefined ? String(id) : `number ${id}`, number, site: int32.fromPlain(idx) }
}
