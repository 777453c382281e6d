import { codePointsOf } from '../../common/base/code-points'
import { getContentPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, elementBefore, placeAt, type TextPlace } from '../text/cursor/text-walk'
import { typeTextAtCursor, removeAtCursor } from '../text/typing/typing'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import { isSelectionUse } from './container-selection'
import { typeTextIn } from './container-typing'

/**
 * Replaces the text before the cursor that has just been typed. Returns false and changes nothing if the text there is
 * not `old`. If `old` is empty, `text` is typed.
 */
export function replaceTextBeforeCursor(container: CBlockContainer, old: string, text: string): boolean {
  if (old === '') {
    typeTextIn(container, text)
    return true
  }
  const paragraph = isSelectionUse(container) ? undefined : getCurrentParagraph(container)
  const end = paragraph && getContentPos(paragraph)
  const start = paragraph && end && startOf(placeAt(paragraph, end), old)
  if (!paragraph || !start) return false
  setSelectionContentPos(paragraph, start, end)
  removeAtCursor(paragraph, 'forwards')
  if (text !== '') typeTextAtCursor(paragraph, text)
  return true
}

/** Returns the start of `text` if it ends at the given place, or undefined if there is other text. */
function startOf(end: TextPlace | undefined, text: string) {
  let place = end
  for (const codePoint of codePointsOf(text).toReversed()) {
    const before = place && elementBefore(place)
    if (before?.element.codePoint !== codePoint) return undefined
    place = before
  }
  return place && contentPosOf(place)
}
