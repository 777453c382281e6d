import type { PageBand } from '../../common/page/view-port'
import { recalculateFastRange } from '../text/layout/fast-range'
import { drawnHeights } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CBlockContainer } from './block-container'

/** More paragraphs are laid out just as fast with all that stands around them. */
const mostParagraphs = 4

/**
 * Brings the paragraphs up to date in which text was typed, when nothing else moves by it. Answers them; undefined when the container
 * has to be filled anew. Only for one whose elements are the same as before, laid out up to `end`.
 */
export function layOutTyped(
  container: CBlockContainer,
  end = container.content.length,
): readonly CParagraph[] | undefined {
  const { changedElements, content } = container
  if (!changedElements || changedElements.size > mostParagraphs) return undefined
  const paragraphs: CParagraph[] = []
  for (const { index, parent } of changedElements) {
    const element = content[index]
    if (parent?.id !== container.id || !isParagraph(element) || index >= end) return undefined
    paragraphs.push(element)
  }
  if (paragraphs.map(recalculateFastRange).includes(-1)) return undefined
  container.firstChanged = container.unchangedAtEnd = Infinity
  container.changedElements = undefined
  return paragraphs
}

/** Where the lines that were filled last stand, with letters that reach out of them. */
export function filledBands({
  pages,
  lines,
  layoutMemory,
}: CParagraph): readonly (PageBand & { readonly page: number })[] {
  const { first, last } = layoutMemory!.filledLines
  return pages.flatMap(({ page, y, firstLine, lastLine }) => {
    const filled = lines.slice(Math.max(first, firstLine), Math.min(last, lastLine) + 1).map(drawnHeights)
    if (filled.length === 0) return []
    const top = Math.min(...filled.map(drawn => drawn.top))
    const bottom = Math.max(...filled.map(drawn => drawn.bottom))
    return [{ page, top: y + top, bottom: y + bottom }]
  })
}

/** What has to be drawn again of a page: from one y to another, in mm, or all of it. */
export type ChangedPart = PageBand | 'all'

export function joinParts(a: ChangedPart | undefined, b: ChangedPart | undefined): ChangedPart | undefined {
  if (!a || !b) return a ?? b
  if (a === 'all' || b === 'all') return 'all'
  return { top: Math.min(a.top, b.top), bottom: Math.max(a.bottom, b.bottom) }
}
