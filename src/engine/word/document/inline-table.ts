import { addInlineTable as addToText, type TableElement, type TableSide } from '../blocks/container-table-commands'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { Table } from '../tables/table'
import { tableStyle } from '../tables/table-changes'
import { CompatibilityMode } from '../text/props/text-constants'
import type { Document } from './document'
import { currentText } from './position-types'

/** Style of new tables, which has lines around all cells. */
const newTableStyle = 'Table Grid'

/** Additional width of new tables in older compatibility modes, in mm. */
const olderExtension = 3.8

/**
 * Inserts a table at the cursor. It is as wide as the text there, or as the narrowest column of the section. At the
 * start of a paragraph the table always comes before it.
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

/**
 * Sets the width of the body to that of the narrowest column in the current section, because a new table is as wide as
 * the text around it.
 */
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
