import { compiledProps } from './compiled-props'
import type { CParagraph } from './paragraph'

/** When the numbers of lines begin anew. */
export type LineNumberRestart = 'page' | 'section' | 'continuous'

/** Finds out how many lines are counted before the paragraph. Undefined when its own are not. */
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

/** The number of the last line; with `isPerPage`, counted from the top of its page. -1 when lines have no numbers. */
export function getLastLineNumber(
  { lineNumberStart: start, pages, lines }: CParagraph,
  { isPerPage = false } = {},
): number {
  const last = pages.at(-1)
  if (start === undefined || !last || lines.length === 0) return -1
  if (!isPerPage || pages.length === 1) return start + lines.length
  // The paragraph can go on in another column of the same page.
  const first = pages.findIndex(({ page }) => page === last.page)
  const count = lines.length - (pages[first]?.firstLine ?? 0)
  return first === 0 ? start + count : count
}
