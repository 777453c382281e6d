import type { PagePoint } from '../../common/page/view-port'
import { getCurrentParagraph, refreshCursorPosition } from '../blocks/container-cursor'
import { moveCursorToPoint } from '../blocks/pointer-selection'
import type { Document } from '../document/document'
import { columnAt } from '../document/document-positions'
import type { HyperlinkTarget } from '../text/containers/hyperlink-container'
import { complexFieldsAt } from '../text/fields/fields-at-cursor'
import { FieldKind } from '../text/fields/instruction-rows'
import { updateInterfaceState } from '../text/paragraph/interface-items'
import type { CParagraph } from '../text/paragraph/paragraph'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'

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
  return paragraph && linkAtCursor(paragraph)
}

/** Fields that show what stands elsewhere lead there when their switch says so. */
const references: ReadonlySet<FieldKind> = new Set([FieldKind.Ref, FieldKind.PageRef, FieldKind.NoteRef])

function linkAtCursor(paragraph: CParagraph): HyperlinkTarget | undefined {
  let link: HyperlinkTarget | undefined
  updateInterfaceState(paragraph, { onHyperlink: found => (link = found) })
  if (link) return link
  const place = placeAt(paragraph, getContentPos(paragraph))
  const field =
    place && complexFieldsAt(paragraph, place).findLast(({ instruction }) => references.has(instruction.kind))
  return field?.instruction.has('h') ? { anchor: field.instruction.args[0] } : undefined
}
