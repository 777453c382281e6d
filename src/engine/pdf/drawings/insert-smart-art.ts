import '../../common/binary/smart-art/frame-content'
import { createSmartArt } from '../../common/SmartArts/gallery/create-smart-art'
import { shownSizeInMillimetres } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import { currentPageOf } from './insert-drawings'
import { insertColumn } from './paste-drawings'

/**
 * Inserts a diagram with two thirds of the page's width and a fifth of its height, beside earlier ones. `id` is its layout
 * in the gallery.
 */
export function addSmartArt(document: CPdfDocument, id: number): boolean {
  const page = currentPageOf(document)
  if (!page) return false
  const { width, height } = shownSizeInMillimetres(page)
  const diagram = createSmartArt(id, { width: (width * 2) / 3, height: height / 5 }, document.colorContext)
  return diagram !== undefined && insertColumn(document, page, [diagram])
}
