import type { ParagraphItem } from '../item-contract'
import { isBreakAlone } from '../layout/layout-records'
import type { CParagraph } from '../paragraph/paragraph'

/** Start of the line in which an item begins. */
export interface LayoutPlace {
  /** Index of the page, counted from the document's start. */
  readonly page: number
  /** Horizontal position on the page, in mm. */
  readonly x: number
  /** Vertical position on the page, in mm. */
  readonly y: number
}

/**
 * Returns the start of the line in which an item begins, or undefined before the first layout. An item that was added
 * after the layout counts as being in the paragraph's first line. Text in a drawing counts as being in the line where
 * the drawing is anchored.
 */
export function layoutPlaceOf(
  { startLine }: ParagraphItem,
  { lines, parts, parent }: Pick<CParagraph, 'lines' | 'parts' | 'parent'>,
): LayoutPlace | undefined {
  const { holder } = parent ?? {}
  if (holder?.paragraph) return layoutPlaceOf(holder, holder.paragraph)
  let index = Math.max(startLine, 0)
  // An item that begins with a page break counts as being after the break.
  while (isBreakAlone(lines[index]) && lines[index + 1]) index++
  const line = lines[index]
  const part = parts.findLast(({ firstLine, lastLine }) => firstLine <= index && index <= lastLine)
  return line && part && { page: part.page, x: part.x, y: part.y + line.top }
}
