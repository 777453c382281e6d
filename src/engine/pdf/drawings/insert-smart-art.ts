import '../../common/binary/smart-art/frame-content'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { createSmartArt } from '../../common/SmartArts/gallery/create-smart-art'
import type { CPdfDocument } from '../document/pdf-document'
import { insert } from './insert-drawings'

/** Inserts a diagram that is two thirds as wide as the page. `id` is its layout in the gallery. */
export function addSmartArt(document: CPdfDocument, id: number): boolean {
  return insert(document, page => {
    const width = (page.width * millimetresPerPoint * 2) / 3
    const diagram = createSmartArt(id, { width, height: (width * 2) / 3 }, document.colorContext)
    return diagram ? [diagram] : []
  })
}
