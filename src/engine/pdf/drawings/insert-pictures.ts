import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { imageLoader } from '../../common/images/image-loader'
import { shownSizeInMillimetres } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import { currentPageOf } from './insert-drawings'
import { insertColumn } from './paste-drawings'

/** Smallest width and height of a new picture, in mm. */
const leastSide = 5

/**
 * Inserts pictures that are already loaded on the current page. They don't cover each other, and don't hide earlier ones.
 * Those that are too large for the page are reduced. Returns false if there is no page or the action was refused.
 */
export function addImages(document: CPdfDocument, ids: readonly string[]): boolean {
  const page = currentPageOf(document)
  if (!page || ids.length === 0) return false
  const { width: pageWidth, height: pageHeight } = shownSizeInMillimetres(page)
  const pictures = ids.map(id => {
    const natural = imageLoader.getNaturalSize(id) ?? { width: 1, height: 1 }
    const [width, height] = [Math.max(1, natural.width), Math.max(1, natural.height)]
    const factor = Math.min(1, 1 / Math.max(width / pageWidth, height / pageHeight))
    return createPicture(id, Math.max(leastSide, width * factor), Math.max(leastSide, height * factor))
  })
  return insertColumn(document, page, pictures)
}
