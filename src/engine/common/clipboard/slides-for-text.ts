/** Converts drawings copied from a presentation to text document content. */
import { runWithoutHistory } from '../base/history/run-without-history'
import type { PastedText } from '../binary/word/paste-reader'
import { Table } from '../../word/tables/table'
import { scaleTable } from '../../word/tables/table-sizes'
import { drawingsAsText, type HolderFor } from './drawings-as-text'
import { readSlideDrawings } from './slide-payload'

interface TextOptions {
  readonly holderFor: HolderFor
  /** Width of the text around, in mm. Slides are often wider than pages, so their tables become narrower. */
  readonly width: number
}

/** Returns the copied drawings, or undefined for other payloads and for whole slides, which are pasted as pictures. */
export function drawingsForText(payload: string, { holderFor, width }: TextOptions): PastedText | undefined {
  const drawings = readSlideDrawings(payload)
  const text = drawings && drawingsAsText(drawings, holderFor)
  for (const table of text?.content ?? []) {
    if (!(table instanceof Table)) continue
    const tableWidth = table.grid.reduce((sum, column) => sum + column, 0)
    if (width > 0 && tableWidth > width) runWithoutHistory(() => scaleTable(table, width / tableWidth, 1))
  }
  return text
}
