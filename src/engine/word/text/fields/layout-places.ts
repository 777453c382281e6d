import type { ParagraphItem } from '../item-contract'
import { isBreakAlone } from '../layout/layout-records'
import type { CParagraph } from '../paragraph/paragraph'

/** Where the line begins in which an item stands. */
export interface LayoutPlace {
  /** Counted from the document's start. */
  readonly page: number
  /** In mm on the page. */
  readonly x: number
  readonly y: number
}

/**
 * Undefined before the first layout. What has come into the paragraph since counts to its first line, and text in a drawing to
 * the line in which the drawing is anchored.
 */
export function layoutPlaceOf(
  { startLine }: ParagraphItem,
  { lines, pages, parent }: Pick<CParagraph, 'lines' | 'pages' | 'parent'>,
): LayoutPlace | undefined {
  const { holder } = parent ?? {}
  if (holder?.paragraph) return layoutPlaceOf(holder, holder.paragraph)
  let index = Math.max(startLine, 0)
  // What begins with a page break is found behind it.
  while (isBreakAlone(lines[index]) && lines[index + 1]) index++
  const line = lines[index]
  const page = pages.findLast(({ firstLine, lastLine }) => firstLine <= index && index <= lastLine)
  return line && page && { page: page.page, x: page.x, y: page.y + line.top }
}
