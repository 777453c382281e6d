import type { Point } from '../../common/graphics/matrix-2d'
import { inputHooks } from '../../common/input/input-hooks'
import { listenForMouse } from '../../common/input/mouse-listeners'
import { onMenuPress, onPointerDown, pointerState } from '../../common/input/pointer-state'
import { normalizeWheelDelta } from '../../common/input/wheel-delta'
import { AutoScroll, quietArea } from '../../common/page/auto-scroll'
import { scrollBy } from '../../common/page/page-scroll'
import type { PagePoint } from '../../common/page/view-port'
import { kindOfControl } from '../controls/control-settings'
import type { CInlineContentControl } from '../controls/inline-control'
import { hasSelection } from '../document/selected-texts'
import { isInDrawing } from './control-marks'
import { cancelDrawingPress, dragDrawings, drawingCursorAt, pressDrawings, releaseDrawings } from './drawing-pointer'
import type { WordEditorPage } from './word-editor-page'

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
    listenForMouse(page.elements.view, {
      down: (event, point) => this.down(event, point),
      move: (event, point) => this.move(event, point),
      up: (_event, point) => this.up(point),
      end: () => this.isDown && this.end(),
      menu: (event, point) => this.openMenu(event, point),
      wheel: (event, point) => this.turnWheel(event, point),
    })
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

  private down(event: PointerEvent, point: Point): void {
    const { page } = this
    // If the button is already down, its last release was lost.
    if (this.isDown) this.end()
    onPointerDown(event, true)
    const place = page.view.toPage(point)
    if (!place || page.marks.press(point)) return
    this.isDown = true
    this.last = this.start = point
    page.editor.pointer.approach(place)
    const isSingle = pointerState.clickCount === 1 && page.editor.permits('fillForm')
    this.clicked = isSingle ? page.marks.controls.editableAt(place) : undefined
    page.elements.view.setPointerCapture(event.pointerId)
    if (page.handTool && this.canDragPages(place)) return page.handTool.begin(point)
    this.isOnTable = page.tableHandles.startDrag(point, 'mouse')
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

  private move(event: PointerEvent, point: Point): void {
    if (!this.isDown) return this.page.setCursor(this.cursorAt(point))
    this.last = point
    this.drag(point)
    if (this.page.handTool?.isDragging) return
    this.autoScroll.follow(point, quietArea(event, point, this.page.view.size))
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

  private up(point: Point): void {
    const { controls } = this.page.marks
    controls.release()
    if (!this.isDown) return
    this.end()
    const isClick = Math.abs(point.x - this.start.x) + Math.abs(point.y - this.start.y) < clickReach
    if (this.clicked && isClick) controls.tap(this.clicked, point)
    this.clicked = undefined
    this.page.textInput.focusAsNeeded()
    inputHooks.clicked(hasSelection(this.page.editor.document))
  }

  /** Opens the context menu for what is under the pointer. If it isn't selected, the cursor moves there first. */
  private openMenu(event: MouseEvent, point: Point): void {
    const { page } = this
    if (page.touch?.isTouch) return
    event.preventDefault()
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

  private turnWheel(event: WheelEvent, point: Point): void {
    const { page } = this
    if (this.isDown) return
    const { places, size } = page.view
    const { x, y } = normalizeWheelDelta(event, { horizontal: places.contentWidth > size.width, dominantAxis: true })
    // After scrolling, something else is under the mouse.
    if (scrollBy(page, x, y)) page.setCursor(this.cursorAt(point))
  }
}
