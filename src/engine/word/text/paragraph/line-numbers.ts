import { compiledProps } from './compiled-props'
import type { CParagraph } from './paragraph'

/** How the lines of a section are numbered. */
export interface LineNumbers {
  /** Where the numbers start again. */
  readonly restart: 'page' | 'section' | 'continuous'
  /** Number of the first line wherever the numbers start. */
  readonly first: number
}

/** Updates `lineNumberStart` of the paragraph, using the numbers of the previous paragraph. */
export function updateLineNumberStart(paragraph: CParagraph): void {
  paragraph.lineNumberStart = findStart(paragraph)
}

function findStart(paragraph: CParagraph): number | undefined {
  const { parent, parts } = paragraph
  const numbers = parent?.getLineNumbers?.(paragraph)
  if (!numbers || compiledProps(paragraph).ParaPr.isOutOfLineNumbering) return undefined
  const { restart, first } = numbers
  const previous = parent?.findPrevCountingParagraph?.(paragraph, restart === 'section')
  if (!previous || (restart === 'page' && previous.parts.at(-1)?.page !== parts[0]?.page)) return first - 1
  const isPerPage = previous.parent?.getLineNumbers?.(previous)?.restart === 'page'
  const last = getLastLineNumber(previous, { isPerPage })
  return last < 0 ? first - 1 : last
}

/**
 * Returns the number of the last line, or -1 if the lines have no numbers. With `isPerPage`, lines are counted from the
 * top of the last page.
 */
export function getLastLineNumber(paragraph: CParagraph, { isPerPage = false } = {}): number {
  const { lineNumberStart: start, parts, lines, parent } = paragraph
  const last = parts.at(-1)
  if (start === undefined || !last || lines.length === 0) return -1
  if (!isPerPage || parts.length === 1) return start + lines.length
  // The paragraph can continue in another column of the same page.
  const first = parts.findIndex(({ page }) => page === last.page)
  const count = lines.length - (parts[first]?.firstLine ?? 0)
  return count + (first === 0 ? start : (parent?.getLineNumbers?.(paragraph)?.first ?? 1) - 1)
}
