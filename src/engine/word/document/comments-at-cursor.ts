import { visitTargets } from '../blocks/container-selection'
import { placeAt } from '../text/cursor/text-walk'
import { getContentPos } from '../text/cursor/paragraph-selection'
import type { ItemParent, ParagraphItem } from '../text/item-contract'
import { noEndInfo } from '../text/layout/layout-records'
import { isParagraphItem, isTextRun } from '../text/cursor/content-pos'
import { CParagraphCommentMark } from '../text/marks/comment-mark'
import type { CParagraph } from '../text/paragraph/paragraph'
import { isItemParent } from '../text/paragraph/paragraph-content'
import type { Document } from './document'
import { selectedTexts } from './selected-texts'

/**
 * Range of a comment in a paragraph, as numbers of text elements. An end is infinite if the comment extends beyond the
 * paragraph.
 */
interface CommentedText {
  readonly id: string
  readonly start: number
  end: number
}

/** Largest number of paragraphs that are searched, so that selecting a long text stays fast. */
const mostParagraphs = 200

/**
 * Returns the ids of the comments on the selected text, or at the cursor, including those whose text begins or ends
 * there. In each paragraph the innermost comment comes first.
 */
export function commentsAtCursor(document: Document): readonly string[] {
  if (document.comments.items.length === 0) return []
  const found = new Set<string>()
  let remaining = mostParagraphs
  for (const text of selectedTexts(document)) {
    visitTargets(text, paragraph => {
      if (remaining-- > 0) for (const id of commentsIn(paragraph)) found.add(id)
    })
  }
  return [...found]
}

function commentsIn(paragraph: CParagraph): readonly string[] {
  const { comments, lengths, length } = readComments(paragraph)
  if (comments.length === 0) return []
  if (paragraph.applyToAll) return comments.map(({ id }) => id)
  const { isUsed } = paragraph.selection
  const [start = 0, end = 0] = (
    isUsed ? (['selectionStart', 'selectionEnd'] as const) : (['cursor', 'cursor'] as const)
  )
    .map(which => {
      const place = placeAt(paragraph, getContentPos(paragraph, which))
      const known = place && lengthBefore(place.run, lengths)
      return known === undefined ? length : known + (lengths.has(place!.run) ? place!.position : 0)
    })
    .toSorted((a, b) => a - b)
  return comments
    .filter(comment => {
      const isPlace = start === end || comment.start === comment.end
      return isPlace ? comment.start <= end && start <= comment.end : comment.start < end && start < comment.end
    })
    .toSorted((a, b) => b.start - a.start || a.end - b.end)
    .map(({ id }) => id)
}

interface ReadComments {
  readonly comments: readonly CommentedText[]
  /** Number of text elements before each item. */
  readonly lengths: ReadonlyMap<ParagraphItem, number>
  readonly length: number
}

function readComments(paragraph: CParagraph): ReadComments {
  const { comments: open } = paragraph.parent?.getPrevElementEndInfo?.(paragraph) ?? noEndInfo
  const comments = open.map((id): CommentedText => ({ id, start: -Infinity, end: Infinity }))
  const lengths = new Map<ParagraphItem, number>()
  let length = 0
  const visit = (items: readonly ParagraphItem[]): void => {
    for (const item of items) {
      lengths.set(item, length)
      if (isTextRun(item)) length += item.elements.length
      else if (item instanceof CParagraphCommentMark) {
        const { commentId: id, isStart } = item
        const begun = comments.find(comment => comment.id === id)
        if (isStart) comments.push({ id, start: length, end: Infinity })
        else if (begun) begun.end = length
      } else if (isItemParent(item) && !item.hasOwnText) visit(item.content)
      else length++
    }
  }
  visit(paragraph.content)
  return { comments, lengths, length }
}

/**
 * Returns the number of text elements before an item. For items in an equation this is the position of the equation.
 */
function lengthBefore(item: ParagraphItem, lengths: ReadonlyMap<ParagraphItem, number>): number | undefined {
  let next: ParagraphItem | ItemParent | undefined = item
  while (next && isParagraphItem(next)) {
    const length = lengths.get(next)
    if (length !== undefined) return length
    next = next.parent
  }
  return undefined
}
