import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { ItemForm } from '../../../common/base/history/content-change'
import type { CRunElement } from './run-element'

type ElementReader = (stream: BinaryStreamReader) => CRunElement | undefined

const readers: ElementReader[] = []

/**
 * Registers how elements of a kind are read. `read` gets what `writeBody` wrote, and returns undefined if that refers
 * to a missing object.
 */
export function registerRunElement(kind: number, read: ElementReader): void {
  if (readers[kind]) throw new Error(`The element kind ${kind} is given twice`)
  readers[kind] = read
}

/**
 * Writes and reads run elements in streams: the kind, then the body. An unknown kind ends the reading, because the
 * length of its body is unknown.
 */
export const elementForm: ItemForm<CRunElement> = {
  write(stream, element) {
    stream.writeByte(element.kind)
    element.writeBody(stream)
  },
  read(stream) {
    const read = readers[stream.readByte()]
    if (read) return read(stream)
    stream.skip(Infinity)
    return undefined
  },
}
