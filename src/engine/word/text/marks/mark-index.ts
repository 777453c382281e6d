import type { FieldDocument } from '../fields/field-document'
import type { ParagraphItem } from '../item-contract'
import { isTextRun } from '../cursor/content-pos'
import { isItemParent } from '../paragraph/paragraph-content'
import { drawingChanges, drawnParagraphs } from '../run/drawn-texts'
import { CTextMark, markChanges } from './text-mark'

type MarkedTexts = Pick<FieldDocument, 'paragraphs' | 'otherParagraphs'>

interface FoundMarks {
  readonly state: readonly unknown[]
  readonly marks: readonly CTextMark[]
}

const known = new WeakMap<MarkedTexts, FoundMarks>()

/**
 * Returns all marks of a document in reading order, beginning with the main text. Marks in the texts of drawings are
 * included. The text is searched again only after marks, drawings or paragraphs were added or removed, or a bookmark
 * was renamed; until then, the same array is returned.
 */
export function marksOf(document: MarkedTexts): readonly CTextMark[] {
  const { paragraphs, otherParagraphs } = document
  const state = [paragraphs, otherParagraphs, markChanges.count, drawingChanges.count]
  const found = known.get(document)
  if (found?.state.every((part, i) => part === state[i])) return found.marks
  const marks: CTextMark[] = []
  for (const texts of [paragraphs, otherParagraphs]) for (const { content } of texts) addMarks(marks, content)
  known.set(document, { state, marks })
  return marks
}

function addMarks(marks: CTextMark[], items: readonly ParagraphItem[]): void {
  for (const item of items) {
    if (item instanceof CTextMark) marks.push(item)
    else if (isTextRun(item)) for (const { content } of drawnParagraphs(item)) addMarks(marks, content)
    else if (isItemParent(item)) addMarks(marks, item.content)
  }
}
