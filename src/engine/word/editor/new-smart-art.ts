import '../../common/binary/smart-art/frame-content'
import { createSmartArt } from '../../common/SmartArts/gallery/create-smart-art'
import { runAction } from '../document/actions'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { drawingsOf } from '../drawings/drawings-manager'
import { availablePictureSize, insertDrawing } from '../drawings/insert-drawing'

/**
 * Inserts a diagram inline at the cursor. It takes up two thirds of the available width, or less if it would be too
 * high. `id` is the index of its layout in the gallery.
 */
export function insertSmartArt(document: Document, id: number): void {
  const manager = drawingsOf(document)
  if (!manager) return
  const room = availablePictureSize(manager)
  const width = Math.min((room.width * 2) / 3, room.height * 1.5)
  const size = { width, height: (width * 2) / 3 }
  const graphic = createSmartArt(id, size, manager.owner.colorContext)
  if (graphic) runAction(document, DocumentAction.Drawings, () => insertDrawing(manager, { ...size, graphic }))
}
