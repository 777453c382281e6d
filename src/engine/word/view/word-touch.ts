import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import { openTarget } from '../../common/base/links'
import { inputHooks } from '../../common/input/input-hooks'
import { CLICK_TIME, pointerState } from '../../common/input/pointer-state'
import { type FingerTrack, TouchMode } from '../../common/input/touch/gestures'
import {
  type DocumentRect,
  MobileTouchDelegateBase,
  type SelectionBounds,
} from '../../common/input/touch/touch-delegate'
import { screenToPlace } from '../../common/page/pages-on-screen'
import { PagesTouchDelegate, PagesTouchManager } from '../../common/page/pages-touch'
import type { TurnedRect } from '../../common/page/selected-text'
import { dragTextEnd, isTapOnCaret } from '../../common/page/text-ends'
import { transformAtCursor } from '../blocks/container-cursor'
import { longPress } from '../blocks/pointer-selection'
import { getTouchAnswers } from '../../common/drawing/control/gestures/touch-answers'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { isTypedInto } from '../controls/control-locks'
import { kindOfControl } from '../controls/control-settings'
import type { CInlineContentControl } from '../controls/inline-control'
import { ActionFlag, request } from '../document/actions'
import { isPointInSelectedText } from '../document/document-pointer'
import { currentText } from '../document/position-types'
import { hasSelection } from '../document/selected-texts'
import { isInDrawing } from './control-marks'
import {
  cancelDrawingPress,
  dragDrawings,
  isDrawingToolInUse,
  isOnDrawnSelection,
  pressDrawings,
  releaseDrawings,
  drawingFingerTrack,
} from './drawing-pointer'
import { drawingsOf } from '../drawings/drawings-manager'
import { linkAt } from './link-at-point'
import { isCaretInSight } from './page-scroll'
import { findTextHandles } from './selection-overlay'
import type { WordEditorPage } from './word-editor-page'

/** Actions of fingers on a text document. Points are in layout pixels of the view. */
class WordTouchDelegate extends PagesTouchDelegate<WordEditorPage> {
  /** Whether a finger holds an end of a selection that is not in a drawing. */
  private isHandleHeld = false
  /** Moves the end of the selection that a finger holds in the text of a drawing. Undefined if it holds none there. */
  private moveDrawnEnd: ReturnType<typeof dragTextEnd> = undefined
  /** Content control under the finger. Undefined if the touch can't be a tap. */
  private touchedControl: CInlineContentControl | undefined = undefined
  private lastControl: CInlineContentControl | undefined = undefined
  /** Whether this is a tap where nothing can be typed. */
  private isReading = false
  private isOnDrawing = false
  /** Whether this is a tap on selected text in a drawing. */
  private isOnDrawnSelection = false
  /** Whether this is a tap on a drawing, provided that the finger doesn't move. */
  private isTapOnDrawing = false
  /** Position of the caret before the touch. Undefined if the text didn't have the focus. */
  private caretBefore: TurnedRect | undefined = undefined
  /** Whether a finger drags a border of a table. */
  private isOnTable = false
  private menuWait: ReturnType<typeof setTimeout> | undefined = undefined

  // Presses

  override pointerDown(_event: PointerEvent, point: Point): void {
    const { view, editor, touch } = this.page
    if (touch) touch.wasTouched = true
    const place = view.toPage(point)
    if (!place || this.page.marks.press(point)) return
    const isResting = touch?.mode === TouchMode.LongPressDrag
    this.isOnTable = touch?.mode === TouchMode.EdgeTrack
    if (this.isOnTable) return
    const { controls } = this.page.marks
    editor.pointer.approach(place)
    const control = isResting ? undefined : controls.editableAt(place)
    // Quick taps toggle a check box each time, and taps on two different controls don't select a word.
    const isOther = control !== undefined && (control !== this.lastControl || !isTypedInto(control.settings))
    const isTapped = !isResting && (pointerState.clickCount === 1 || isOther)
    this.lastControl = control
    this.touchedControl = isTapped ? control : undefined
    this.isReading = isTapped && !editor.permits('edit') && !controls.mayWriteAt(place)
    // When filling in forms, selecting a picture would be of no use.
    if (this.isReading || this.touchedPicture) return
    this.isOnDrawnSelection = isTapped && isOnDrawnSelection(editor.document, place)
    if (this.isOnDrawnSelection) return
    this.caretBefore = isTapped && this.page.textInput.hasFocus ? view.caret : undefined
    this.isOnDrawing = pressDrawings(this.page, place, { isFinger: true, isResting })
    this.isTapOnDrawing = this.isOnDrawing && !isResting
    if (this.isOnDrawing) {
      // The drawing covers the control, so that the tap doesn't mean it.
      if (this.touchedControl && !isInDrawing(this.touchedControl)) this.touchedControl = undefined
      return
    }
    // A long press selects a word, and more words when the finger moves on.
    if (isResting) editor.pointer.down(place, longPress(view.pixelSize))
    else editor.pointer.down(place, { presses: isTapped ? 1 : Math.min(pointerState.clickCount, 3) })
  }

