import type { Point } from '../../common/graphics/matrix-2d'
import { inputHooks } from '../../common/input/input-hooks'
import {
  onMenuPress,
  onPointerDown,
  onPointerMove,
  onPointerUp,
  PointerButton,
  pointerState,
} from '../../common/input/pointer-state'
import { normalizeWheelDelta } from '../../common/input/wheel-delta'
import { AutoScroll } from '../../common/page/auto-scroll'
import { scrollBy } from '../../common/page/page-scroll'
import type { PagePoint } from '../../common/page/view-port'
import { kindOfControl } from '../controls/control-settings'
import type { CInlineContentControl } from '../controls/inline-control'
import { hasSelection } from '../document/selected-texts'
import { isInDrawing } from './control-marks'
import { cancelDrawingPress, dragDrawings, drawingCursorAt, pressDrawings, releaseDrawings } from './drawing-pointer'
import type { WordEditorPage } from './word-editor-page'

/** Distance from the top of the screen at which dragging scrolls upwards, in layout pixels. */
const leastTop = 20

/** A press is a click if the mouse moves less than this before the release, in layout pixels. */
const clickReach = 4

/** Handles mouse, pen and wheel above the pages. Touches are handled by the touch manager. */
export class PagePointer {
  private readonly page: WordEditorPage
  private readonly autoScroll: AutoScroll
  private isDown = false
  private isOnDrawing = false
  private isOnTable = false
  private last: Point = { x: 0, y: 0 }
  /** Position where the button was pressed. */
  private start: Point = { x: 0, y: 0 }
  /** Content control where the button was pressed. */
  private clicked: CInlineContentControl | undefined = undefined

  constructor(page: WordEditorPage) {
    this.page = page
    this.autoScroll = new AutoScroll(({ x, y }) => {
      const isMoved = scrollBy(page, x, y)
      if (isMoved) this.drag(this.last)
      return isMoved
    })
    const { view } = page.elements
    view.addEventListener('pointerdown', event => this.onDown(event))
    view.addEventListener('pointermove', event => this.onMove(event))
    view.addEventListener('pointerup', event => this.onUp(event))
    view.addEventListener('pointercancel', event => event.pointerType !== 'touch' && this.cancel())
    view.addEventListener('lostpointercapture', event => event.pointerType !== 'touch' && this.cancel())
    view.addEventListener('contextmenu', event => this.onMenu(event))
    view.addEventListener('wheel', event => this.onWheel(event), { passive: false })
  }

  /** Whether a mouse button is pressed, or a finger holds something other than the pages. */
  get isPressed(): boolean {
    return this.isDown || this.page.editor.pointer.isPressed
  }

  /** Ends a press at the current position, without an event. */
  end(): void {
    const { page } = this
    this.isDown = false
    this.autoScroll.stop()
    pointerState.unlockCapture()
    page.handTool?.end()
    if (this.isOnDrawing) releaseDrawings(page, page.view.toPage(this.last), false)
    if (this.isOnTable) page.tableHandles.end(this.last)
    this.isOnDrawing = this.isOnTable = false
    if (page.editor.pointer.isPressed) page.editor.pointer.up()
  }

  /** Cancels the drag of a drawing or a table, which stays unchanged. Returns whether there was one. */
  cancelDrag(): boolean {
    const { isOnDrawing, isOnTable, page } = this
    if (isOnDrawing) cancelDrawingPress(page)
    if (isOnTable) page.tableHandles.cancel()
    this.isOnDrawing = this.isOnTable = false
    return isOnDrawing || isOnTable
  }

