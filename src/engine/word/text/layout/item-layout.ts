import { parentsOf } from '../containers/item-rows'
import { isParagraphItem, isTextRun } from '../cursor/content-pos'
import { RunElementKind, type Direction, type ParagraphItem } from '../item-contract'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import type { LayoutText } from './layout-text'
import { finite } from '../props/text-constants'

/** Lays out the changed items that lay themselves out, such as equations, before the lines are filled. */
export function layOutItems(paragraph: CParagraph, { selfLaidItems }: LayoutText): void {
  if (!selfLaidItems) return
  const { x, xLimit } = paragraph.placement
  const { Left = 0, Right = 0, FirstLine = 0 } = compiledProps(paragraph).ParaPr.Ind
  const width = Math.max(xLimit - x - finite(Left) - finite(Right) - Math.max(finite(FirstLine), 0), 0)
  for (const item of selfLaidItems) item.layOut(!isSoleContentAt(paragraph, item), width)
}

/**
 * Whether the item is the only content of its lines: up to the next line breaks, or to the ends of a paragraph without
 * a list marker.
 */
export function isSoleContentAt(paragraph: CParagraph, item: ParagraphItem): boolean {
  const { numPr } = paragraph
  const hasMarker = surroundingsOf(paragraph).shape
    ? compiledProps(paragraph).ParaPr.Bullet?.hasBullet === true
    : numPr !== undefined && !numPr.isNone
  const holders = parentsOf(item).filter(isParagraphItem)
  if (
    holders.some(({ content }, level) =>
      content.some(inner => inner !== (holders[level - 1] ?? item) && !inner.isEmpty()),
    )
  )
    return false
  const index = paragraph.content.findIndex(inner => inner === (holders.at(-1) ?? item))
  const start = isAloneTowards(paragraph, index, -1)
  return start !== undefined && (start === 'break' || !hasMarker) && isAloneTowards(paragraph, index, 1) !== undefined
}

/**
 * Returns what comes first in a direction from the item: a break or the edge of the paragraph. Returns undefined if
 * there is text before that.
 */
function isAloneTowards(
  { content }: CParagraph,
  from: number,
  direction: Direction,
): 'break' | 'paragraph' | undefined {
  for (let index = from + direction; content[index]; index += direction) {
    const item = content[index]!
    if (item.isEmpty({ anchoredDrawings: true, endMark: true })) continue
    if (!isTextRun(item)) return undefined
    const { elements } = item
    for (let i = 0; i < elements.length; i++) {
      const element = elements[direction > 0 ? i : elements.length - 1 - i]!
      if (element.kind === RunElementKind.Break) return 'break'
      if (element.isInline && element.kind !== RunElementKind.ParagraphEnd) return undefined
    }
  }
  return 'paragraph'
}
