/** Converts charts and diagrams that were copied on a sheet, for text documents and slides. */
import type { PastedText } from '../binary/word/paste-reader'
import '../binary/xlsy/registrations'
import { drawingsAsText, type HolderFor } from './drawings-as-text'
import { findSheetPayload } from './payloads'
import { readSheetPayload } from './sheet-payload'

/**
 * Returns a text that contains the copied charts and diagrams. Returns undefined for cells, and if other drawings were
 * copied too, because these are pasted as pictures.
 */
export function chartsForText(payload: string, holderFor: HolderFor): PastedText | undefined {
  const { xls } = findSheetPayload(payload)
  const drawings = xls === undefined ? [] : (readSheetPayload(xls)?.sheet.drawings.list ?? [])
  return drawings.every(({ kind }) => kind === 'chart' || kind === 'smartArt')
    ? drawingsAsText(drawings, holderFor)
    : undefined
}