  override pointerMove(_event: PointerEvent, point: Point): void {
    if (this.isOnTable) return this.page.tableHandles.move(point)
    const place = this.page.view.toPage(point)
    if (this.isOnDrawing) return dragDrawings(this.page, place, true)
    if (place && this.page.editor.pointer.isPressed) this.page.editor.pointer.move(place)
  }

  override pointerUp(event: PointerEvent, point: Point): void {
    const { editor, marks, tableHandles } = this.page
    if (this.isOnTable && tableHandles.letTapThrough(point)) this.pointerDown(event, point)
    marks.controls.release()
    if (this.isOnDrawing) this.releaseDrawings(point)
    else if (this.isOnDrawnSelection) this.page.touch?.showMenu()
    else if (this.isOnTable) this.releaseTable(point)
    else if (this.isReading) this.tapWhileReading(point)
    else if (this.touchedPicture) this.releaseControl(point)
    else if (editor.pointer.isPressed) this.releaseText(point)
    this.isReading = this.isOnTable = this.isOnDrawing = this.isOnDrawnSelection = false
    inputHooks.clicked(hasSelection(editor.document))
  }

  /** Ends the drag of a table handle. A tap on the handle at the corner selects the table, for which the menu opens. */
  private releaseTable(point: Point): void {
    this.page.tableHandles.end(point)
    if (this.hasSelection()) this.page.touch?.showMenu()
  }

  private releaseText(point: Point): void {
    const { page } = this
    page.editor.pointer.up()
    const isAnswered = this.releaseControl(point)
    if (pointerState.clickCount > 1 && this.hasSelection()) this.showMenuSoon()
    const { caretOnPage: now } = page.view
    if (!now) return
    // A tap beside a line places the caret at the end of the line, which can be outside a magnified view.
    if (!isCaretInSight(page)) page.scrollTo(now)
    if (!isAnswered) this.showMenuAtCaret(point)
  }

  /** Shows the menu if the tap was on the caret, or on the placeholder that has the caret. */
  private showMenuAtCaret(point: Point): void {
    const { page, caretBefore: before, touchedControl } = this
    const { caret: now } = page.view
    if (!before || !now) return
    const { rect } = before
    const isUnmoved = now.rect.page === rect.page && now.rect.x === rect.x && now.rect.y === rect.y
    // The caret is at the start of a placeholder, wherever it is tapped.
    const isOnPlaceholder = isUnmoved && touchedControl?.isPlaceholder() === true
    if (isOnPlaceholder || isTapOnCaret(point, page.view, before, now)) page.touch?.showMenu()
  }

  /** Picture control under the finger. Undefined unless the user is only filling in forms. */
  private get touchedPicture(): CInlineContentControl | undefined {
    const control = this.page.editor.isFillingForms ? this.touchedControl : undefined
    return control && kindOfControl(control.settings) === 'picture' ? control : undefined
  }

  /**
   * Sends the tap to the control under the finger. Returns whether the control has shown its choices or toggled its
   * box.
   */
  private releaseControl(point: Point): boolean {
    const { page, touchedControl: control } = this
    const isTap = control && !page.touch?.gesture?.isMoved && page.editor.permits('fillForm')
    return isTap === true && page.marks.controls.tap(control, point)
  }

  private releaseDrawings(point: Point): void {
    releaseDrawings(this.page, this.page.view.toPage(point), true)
    if (this.releaseControl(point)) return
    if (!this.isTapOnDrawing || this.page.touch?.gesture?.isMoved) return
    if (this.getSelectedObject()) this.page.touch?.showMenu()
    else if (pointerState.clickCount > 1 && this.hasSelection()) this.showMenuSoon()
    else this.showMenuAtCaret(point)
  }

