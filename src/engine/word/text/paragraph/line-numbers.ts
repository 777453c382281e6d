import { compiledProps } from './compiled-props'
import type { CParagraph } from './paragraph'

/** Where line numbers start again from 1. */
export type LineNumberRestart = 'page' | 'section' | 'continuous'

/**
 * Updates the number of lines that are counted before the paragraph. It is undefined if the paragraph's own lines are
 * not counted.
 */
export function updateLineNumberStart(paragraph: CParagraph): void {
  paragraph.lineNumberStart = findStart(paragraph)
}

function findStart(paragraph: CParagraph): number | undefined {
  const { parent, pages } = paragraph
  const restart = parent?.getLineNumberRestart?.(paragraph)
  if (!restart || compiledProps(paragraph).ParaPr.isOutOfLineNumbering) return undefined
  const previous = parent?.findPrevCountingParagraph?.(paragraph, restart === 'section')
  if (!previous) return 0
  if (restart === 'page' && previous.pages.at(-1)?.page !== pages[0]?.page) return 0
  const isPerPage = previous.parent?.getLineNumberRestart?.(previous) === 'page'
  return Math.max(getLastLineNumber(previous, { isPerPage }), 0)
}

/**
 * Returns the number of the last line, or -1 if the lines have no numbers. With `isPerPage`, lines are counted from the
 * top of the last page.
 */
export function getLastLineNumber(
  { lineNumberStart: start, pages, lines }: CParagraph,
  { isPerPage = false } = {},
): number {
  const last = pages.at(-1)
  if (start === undefined || !last || lines.length === 0) return -1
  if (!isPerPage || pages.length === 1) return start + lines.length
  // The paragraph can continue in another column of the same page.
  const first = pages.findIndex(({ page }) => page === last.page)
  const count = lines.length - (pages[first]?.firstLine ?? 0)
  return first === 0 ? start + count : count
}
