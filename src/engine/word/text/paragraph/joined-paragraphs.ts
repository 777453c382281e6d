/** Paragraphs that become one when the removal of the paragraph marks between them is accepted. */
import { isParagraph } from '../layout/paragraph-spacing'
import { ReviewType } from '../props/review-info'
import type { CParagraph } from './paragraph'

/** Whether the end of the paragraph is marked as removed. */
export const isMarkRemoved = ({ reviewInfo }: CParagraph): boolean => reviewInfo?.Type === ReviewType.Removed

/** Yields a paragraph, and then those in which its text continues. */
export function* joinedParagraphs(first: CParagraph): Generator<CParagraph> {
  for (let paragraph = first; ;) {
    yield paragraph
    const { next } = paragraph
    if (!isMarkRemoved(paragraph) || !isParagraph(next)) return
    paragraph = next
  }
}

/** Whether a paragraph continues the text of another one. Paragraphs that are removed as a whole are passed over. */
export function isContinuation({ previous }: CParagraph): boolean {
  for (let paragraph = previous; isParagraph(paragraph) && isMarkRemoved(paragraph); paragraph = paragraph.previous) {
    if (!paragraph.isEmpty({ removed: true })) return true
  }
  return false
}