  private pointOf({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = this.page.elements.view.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  private onDown(event: PointerEvent): void {
    const { page } = this
    if (event.pointerType === 'touch') return
    // With any button, the web view would move the focus away from the text input.
    event.preventDefault()
    if (event.button !== PointerButton.Left) return
    // If the button is already down, its last release was lost.
    if (this.isDown) this.end()
    onPointerDown(event, true)
    const point = this.pointOf(event)
    const place = page.view.toPage(point)
    if (!place || page.marks.press(point)) return
    this.isDown = true
    this.last = this.start = point
    page.editor.pointer.approach(place)
    const isSingle = pointerState.clickCount === 1 && page.editor.permits('fillForm')
    this.clicked = isSingle ? page.marks.controls.editableAt(place) : undefined
    page.elements.view.setPointerCapture(event.pointerId)
    if (page.handTool && this.canDragPages(place)) return page.handTool.begin(point)
    this.isOnTable = page.tableHandles.take(point, 'mouse')
    if (this.isOnTable) return
    this.isOnDrawing = pressDrawings(page, place, { isFinger: false })
    const { clicked } = this
    const isPicture = clicked && kindOfControl(clicked.settings) === 'picture'
    if (this.isOnDrawing && clicked && !isPicture && !isInDrawing(clicked)) this.clicked = undefined
    if (!this.isOnDrawing)
      page.editor.pointer.down(place, { presses: pointerState.clickCount, extend: event.shiftKey, isMouse: true })
    page.textInput.focusAsNeeded()
  }

  /** Whether a drag at this point can move the pages. Drawings are excluded, because they can be pressed themselves. */
  private canDragPages({ x, y, page }: PagePoint): boolean {
    return this.page.editor.document.drawings?.layerAt?.(x, y, page) === undefined
  }

  private onMove(event: PointerEvent): void {
    if (event.pointerType === 'touch') return
    onPointerMove(event)
    const point = this.pointOf(event)
    if (!this.isDown) return this.page.setCursor(this.cursorAt(point))
    this.last = point
    this.drag(point)
    if (this.page.handTool?.isDragging) return
    const { width, height } = this.page.view.size
    // If the view begins at the top of the screen, the mouse can't leave it there. Scrolling then begins below the
    // edge.
    const top = Math.max(leastTop - (event.clientY - point.y), 0)
    this.autoScroll.follow(point, { left: 0, top, right: width, bottom: height })
  }

  private cursorAt(point: Point): string {
    const { page } = this
    const place = page.view.toPage(point)
    if (page.handTool && (!place || this.canDragPages(place))) return 'grab'
    return page.tableHandles.cursorAt(point) ?? (place && drawingCursorAt(page, place)) ?? 'text'
  }

  private drag(point: Point): void {
    const { page } = this
    const { handTool, view, editor } = page
    if (handTool?.isDragging) return handTool.move(point)
    const place = view.toPage(point)
    if (this.isOnTable) page.tableHandles.move(point)
    else if (this.isOnDrawing) dragDrawings(page, place, false)
    else if (place) editor.pointer.move(place)
  }

  private onUp(event: PointerEvent): void {
    if (event.pointerType === 'touch') return
    onPointerUp(event)
    const { controls } = this.page.marks
    controls.release()
    if (!this.isDown) return
    this.end()
    const point = this.pointOf(event)
    const isClick = Math.abs(point.x - this.start.x) + Math.abs(point.y - this.start.y) < clickReach
    if (this.clicked && isClick) controls.tap(this.clicked, point)
    this.clicked = undefined
    this.page.textInput.focusAsNeeded()
    inputHooks.clicked(hasSelection(this.page.editor.document))
  }

  private cancel(): void {
    if (this.isDown) this.end()
  }

  /** Opens the context menu for what is under the pointer. If it isn't selected, the cursor moves there first. */
  private onMenu(event: MouseEvent): void {
    const { page } = this
    if (page.touch?.isTouch) return
    event.preventDefault()
    const point = this.pointOf(event)
    const place = page.view.toPage(point)
    if (!place) return
    if (onMenuPress(event)) {
      if (pressDrawings(page, place, { isFinger: false })) releaseDrawings(page, place, false)
      else page.editor.pointer.pressForMenu(place)
    }
    page.textInput.focusAsNeeded()
    const { x, y } = page.viewToPlace(point)
    page.editor.raise('zyl_onShowPopMenu', x, y)
  }

  private onWheel(event: WheelEvent): void {
    const { page } = this
    // With Ctrl, the browser would zoom the whole web page.
    event.preventDefault()
    if (event.ctrlKey || event.metaKey || this.isDown) return
    const { places, size } = page.view
    const { x, y } = normalizeWheelDelta(event, { horizontal: places.contentWidth > size.width, dominantAxis: true })
    // After scrolling, something else is under the mouse.
    if (scrollBy(page, x, y)) page.setCursor(this.cursorAt(this.pointOf(event)))
  }
}
