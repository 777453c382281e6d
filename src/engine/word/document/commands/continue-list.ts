import { getCurrentParagraph } from '../../blocks/container-cursor'
import { isSelectionUse, selectedMarkers } from '../../blocks/container-selection'
import { CListInstance } from '../../text/numbering/list-instance'
import { ListKind } from '../../text/numbering/list-definition'
import { NumberingFormat } from '../../text/numbering/numbering-format'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { setNumPr } from '../../text/paragraph/paragraph-setters'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { currentText } from '../position-types'

/** Joins the current list item and those after it to a similar list above, and continues the numbers of that list. */
export function continuePreviousList(document: Document): void {
  const text = currentText(document)
  if (isSelectionUse(text) && !selectedMarkers(text)) return
  const current = selectedMarkers(text)?.current ?? getCurrentParagraph(text)
  const { listId, level = 0 } = current?.listLevel ?? {}
  const all = current && document.paragraphs.includes(current) ? document.paragraphs : document.otherParagraphs
  if (!current || listId === undefined) return
  const start = all.indexOf(current)
  const before = all.slice(0, start).findLast(paragraph => isContinued(document, paragraph, listId, level))
  const continued = before?.listLevel?.listId
  if (continued === undefined || continued === listId) return
  const items = itemsFrom(document, all.slice(start), listId, level)
  runAction(document, DocumentAction.FormatParagraphs, () => {
    for (const paragraph of items) setNumPr(paragraph, continued, paragraph.listLevel?.level ?? 0)
  })
}

function listOf({ numbering }: Document, id: string | undefined): CListInstance | undefined {
  const list = id === undefined ? undefined : numbering.get(id)
  return list instanceof CListInstance ? list : undefined
}

/**
 * Whether the list of an earlier paragraph can be continued by the list `listId` at this level. At the first level both
 * need the same format, or bullets of any kind.
 */
function isContinued(document: Document, { listLevel }: CParagraph, listId: string, level: number): boolean {
  if (!listLevel || (listLevel.level ?? 0) !== level) return false
  if (level > 0) return true
  const [one, other] = [listLevel.listId, listId].map(id => listOf(document, id)?.getLevel(0))
  if (!one || !other) return false
  return one.isEqual(other) || (one.Format === NumberingFormat.bullet && other.Format === NumberingFormat.bullet)
}

/**
 * Returns the items of a list at this level, up to the first one at a higher level. Of a multilevel list, returns all
 * items.
 */
function itemsFrom(
  document: Document,
  paragraphs: readonly CParagraph[],
  listId: string,
  level: number,
): readonly CParagraph[] {
  const items = paragraphs.filter(({ listLevel }) => listLevel?.listId === listId)
  if (listOf(document, listId)?.definition?.props.Kind === ListKind.multilevel) return items
  const end = items.findIndex(({ listLevel }) => (listLevel?.level ?? 0) < level)
  return items.slice(0, end < 0 ? undefined : end).filter(({ listLevel }) => (listLevel?.level ?? 0) === level)
}
