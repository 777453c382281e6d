/** Converts drawings copied from a presentation to text document content. */
import type { PastedText } from '../binary/word/paste-reader'
import { drawingsAsText, type HolderFor } from './drawings-as-text'
import { readSlides } from './slide-payload'

/** Returns the copied drawings, or undefined for other payloads and for whole slides, which are pasted as pictures. */
export function drawingsForText(payload: string, holderFor: HolderFor): PastedText | undefined {
  const { presentation, isOfDrawings } = readSlides(payload) ?? {}
  return isOfDrawings ? drawingsAsText(presentation?.slides[0]?.drawings ?? [], holderFor) : undefined
}
