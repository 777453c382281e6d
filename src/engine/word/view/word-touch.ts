import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import { openTarget } from '../../common/base/links'
import { inputHooks } from '../../common/input/input-hooks'
import { CLICK_TIME, pointerState } from '../../common/input/pointer-state'
import { type FingerTrack, TouchMode } from '../../common/input/touch/gestures'
import {
  type DocumentPoint,
  MobileTouchDelegateBase,
  type SelectionBounds,
} from '../../common/input/touch/touch-delegate'
import { PagesTouchDelegate, PagesTouchManager } from '../../common/page/pages-touch'
import type { PageRect } from '../text/block-element'
import { transformAtCursor } from '../blocks/container-cursor'
import { getTouchAnswers } from '../../common/drawing/control/touch-answers'
import { isTypedInto } from '../controls/control-locks'
import { kindOfControl } from '../controls/control-settings'
import type { CInlineContentControl } from '../controls/inline-control'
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
  takesDrawingFinger,
} from './drawing-pointer'
import { drawingsOf } from '../drawings/drawings-manager'
import { linkAt } from './link-at-point'
import { isCaretInSight } from './page-scroll'
import { findTextHandles } from './selection-overlay'
import type { WordEditorPage } from './word-editor-page'

/** So near to the caret, in layout pixels, a tap means it. */
const caretReach = 16

