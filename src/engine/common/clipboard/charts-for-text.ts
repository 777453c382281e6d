/** Charts and diagrams that were copied on a sheet, for texts and slides. */
import type { PastedText } from '../binary/word/paste-reader'
import '../binary/xlsy/registrations'
import { drawingsAsText, type HolderFor } from './drawings-as-text'
import { findSheetPayload } from './payloads'
import { readSheetPayload } from './sheet-payload'

/** Undefined for cells, and where other drawings were copied too: these come as pictures. */
export function chartsForText(payload: string, holderFor: HolderFor): PastedText | undefined {
  const { xls } = findSheetPayload(payload)
  const drawings = xls === undefined ? [] : (readSheetPayload(xls)?.sheet.drawings.list ?? [])
  return drawings.every(({ kind }) => kind === 'chart' || kind === 'smartArt')
    ? drawingsAsText(drawings, holderFor)
    : undefined
}
