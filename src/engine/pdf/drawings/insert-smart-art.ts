import '../../common/binary/smart-art/frame-content'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { createSmartArt } from '../../common/SmartArts/gallery/create-smart-art'
import { shownSize } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import { insert } from './insert-drawings'

/**
 * Inserts a diagram with two thirds of the page's width and a fifth of its height. `id` is its layout in the gallery.
 */
export function addSmartArt(document: CPdfDocument, id: number): boolean {
  return insert(document, page => {
    const { width, height } = shownSize(page)
    const size = { width: (width * millimetresPerPoint * 2) / 3, height: (height * millimetresPerPoint) / 5 }
    const diagram = createSmartArt(id, size, document.colorContext)
    return diagram ? [diagram] : []
  })
}
