/*
 * Connects one page with the common controller, which gets this object as its owner and asks it
 * for the drawings, size, colours, locks and view of that page. Changes go through `runStep`,
 * which collects the drawings removed on the way and finishes their removal at the end of the
 * step. Selected effects are stored together with the drawings selected at that moment, so a later
 * change of selection makes them invalid without any notification. `drawingsOn` creates the object
 * at first use and keeps it on the page.
 */
import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { GraphicObjectsController } from '../../common/drawing/control/controller'
import { requestDrawingLocks } from '../../common/drawing/control/lock-requests'
import type { DrawingOwner, DrawingView, LockAnswer } from '../../common/drawing/control/owner'
import type { PointerAnswer, PressPlace } from '../../common/drawing/control/gestures/pointer-state'
import type { ColorContext } from '../../common/drawing/format/colors'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { refreshCursorPosition, transformAtCursor } from '../../word/blocks/container-cursor'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { layOut, recordStep } from './actions'
import { updateInterface } from './interface-state'
import { keepDraftNotes } from './notes-draft'
import { finishRemoval, type RemovedDrawing } from './removed-drawings'
import { addDrawing, detachDrawing, type PageSize, type SlidePage } from './slide-page'

/** Selects, drags and changes the drawings of one page. */
export class SlideDrawings implements DrawingOwner {
  readonly slidePage: SlidePage
  readonly controller: GraphicObjectsController
  readonly hasDrawingLinks = true
  private heldEffects: { readonly numbers: ReadonlySet<number>; readonly drawings: readonly GraphicObjectBase[] } = {
    numbers: new Set(),
    drawings: [],
  }
  /** Drawings removed in the running undo step. Some are added again at another position. */
  private readonly removed: RemovedDrawing[] = []

  constructor(page: SlidePage) {
    this.slidePage = page
    this.controller = new GraphicObjectsController(this)
  }

  getDrawings(): readonly GraphicObjectBase[] {
    return this.slidePage.drawings
  }

  get size(): PageSize {
    return this.slidePage.size
  }

  get colorContext(): ColorContext {
    return this.slidePage.colorContext
  }

  /**
   * Only an explicit `false` forbids editing. A page without a presentation or an editor can be
   * edited.
   */
  get canEdit(): boolean {
    return this.slidePage.presentation?.editor?.permits('edit') !== false
  }

  get isRestricted(): boolean {
    return !this.canEdit
  }

  get typesTogether(): boolean {
    return coEditing.isFastMode()
  }

  requestLock(drawings: readonly GraphicObjectBase[], then: LockAnswer): boolean {
    return requestDrawingLocks(drawings, then)
  }

  /**
   * Draft notes are kept before the step changes anything. `splice(0)` hands over the removed
   * drawings and empties the list at once, so the next step doesn't finish them again. Without a
   * presentation, the same work runs without being recorded.
   */
  runStep(description: number, step: () => void): void {
    const { presentation } = this.slidePage
    const run = (): void => {
      keepDraftNotes(this.slidePage)
      step()
      finishRemoval(this.slidePage, this.removed.splice(0))
    }
    if (presentation) recordStep(presentation, description, run)
    else run()
  }

  insertDrawing(drawing: GraphicObjectBase, _page = 0, position?: number): void {
    addDrawing(this.slidePage, drawing, position)
  }

  removeDrawing(drawing: GraphicObjectBase): number {
    const position = detachDrawing(this.slidePage, drawing)
    // A negative position means that nothing was detached, so there is no removal to finish.
    if (position >= 0) this.removed.push({ drawing, position })
    return position
  }

  recalculate(): void {
    const { presentation } = this.slidePage
    if (presentation) layOut(presentation)
  }

  /** Numbers of the selected effects in the timing of the page. Selecting other drawings deselects the effects. */
  get selectedEffects(): ReadonlySet<number> {
    const { numbers, drawings } = this.heldEffects
    const { selectedDrawings } = this.controller
    // The order doesn't matter: effects stored with A and B selected still count for B and A, but
    // not for A alone. Nothing is cleared here, so they count again once both are selected again.
    const isSame =
      drawings.length === selectedDrawings.length && drawings.every(drawing => selectedDrawings.includes(drawing))
    return isSame ? numbers : new Set()
  }

  /**
   * Select the drawings before setting this, as `setPresentationSelection` does. Otherwise the
   * effects are tied to the former selection and the getter returns an empty set.
   */
  set selectedEffects(numbers: ReadonlySet<number>) {
    this.heldEffects = { numbers, drawings: [...this.controller.selectedDrawings] }
  }

  pressEdited(place: PressPlace): PointerAnswer {
    return this.slidePage.props.timing?.pressOverlay?.(this.controller, place) ?? false
  }

  selectionChanged(): void {
    const { presentation } = this.slidePage
    if (presentation) updateInterface(presentation)
  }

  get events(): DrawingOwner['events'] {
    return this.slidePage.presentation?.editor
  }

  get view(): DrawingView | undefined {
    return this.slidePage.presentation?.view?.getDrawingView(this.slidePage)
  }

  /** Scrolls to the cursor, because the on-screen keyboard can cover it. */
  scrollToCursor(text: CBlockContainer): void {
    const caret = refreshCursorPosition(text, { keepsX: true })
    if (!caret) return
    const transform = transformAtCursor(text)
    const { x, y, height } = caret
    // The cursor position is relative to the text, so a transformed text needs its upper end
    // mapped to the page. The height is passed on unchanged.
    const top = transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y }
    this.slidePage.viewPort?.scrollTo({ ...top, width: 0, height, page: 0 })
  }
}

/** Returns the object that selects and changes the drawings of a page. It is always the same for a page. */
export function drawingsOn(page: SlidePage): SlideDrawings {
  // `??=` matters because a second object would have a controller with a selection of its own.
  return (page.control ??= new SlideDrawings(page))
}
