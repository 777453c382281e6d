import type { PagePoint } from '../../common/page/view-port'
import { getCurrentParagraph, refreshCursorPosition } from '../blocks/container-cursor'
import { moveCursorToPoint } from '../blocks/pointer-selection'
import type { Document } from '../document/document'
import { columnAt } from '../document/document-positions'
import { CHyperlinkContainer, type HyperlinkTarget } from '../text/containers/hyperlink-container'
import { getContentPos } from '../text/paragraph/paragraph-selection'
import { placeAt } from '../text/paragraph/text-walk'

/** A finger that is so far from the text means something else; in mm. */
const reach = 4

/** Where the text at a point leads to. The cursor, which nobody sees while reading, goes there. */
export function linkAt(document: Document, { x, y, page }: PagePoint): HyperlinkTarget | undefined {
  document.removeSelection()
  moveCursorToPoint(document, x, y, columnAt(document, x, y, page))
  const cursor = refreshCursorPosition(document)
  const isNear =
    cursor && Math.abs(cursor.x - x) < reach && cursor.y - reach < y && y < cursor.y + cursor.height + reach
  if (!isNear) return undefined
  const paragraph = getCurrentParagraph(document)
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  for (let holder: unknown = place?.run.parent; holder;) {
    if (holder instanceof CHyperlinkContainer) return holder
    holder = typeof holder === 'object' && 'parent' in holder ? holder.parent : undefined
  }
  return undefined
}
