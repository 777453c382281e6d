import { firstColumnOf } from '../layout/page-records'
import { NumberRestart } from '../sections/section-settings'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledProps } from '../text/paragraph/compiled-props'
import { updateLineNumberStart, type LineNumbers } from '../text/paragraph/line-numbers'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { Document } from './document'

const restarts: Readonly<Record<NumberRestart, LineNumbers['restart']>> = {
  [NumberRestart.Continuous]: 'continuous',
  [NumberRestart.EachSection]: 'section',
  [NumberRestart.EachPage]: 'page',
}

/** Returns how lines are numbered in the section of a paragraph, or undefined if they have no numbers. */
export function getLineNumbers(document: Document, paragraph: CParagraph): LineNumbers | undefined {
  const { lnNumType: numbering } = document.sections.sectionOf(paragraph).settings
  if (!numbering) return undefined
  const { restart = NumberRestart.EachPage, start: first = 1 } = numbering
  return { restart: restarts[restart], first }
}

/** Updates the line numbers with which paragraphs begin, up to a body element. */
export function updateLineNumbers(document: Document, last: number): void {
  for (let i = document.numberedElements; i <= last; i++) {
    const element = document.content[i]
    if (isParagraph(element)) updateLineNumberStart(element)
  }
  document.numberedElements = Math.max(document.numberedElements, last + 1)
}

/** Marks pages as changed if their text is the same, but their line numbers are different. */
export function markRenumberedPages(document: Document): void {
  const { sections, changedPages, pages, columns, content } = document
  if (changedPages.size === 0 || !sections.entries.some(({ section }) => section.settings.lnNumType)) return
  for (const page of [...changedPages].toSorted((a, b) => a - b)) {
    const column = changedPages.has(page + 1) ? undefined : columns[firstColumnOf(columns, page + 1)]
    const counted = column && content.slice(column.first, column.last + 1).find(isCounted)
    if (!counted) continue
    const { lineNumberStart: before } = counted
    updateLineNumbers(document, counted.index)
    if (counted.lineNumberStart === before) continue
    for (let later = page + 1; later < pages.length; later++) changedPages.add(later)
    return
  }
}

const isCounted = (element: BlockElement): element is BlockElement & CParagraph =>
  isParagraph(element) && element.lineNumberStart !== undefined

/**
 * Returns the last paragraph with counted lines before another one. Text in tables isn't counted. With `isInSection`,
 * only the same section is searched.
 */
export function findPrevCountingParagraph(
  document: Document,
  paragraph: CParagraph,
  isInSection: boolean,
): CParagraph | undefined {
  const { sections } = document
  const section = sections.indexAt(paragraph.index)
  for (let before = paragraph.previous; before; before = before.previous) {
    if (isInSection && sections.indexAt(before.index) !== section) return undefined
    if (isParagraph(before) && !compiledProps(before).ParaPr.isOutOfLineNumbering) return before
  }
  return undefined
}
