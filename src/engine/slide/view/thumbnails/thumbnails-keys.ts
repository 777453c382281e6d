/*
 * Turns keys pressed in the strip into changes of the selection, the current page or the slide
 * list. Navigation goes back to the panel that passed the event, while other keys run commands on
 * the presentation. True means the key was recognised, even if nothing changed.
 */
import { commandLetter, isCommand } from '../../../common/input/command-keys'
import { deleteSlides, duplicateSlides, moveSlides } from '../../model/commands/slide-list'
import { selectAll } from '../../model/commands/selection'
import type { CPresentation } from '../../model/presentation'
import type { ThumbnailsPanel } from './thumbnails-panel'

/** Handles a key while the thumbnails have the focus. Returns whether the key was used. */
export function pressThumbnailsKey(panel: ThumbnailsPanel, event: KeyboardEvent): boolean {
  const { presentation, isRightToLeft, editor } = panel.host
  const { key, shiftKey } = event
  const hasCtrl = event.ctrlKey || event.metaKey
  const [before, behind] = isRightToLeft ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight']
  const isUp = ['ArrowUp', 'PageUp', 'Home', before].includes(key)
  if (isUp || ['ArrowDown', 'PageDown', 'End', behind].includes(key)) {
    // Shift is tested first below, so Ctrl+Shift+ArrowUp extends the selection to index 0, while
    // Ctrl+Home chooses page 0 instead of moving slides.
    const isToEnd = key === 'Home' || key === 'End' || (hasCtrl && shiftKey)
    const { currentIndex, pages } = presentation
    // On page 0, ArrowUp passes -1 to `choose`, which ignores an index without a page.
    if (shiftKey) panel.extendSelection(isUp, isToEnd)
    else if (hasCtrl && !isToEnd) moveSlides(presentation, isUp ? 'up' : 'down')
    else panel.choose(isToEnd ? (isUp ? 0 : pages.length - 1) : currentIndex + (isUp ? -1 : 1))
    return true
  }
  if (key === 'Delete' || key === 'Backspace') deleteSlides(presentation)
  else if (key === 'Enter') editor.AddSlide()
  else if (isCommand(event)) return pressLetter(presentation, commandLetter(event))
  else return false
  return true
}

/**
 * Letters without a command here return false, so their keys count as unused.
 */
function pressLetter(presentation: CPresentation, letter: string): boolean {
  if (letter === 'd') duplicateSlides(presentation)
  else if (letter === 'a') selectAll(presentation)
  else return false
  return true
}