  /** Shows the menu after a delay, because another tap could extend the selection from a word to its paragraph. */
  private showMenuSoon(): void {
    clearTimeout(this.menuWait)
    this.menuWait = setTimeout(() => {
      if (this.page.touch?.activePointers.size === 0 && this.hasSelection()) this.page.touch?.showMenu()
    }, CLICK_TIME)
  }

  override pointerCancel(): void {
    if (this.isOnDrawing) cancelDrawingPress(this.page)
    if (this.isOnTable) this.page.tableHandles.cancel()
    this.isReading = this.isOnTable = this.isOnDrawing = this.isOnDrawnSelection = false
    this.page.editor.pointer.cancel()
  }

  /** Opens the link at a point, or the menu for its comment or for the selected text. */
  private tapWhileReading(point: Point): void {
    const { view, editor, touch } = this.page
    const { document } = editor
    const place = view.toPage(point)
    if (place && isPointInSelectedText(document, place)) return touch?.showMenu()
    const link = place && linkAt(document, place)
    request(document, ActionFlag.UpdateSelection)
    editor.comments.tellWhatIsHere()
    if ((link && openTarget(link)) || editor.comments.getCommentsHere().length === 0) return
    const { x, y } = this.page.viewToPlace(point)
    editor.raise('zyl_onShowPopMenu', x, y, 0)
  }

  // Handles

  override grabHandle(handle: 'start' | 'end'): void {
    const { editor, view } = this.page
    const drawings = drawingsOf(editor.document)
    const page = drawings && getTextTargetDrawing(drawings)?.page
    this.moveDrawnEnd = drawings && dragTextEnd(drawings, handle, point => screenToPlace(view, point, page))
    this.isHandleHeld = !this.moveDrawnEnd
    if (this.isHandleHeld) editor.pointer.grabHandle(handle)
  }

  override moveHandle(point: Point): void {
    if (this.moveDrawnEnd) return this.moveDrawnEnd(point)
    const place = this.page.view.toPage(point)
    if (place) this.page.editor.pointer.move(place)
  }

  override gestureEnded(): void {
    if (this.isHandleHeld) this.page.editor.pointer.up()
    this.isHandleHeld = false
    super.gestureEnded()
  }

  // Selection

  override hasSelection(): boolean {
    return hasSelection(this.page.editor.document)
  }

  override getCaret(): DocumentRect | undefined {
    return this.page.view.caret?.rect
  }

  override getTextTransform(): Readonly<Matrix2D> | undefined {
    return this.page.view.caret?.transform
  }

  override getSelectionTransform(): Readonly<Matrix2D> | undefined {
    return transformAtCursor(currentText(this.page.editor.document))
  }

  /** Returns the object that represents the selected drawings. */
  override getSelectedObject(): ReturnType<MobileTouchDelegateBase['getSelectedObject']> {
    const manager = drawingsOf(this.page.editor.document)
    return manager && getTouchAnswers(manager).object
  }

  override getSelectionBounds(): SelectionBounds | undefined {
    const bounds = findTextHandles(this.page.editor.document)
    return bounds && { start: bounds.start, end: bounds.end, page: bounds.start.page }
  }
}

/** Handles touches on a text document. */
export class WordTouchManager extends PagesTouchManager<WordEditorPage, WordTouchDelegate> {
  /** Whether a finger has touched the text since the document was opened. */
  wasTouched = false

  constructor(page: WordEditorPage) {
    super(page, new WordTouchDelegate(page))
  }

  override isDrawingToolInUse(): boolean {
    return isDrawingToolInUse(this.page.editor.document)
  }

  /**
   * Returns what a moving finger does with a drawing: it drags a selected one, and always draws while a pen is in use.
   */
  override hitDrawingTrack(): FingerTrack | undefined {
    const place = this.page.view.toPage(this.lastPoint)
    return place && drawingFingerTrack(this.page, place)
  }

  /** Grabs the handle of a table at the last point. Returns whether there is one. */
  override hitSelectionEdge(): boolean {
    return this.page.tableHandles.startDrag(this.lastPoint, 'finger')
  }

  override isEdgeDragged(): boolean {
    return this.page.tableHandles.isDraggedTo(this.lastPoint)
  }
}
