import { selectDrawing } from '../../../common/drawing/control/selection/selection'
import { removeSelectedDrawings } from '../../../common/drawing/control/commands/remove-drawings'
import {
  removeSelection as removeFromText,
  typeText as typeIntoDrawing,
} from '../../../common/drawing/control/text/text-commands'
import { getEditedText, getTextTargetDrawing } from '../../../common/drawing/control/text/text-target'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { moveCursorToStart } from '../../../word/blocks/container-cursor'
import { isTextEmpty } from '../../../word/blocks/text-queries'
import type { DeleteDirection } from '../../../word/text/typing/typing'
import { removeCurrentComment } from '../comments/comment-commands'
import { prepareNotesBody } from '../notes-body'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { findTitle } from '../slide-titles'
import { removeSelectedEffects } from './selected-effects'
import { deleteSlides } from './slide-list'

/**
 * Prepares for typing. If nothing is selected, the text will go into the notes if they have the focus, and otherwise
 * into the title of the slide if that is empty. The slide takes the focus from the list of slides. Returns whether a
 * drawing is selected or such a place has been found.
 */
export function prepareTyping(presentation: CPresentation): boolean {
  const { currentDrawings, currentSlide, focus } = presentation
  if (!currentDrawings) return false
  if (focus === 'thumbnails') presentation.focus = 'slide'
  const { controller } = currentDrawings
  if (controller.selectedDrawings.length > 0) return true
  if (focus === 'notes') return currentSlide !== undefined && prepareNotesBody(currentSlide) !== undefined
  const title = currentSlide && findTitle(currentSlide)
  if (!(title instanceof Shape)) return false
  const { textContent: text } = title
  if (text && !isTextEmpty(text)) return false
  selectDrawing(controller, title, 0)
  if (!text) return true
  moveCursorToStart(text)
  controller.activeText = title
  return true
}

/** Replaces the selection with typed text. Returns false if there is nowhere to type. */
export function typeText(presentation: CPresentation, input: string | readonly number[]): boolean {
  const text = typeof input === 'string' ? input : String.fromCodePoint(...input)
  const { currentDrawings } = presentation
  if (text === '' || !currentDrawings?.canEdit || !prepareTyping(presentation)) return false
  const { controller } = currentDrawings
  return typeIntoDrawing(controller, text, SlideAction.InsertText) && getTextTargetDrawing(controller) !== undefined
}

/**
 * Removes what has the focus: slides in their list, selected text or the character next to the cursor, drawings, the
 * current comment, or effects.
 */
export function removeSelection(presentation: CPresentation, direction: DeleteDirection = 'backwards'): boolean {
  const { currentDrawings, focus } = presentation
  if (focus === 'thumbnails') return deleteSlides(presentation)
  if (!currentDrawings) return false
  const { controller } = currentDrawings
  if (getEditedText(controller)) return removeFromText(controller, direction)
  if (controller.selectedDrawings.length > 0) return removeSelectedDrawings(controller)
  return removeCurrentComment(presentation) || removeSelectedEffects(presentation)
}
