import type { PageBand } from '../../common/page/view-port'
import { recalculateFastRange } from '../text/layout/fast-range'
import { drawnHeights } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CBlockContainer } from './block-container'

/** Largest number of paragraphs that are laid out alone. With more, a layout of the whole container is just as fast. */
const mostParagraphs = 4

/**
 * Updates the layout of the paragraphs in which text was typed, and returns them. Returns undefined if this moves
 * anything else, so that the container needs a full layout. The container must have the same elements as in its last
 * layout, and be laid out up to `end`.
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

/** Returns the areas of the lines that the last layout filled, including letters that extend beyond their lines. */
export function filledBands({
  parts,
  lines,
  layoutMemory,
}: CParagraph): readonly (PageBand & { readonly page: number })[] {
  const { first, last } = layoutMemory!.filledLines
  return parts.flatMap(({ page, y, firstLine, lastLine }) => {
    const filled = lines.slice(Math.max(first, firstLine), Math.min(last, lastLine) + 1).map(drawnHeights)
    if (filled.length === 0) return []
    const top = Math.min(...filled.map(drawn => drawn.top))
    const bottom = Math.max(...filled.map(drawn => drawn.bottom))
    return [{ page, top: y + top, bottom: y + bottom }]
  })
}

/** The part of a page that has to be redrawn: a range of y, in mm, or the whole page. */
export type ChangedPart = PageBand | 'all'

export function joinParts(a: ChangedPart | undefined, b: ChangedPart | undefined): ChangedPart | undefined {
  if (!a || !b) return a ?? b
  if (a === 'all' || b === 'all') return 'all'
  return { top: Math.min(a.top, b.top), bottom: Math.max(a.bottom, b.bottom) }
}
