/** Drawings as they are saved in PDF files: in the engine's own format, beside the picture that other programs show. */
import { decodeBase64, encodeBase64 } from '../../common/base/base64'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { DrawingContentLoader } from '../../common/binary/drawing/content-loader'
import { DrawingContentWriter } from '../../common/binary/drawing/content-writer'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'
import { tableStyleNamed } from './table-styles'

/** Returns a drawing as base64 text. Its pictures are included, because no other file contains them. */
export function storeDrawing(drawing: GraphicObjectBase, { surroundings: { styles } }: CPdfDocument): string {
  const stream = new MemoryStream()
  const nameTableStyle = (id: string): string | undefined => styles.get(id)?.props.Name
  new DrawingContentWriter({ mode: 'clipboard', nameTableStyle }).writeDrawingObject(stream, drawing)
  return encodeBase64(stream.getData())
}

/**
 * Reads a saved drawing for a page. Returns undefined if it is damaged. Throws `NeedsCode` if its code must be loaded
 * first.
 */
export function readStoredDrawing(stored: string, page: CPdfPage): GraphicObjectBase | undefined {
  const bytes = decodeBase64(stored)
  if (!bytes) return undefined
  const reader = new BinaryStreamReader(bytes)
  const { styles } = page.document?.surroundings ?? {}
  const loader = new DrawingContentLoader({ findTableStyle: name => styles && tableStyleNamed(styles, name) })
  const drawing = loader.readDrawingObject(reader, bytes.length, page)
  loader.end()
  return reader.damaged ? undefined : drawing
}
