/** What was copied in a presentation, for the texts of documents. */
import type { PastedText } from '../binary/word/paste-reader'
import { drawingsAsText, type HolderFor } from './drawings-as-text'
import { readSlides } from './slide-payload'

/** Undefined for other payloads, and for whole slides, which texts take as pictures. */
export function drawingsForText(payload: string, holderFor: HolderFor): PastedText | undefined {
  const { presentation, isOfDrawings } = readSlides(payload) ?? {}
  return isOfDrawings ? drawingsAsText(presentation?.slides[0]?.drawings ?? [], holderFor) : undefined
}