/** What fingers do with a text document. Points are layout pixels of the view. */
class WordTouchDelegate extends PagesTouchDelegate<WordEditorPage> {
  /** A finger holds an end of the selection. */
  private isHandleHeld = false
  /** The content control under the finger, while that may be a tap. */
  private touchedControl: CInlineContentControl | undefined = undefined
  private lastControl: CInlineContentControl | undefined = undefined
  /** A tap where nothing can be typed. */
  private isReading = false
  private isOnDrawing = false
  /** A tap on what is selected in the text of a drawing. */
  private isOnDrawnSelection = false
  /** Unless the finger moves. */
  private isTapOnDrawing = false
  /** Where the caret stood when a finger came to the text while it was typed into. */
  private caretBefore: PageRect | undefined = undefined
  /** A finger drags a border of a table. */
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
    // Boxes are ticked as fast as somebody can, and two taps on two controls select no word.
    const isOther = control !== undefined && (control !== this.lastControl || !isTypedInto(control.settings))
    const isTapped = !isResting && (pointerState.clickCount === 1 || isOther)
    this.lastControl = control
    this.touchedControl = isTapped ? control : undefined
    this.isReading = isTapped && !editor.permits('edit') && !controls.mayFillAt(place)
    // Who only fills in forms has no use for a selected picture.
    if (this.isReading || this.touchedPicture) return
    this.isOnDrawnSelection = isTapped && isOnDrawnSelection(editor.document, place)
    if (this.isOnDrawnSelection) return
    this.caretBefore = isTapped && this.page.textInput.hasFocus ? view.caretOnPage : undefined
    this.isOnDrawing = pressDrawings(this.page, place, { isFinger: true, isResting })
    this.isTapOnDrawing = this.isOnDrawing && !isResting
    if (this.isOnDrawing) {
      // Not one that the drawing covers.
      if (this.touchedControl && !isInDrawing(this.touchedControl)) this.touchedControl = undefined
      return
    }
    // A resting finger selects a word, and more words as it moves on.
    editor.pointer.down(place, { presses: isResting ? 2 : isTapped ? 1 : Math.min(pointerState.clickCount, 3) })
  }

  override pointerMove(_event: PointerEvent, point: Point): void {
    if (this.isOnTable) return this.page.tableHandles.move(point)
    const place = this.page.view.toPage(point)
    if (this.isOnDrawing) return dragDrawings(this.page, place, true)
    if (place && this.page.editor.pointer.isPressed) this.page.editor.pointer.move(place)
  }

  override pointerUp(_event: PointerEvent, point: Point): void {
    const { editor, marks } = this.page
    marks.controls.release()
    if (this.isOnDrawing) this.releaseDrawings(point)
    else if (this.isOnDrawnSelection) this.showMenu()
    else if (this.isOnTable) this.page.tableHandles.end(point)
    else if (this.isReading) this.tapWhileReading(point)
    else if (this.touchedPicture) this.releaseControl(point)
    else if (editor.pointer.isPressed) this.releaseText(point)
    this.isReading = this.isOnTable = this.isOnDrawing = this.isOnDrawnSelection = false
    inputHooks.clicked(hasSelection(editor.document))
  }

  private releaseText(point: Point): void {
    const { page } = this
    page.editor.pointer.up()
    const isAnswered = this.releaseControl(point)
    if (pointerState.clickCount > 1 && this.hasSelection()) this.showMenuSoon()
    const { caretOnPage: now } = page.view
    if (!now) return
    // A tap beside a line sets the caret at its end, which can lie out of sight when a page is magnified.
    if (!isCaretInSight(page)) page.scrollTo(now)
    if (!isAnswered) this.showMenuAtCaret(point)
  }

  /** For a tap where the caret stood already, and not for one that takes it to another line. */
  private showMenuAtCaret(point: Point): void {
    const { page, caretBefore: before } = this
    const { caretOnPage: now } = page.view
    if (!before || !now || now.page !== before.page || Math.abs(now.y - before.y) > before.height / 2) return
    const { x, y } = page.view.toScreen({ ...before, y: before.y + before.height / 2 })
    // A long press would select a word, which pasting replaces.
    if (Math.max(Math.abs(x - point.x), Math.abs(y - point.y)) < caretReach) this.showMenu()
  }

  /** The picture of a form that is only filled in. */
  private get touchedPicture(): CInlineContentControl | undefined {
    const control = this.page.editor.isFillingForms ? this.touchedControl : undefined
    return control && kindOfControl(control.settings) === 'picture' ? control : undefined
  }

  /** True when a control has answered the tap: its choice opens, or its box is ticked. */
  private releaseControl(point: Point): boolean {
    const { page, touchedControl: control } = this
    const isTap = control && !page.touch?.gesture?.isMoved && page.editor.permits('fillForm')
    return isTap === true && page.marks.controls.tap(control, point)
  }

  private releaseDrawings(point: Point): void {
    releaseDrawings(this.page, this.page.view.toPage(point), true)
    if (this.releaseControl(point)) return
    if (!this.isTapOnDrawing || this.page.touch?.gesture?.isMoved) return
    if (this.getSelectedObject()) this.showMenu()
    else if (pointerState.clickCount > 1 && this.hasSelection()) this.showMenuSoon()
    else this.showMenuAtCaret(point)
  }

  /** A word is selected: another tap would select its paragraph. */
  private showMenuSoon(): void {
    clearTimeout(this.menuWait)
    this.menuWait = setTimeout(() => {
      if (this.page.touch?.activePointers.size === 0 && this.hasSelection()) this.showMenu()
    }, CLICK_TIME)
  }

  private showMenu(): void {
    const { x, y } = this.getContextMenuPosition()
    this.page.editor.raise('zyl_onShowPopMenu', x, y)
  }

  override pointerCancel(): void {
    if (this.isOnDrawing) cancelDrawingPress(this.page)
    if (this.isOnTable) this.page.tableHandles.cancel()
    this.isReading = this.isOnTable = this.isOnDrawing = this.isOnDrawnSelection = false
    this.page.editor.pointer.cancel()
  }

  private tapWhileReading(point: Point): void {
    const { view, editor } = this.page
    const place = view.toPage(point)
    const link = place && linkAt(editor.document, place)
    editor.comments.tellWhatIsHere()
    if (link && openTarget(link)) return
    const { x, y } = hasSelection(editor.document) ? this.getContextMenuPosition() : point
    editor.raise('zyl_onShowPopMenu', x, y)
  }

  // Handles

  override grabHandle(handle: 1 | 2): void {
    this.isHandleHeld = true
    this.page.editor.pointer.grabHandle(handle === 1 ? 'start' : 'end')
  }

  override moveHandle(point: Point): void {
    const place = this.page.view.toPage(point)
    if (place) this.page.editor.pointer.move(place)
  }

  override gestureEnded(): void {
    if (this.isHandleHeld) this.page.editor.pointer.up()
    this.isHandleHeld = false
    super.gestureEnded()
  }

  // What is selected

  override hasSelection(): boolean {
    return hasSelection(this.page.editor.document)
  }

  override getCaret(): DocumentPoint | undefined {
    return this.page.view.caret?.rect
  }

  override getTextTransform(): Readonly<Matrix2D> | undefined {
    return this.page.view.caret?.transform
  }

  override getSelectionTransform(): Readonly<Matrix2D> | undefined {
    return transformAtCursor(currentText(this.page.editor.document))
  }

  /** Around the selected drawings. */
  override getSelectedObject(): ReturnType<MobileTouchDelegateBase['getSelectedObject']> {
    const manager = drawingsOf(this.page.editor.document)
    return manager && getTouchAnswers(manager).object
  }

  override getSelectionBounds(): SelectionBounds | undefined {
    const bounds = findTextHandles(this.page.editor.document)
    return bounds && { start: bounds.start, end: bounds.end, page: bounds.start.page }
  }
}

/** The fingers on a text document. */
export class WordTouchManager extends PagesTouchManager<WordEditorPage, WordTouchDelegate> {
  /** A finger has been on the text since it was opened. */
  wasTouched = false

  constructor(page: WordEditorPage) {
    super(page, new WordTouchDelegate(page))
  }

  override isDrawingToolInUse(): boolean {
    return isDrawingToolInUse(this.page.editor.document)
  }

  /** A selected drawing, or anything while a pen is in use. */
  override hitDrawingTrack(): FingerTrack | undefined {
    const place = this.page.view.toPage(this.lastPoint)
    return place && takesDrawingFinger(this.page, place)
  }

  /** The dots beside a table. */
  override hitSelectionEdge(): boolean {
    return this.page.tableHandles.take(this.lastPoint, 'finger')
  }
}
