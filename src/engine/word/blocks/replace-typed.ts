import { codePointsOf } from '../../common/base/code-points'
import { getContentPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, elementBefore, placeAt, type TextPlace } from '../text/cursor/text-walk'
import { addTextAtCursor, removeAtCursor } from '../text/typing/typing'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import { isSelectionUse } from './container-selection'
import { enterText } from './container-typing'

/**
 * Replaces text that has just been typed and stands before the cursor. False when something else stands there; then nothing
 * changes. Without an old text, the new one is typed.
 */
export function replaceTextBeforeCursor(container: CBlockContainer, old: string, text: string): boolean {
  if (old === '') {
    enterText(container, text)
    return true
  }
  const paragraph = isSelectionUse(container) ? undefined : getCurrentParagraph(container)
  const end = paragraph && getContentPos(paragraph)
  const start = paragraph && end && startOf(placeAt(paragraph, end), old)
  if (!paragraph || !start) return false
  setSelectionContentPos(paragraph, start, end)
  removeAtCursor(paragraph, 'forwards')
  if (text !== '') addTextAtCursor(paragraph, text)
  return true
}

/** Where the text begins that ends at the place; undefined when another one stands there. */
function startOf(end: TextPlace | undefined, text: string) {
  let place = end
  for (const codePoint of codePointsOf(text).toReversed()) {
    const before = place && elementBefore(place)
    if (before?.element.codePoint !== codePoint) return undefined
    place = before
  }
  return place && contentPosOf(place)
}
