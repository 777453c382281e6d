import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import {
  restoreSelectionSnapshot,
  takeSelectionSnapshot,
  type SelectionEntry,
} from '../../common/drawing/control/selection/selection-snapshot'
import { selectPages, setCurrentSlide } from './current-page'
import type { CPresentation, PresentationFocus } from './presentation'
import type { SlidePage } from './slide-page'

/** The current page and the selection, as stored by the history. */
interface PresentationState {
  readonly presentationId: string
  readonly focus: PresentationFocus
  readonly isMasterView: boolean
  readonly page: SlidePage | undefined
  readonly selectedPages: readonly SlidePage[]
  /** Selected drawings on the page with the focus. */
  readonly drawings: readonly SelectionEntry[]
  readonly effects: ReadonlySet<number> | undefined
}

function isPresentationState(state: unknown): state is PresentationState {
  return typeof state === 'object' && state !== null && 'presentationId' in state
}

/**
 * Returns the current page and the selection for the history. The result is a list, because texts add their own state
 * before it.
 */
export function getPresentationSelection(presentation: CPresentation): readonly unknown[] {
  const { id: presentationId, focus, isMasterView, currentPage: page, selectedPages, currentDrawings } = presentation
  const state: PresentationState = {
    presentationId,
    focus,
    isMasterView,
    page,
    selectedPages,
    drawings: currentDrawings ? takeSelectionSnapshot(currentDrawings.controller) : [],
    effects: currentDrawings?.selectedEffects,
  }
  return [state]
}

/**
 * Restores the current page and the selection, as far as they still exist. If the page was removed, nothing is selected
 * on the page that is shown instead.
 */
export function setPresentationSelection(presentation: CPresentation, state: unknown): void {
  const savedState = Array.isArray(state) ? state.at(-1) : undefined
  if (!isPresentationState(savedState)) return
  removePresentationSelection(presentation)
  presentation.isMasterView = savedState.isMasterView
  const { pages, currentIndex } = presentation
  const found = savedState.page ? pages.indexOf(savedState.page) : -1
  const index = found < 0 ? Math.min(Math.max(currentIndex, 0), pages.length - 1) : found
  setCurrentSlide(presentation, index)
  selectPages(presentation, savedState.selectedPages)
  const isHere = found >= 0 || !savedState.page
  presentation.focus = savedState.focus === 'notes' && !isHere ? 'slide' : savedState.focus
  const { currentDrawings } = presentation
  if (!currentDrawings || !isHere) return
  restoreSelectionSnapshot(currentDrawings.controller, savedState.drawings)
  if (savedState.effects) currentDrawings.selectedEffects = savedState.effects
}

/** Removes the selection on the page with the focus and ends a running gesture there. */
export function removePresentationSelection({ currentDrawings }: CPresentation): void {
  if (!currentDrawings) return
  const { controller } = currentDrawings
  controller.endGesture(controller.pointerState.restState)
  clearSelection(controller)
}

/** Deselects drawings that are no longer on the page with the focus, for example after a change of layout. */
export function deselectRemovedDrawings({ editedPage }: CPresentation): void {
  const { controller } = editedPage?.control ?? {}
  if (!editedPage || !controller) return
  const { selectedDrawings } = controller
  const here = selectedDrawings.filter(drawing => editedPage.drawings.includes(drawing))
  if (here.length === selectedDrawings.length) return
  clearSelection(controller)
  for (const drawing of here) selectDrawing(controller, drawing, 0)
}
