import { getCurrentParagraph, moveCursorToElement } from '../blocks/container-cursor'
import { removeSelection } from '../blocks/container-selection'
import { removeElements } from '../blocks/container-content'
import { removeSelected } from '../blocks/enter-and-delete'
import type { CBlockContentControl } from '../controls/block-control'
import { elementsIn } from '../controls/block-elements'
import { isControlDeletable } from '../controls/control-locks'
import { isAroundBlocks, isInLine, type ControlWithSettings } from '../controls/control-settings'
import { controlsAround } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { blockControlsAround } from '../document/control-rights'
import type { Document } from '../document/document'
import { currentText } from '../document/position-types'
import { goBeside } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { selectedEmptyPicture } from '../drawings/remove-drawings'
import { removeItem } from '../text/containers/item-rows'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { placeAt } from '../text/cursor/text-walk'
import { correctContent } from '../text/paragraph/content-correction'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { DeleteDirection } from '../text/typing/typing'

/** Removes the selection. Unlike a key, this also removes a selected control that nobody has filled in. */
export function removeFromMenu(document: Document, direction: DeleteDirection): void {
  const text = currentText(document)
  const manager = drawingsOf(document)
  const picture = manager && selectedEmptyPicture(manager)
  const control = picture ?? selectedPlaceholder(document)
  if (!control || document.isFillingForms || !isControlDeletable(control.settings)) {
    removeSelected(text, direction)
    return
  }
  if (picture) goBeside(manager)
  else removeSelection(text)
  if (isInLine(control)) removeFromLine(control)
  else if (isAroundBlocks(control)) removeWithElements(control)
}

/** Returns the control whose placeholder text contains the whole selection. */
function selectedPlaceholder(document: Document): ControlWithSettings | undefined {
  const text = currentText(document)
  const [start, end] = (['first', 'last'] as const).map((inSelection, side) => {
    const paragraph = getCurrentParagraph(text, { inSelection })
    const place = paragraph && placeAt(paragraph, selectionEnds(paragraph)[side]!)
    return paragraph ? [...controlsAround(place?.run), ...blockControlsAround(paragraph)] : []
  })
  return start?.find(control => control.settings.isPlaceholderShown && end?.includes(control))
}

function removeFromLine(control: CInlineContentControl): void {
  const { paragraph } = control
  removeItem(control)
  if (paragraph) correctContent(paragraph)
}

function removeWithElements(control: CBlockContentControl): void {
  const elements = elementsIn(control)
  const [first] = elements
  const container = containerOf(first?.parent)
  if (!first || !container) return
  const { index } = first
  removeElements(container, index, elements.length)
  const next = container.content[Math.min(index, container.content.length - 1)]
  if (next) moveCursorToElement(container, next, 'start')
}
