import { BinaryStreamReader } from '../base/binary-stream-reader'
import { MemoryStream } from '../base/memory-stream'
import { DrawingContentLoader } from '../binary/drawing/content-loader'
import { DrawingContentWriter } from '../binary/drawing/content-writer'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'

/**
 * Returns copies of drawings for another kind of document, in which shapes store their text in another form.
 * `isDocument` means that the copies are for a text document.
 */
export function convertDrawings(
  drawings: readonly GraphicObjectBase[],
  { isDocument }: { readonly isDocument: boolean },
): readonly GraphicObjectBase[] {
  const stream = new MemoryStream()
  const writer = new DrawingContentWriter({ mode: 'clipboard' })
  const ends = drawings.map(drawing => {
    writer.writeDrawingObject(stream, drawing)
    return stream.pos
  })
  const bytes = new BinaryStreamReader(stream.getData())
  const loader = new DrawingContentLoader({ isDocument })
  const converted = ends.flatMap(end => loader.readDrawingObject(bytes, end - bytes.pos) ?? [])
  loader.end()
  return converted
}
