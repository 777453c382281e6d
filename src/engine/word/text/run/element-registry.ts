import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { ItemForm } from '../../../common/base/history/content-change'
import type { CRunElement } from './run-element'

type ElementReader = (stream: BinaryStreamReader) => CRunElement | undefined

const readers: ElementReader[] = []

/** `read` reads what `writeBody` of that kind wrote; undefined when it names something that is not here. */
export function registerRunElement(kind: number, read: ElementReader): void {
  if (readers[kind]) throw new Error(`The element kind ${kind} is given twice`)
  readers[kind] = read
}

/** How elements stand in streams. An unknown kind ends the reading: nobody knows how long its body is. */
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
