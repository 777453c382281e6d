import { addInlineTable as addToText, type TableElement, type TableSide } from '../blocks/container-table-commands'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { Table } from '../tables/table'
import { tableStyle } from '../tables/table-changes'
import { CompatibilityMode } from '../text/props/text-constants'
import type { Document } from './document'
import { currentText } from './position-types'

/** With lines around all cells. */
const newTableStyle = 'Table Grid'

/** In mm. */
const olderExtension = 3.8

/**
 * Puts a table where the cursor stands, as wide as the text there; in a section with columns, as the narrowest of them. At the
 * start of a paragraph it always comes before that.
 */
export function addInlineTable(
  document: Document,
  columns: number,
  rows: number,
  side?: TableSide,
): TableElement | undefined {
  const text = currentText(document)
  const drawings = selectedDrawings(text)
  if (drawings?.isEditingText() === false) drawings.makePlaceAround()
  if (text === document) fitBody(document)
  const table = addToText(text, columns, rows, side)
  if (table instanceof Table) tableStyle.set(table, document.styles.findIdByName(newTableStyle))
  return table
}

/** A new table takes the width of its text for its own. That of the body is another one in each section. */
function fitBody(document: Document): void {
  const { sections, cursor } = document
  const section = sections.entries[sections.indexAt(cursor.index)]!.section
  const page = getCurrentParagraph(document)?.placement.page ?? 0
  const frames = section.getColumns(page)
  const extension = document.compatibilityMode <= CompatibilityMode.LastOlder ? olderExtension : 0
  const narrowest = Math.min(...frames.map(({ x, xLimit }) => xLimit - x))
  const { x, xLimit } = section.getContentFrame(page)
  document.x = x
  const width = xLimit - x + extension
  document.xLimit = x + (frames.length > 1 ? Math.min(width, narrowest) + extension : width)
}
