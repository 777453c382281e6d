import { isNear } from '../../text/props/text-constants'
import { getTextWidth, paragraphsOfContents } from '../../text/fields/contents-entries'
import { compiledProps } from '../../text/paragraph/compiled-props'
import { setTabs } from '../../text/paragraph/paragraph-setters'
import { runWithoutTrackedRevisions } from '../../text/props/track-changes-state'
import { TabKind } from '../../text/props/tab-stops'
import type { Document } from '../document'
import { layOutAgain } from './update-fields'

/**
 * Largest distance of a tab before the edge of the text, in mm, at which page numbers count as being there. Files round
 * lengths.
 */
const atEdge = 0.5

/**
 * Changes page sizes, margins or columns. Page numbers of tables of contents at the edge of the text move with it. Must
 * be called inside an action.
 */
export function changeTextWidths(document: Document, change: () => void): void {
  const entries = [...paragraphsOfContents(document)].flatMap(paragraph => {
    const stop = compiledProps(paragraph).ParaPr.Tabs?.findLast(({ Value }) => Value === TabKind.Right)
    // Tabs beyond the edge end at it.
    const isAtEdge = paragraph.parts.length > 0 && (stop?.Pos ?? 0) > getTextWidth(paragraph) - atEdge
    return stop && isAtEdge ? { paragraph, stop } : []
  })
  change()
  const last = entries.at(-1)
  if (!last) return
  layOutAgain(document, last.paragraph)
  runWithoutTrackedRevisions(() => {
    for (const { paragraph, stop } of entries) {
      const Pos = getTextWidth(paragraph)
      const { Tabs: stops = [] } = compiledProps(paragraph).ParaPr
      if (isNear(Pos, stop.Pos ?? 0)) continue
      setTabs(
        paragraph,
        stops.map(tabStop => (tabStop === stop ? Object.assign(stop.copy(), { Pos }).share() : tabStop)),
      )
    }
  })
}
