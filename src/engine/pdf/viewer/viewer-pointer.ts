/*
 * Turns mouse, pen and wheel events on the view into text selections, object presses, tool drags,
 * link clicks and the context menu. A press decides once, in a fixed order, what the drag belongs
 * to: the text tool, an object, the hand tool, or else the text. That choice is kept in `pressed`
 * and `marking` until the press ends, and both pointer movement and scrolling pass through the
 * same drag code. Without a press, movement only updates the cursor and the hovered object.
 */
import type { Point } from '../../common/graphics/matrix-2d'
import { listenForMouse } from '../../common/input/mouse-listeners'
import { onMenuPress, onPointerDown, pointerState } from '../../common/input/pointer-state'
import { normalizeWheelDelta } from '../../common/input/wheel-delta'
import { AutoScroll, quietArea } from '../../common/page/auto-scroll'
import { scrollBy } from '../../common/page/page-scroll'
import { activateObject, blurActiveObject, hoverObject } from '../document/active-object'
import { followLink } from './viewer-touch'
import { TextToolDrag } from './text-tool'
import type { PdfViewerPage } from './viewer-page'

/** Time between two scroll steps while text is selected beyond the edge of the view, in ms. */
const scrollInterval = 20
/** Largest distance that the mouse may move during a click, in layout pixels. */
const clickReach = 3

/** Handles the mouse, pens and the wheel over the pages. Fingers are handled by the touch manager. */
export class ViewerPointer {
  private readonly page: PdfViewerPage
  private readonly autoScroll: AutoScroll
  /**
   * Set from press to release, so it also separates dragging from hovering. `isOnText` is true
   * only if neither the text tool, an object nor the hand tool took the press.
   */
  private pressed: { readonly start: Point; readonly isOnText: boolean } | undefined = undefined
  /** The current drag with a tool that marks text. */
  private marking: TextToolDrag | undefined = undefined
  private last: Point = { x: 0, y: 0 }

  constructor(page: PdfViewerPage) {
    this.page = page
    this.autoScroll = new AutoScroll(({ x, y }) => {
      const isMoved = scrollBy(page, x, y)
      // The pages moved under a resting pointer, so its last position is dragged again. This
      // extends the selection to the text that is now beneath it.
      if (isMoved) this.drag(this.last)
      return isMoved
    }, scrollInterval)
    const { view } = page.elements
    listenForMouse(view, {
      down: (event, point) => this.down(event, point),
      move: (event, point) => this.move(event, point),
      up: (_event, point) => this.up(point),
      end: () => this.end(),
      menu: (event, point) => this.openMenu(event, point),
      wheel: (event, point) => this.turnWheel(event, point),
    })
    view.addEventListener('pointerleave', () => hoverObject(page.editor.document, undefined))
  }

  private down(event: PointerEvent, start: Point): void {
    const { page } = this
    onPointerDown(event, true)
    page.textInput.focusAsNeeded()
    // With the capture, the view keeps getting the events of this pointer outside its bounds,
    // which selecting beyond the edge relies on.
    page.elements.view.setPointerCapture(event.pointerId)
    this.last = start
    page.usePageAt(start)
    const { textTool } = page.editor
    if (textTool) {
      this.marking = new TextToolDrag(page.editor, textTool, start)
      this.pressed = { start, isOnText: false }
      return
    }
    const isTaken = page.takesPress(start)
    this.pressed = { start, isOnText: !isTaken && !page.handTool }
    // An object comes before the hand tool and the text. The active object is only blurred below,
    // once it is clear that no object takes the press.
    if (isTaken) return page.pressObjects(start, false)
    blurActiveObject(page.editor.document)
    if (page.handTool) return page.handTool.begin(start)
    this.selectText(start, event.shiftKey)
  }

  /** Selects text at a point: a word with two clicks, and a line with three. */
  private selectText(point: Point, extend: boolean): void {
    const { file } = this.page.view
    const pagePoint = this.page.view.screenToPage(point)
    if (!file || !pagePoint) return
    const { page, x, y } = pagePoint
    if (pointerState.clickCount === 2) file.selectWord(page, x, y)
    else if (pointerState.clickCount === 3) file.selectLine(page, x, y)
    else file.startSelection(page, x, y, extend)
  }

  private move(event: PointerEvent, point: Point): void {
    if (!this.pressed) return this.hover(point)
    this.last = point
    this.drag(point)
    if (!this.pressed.isOnText) return
    this.autoScroll.follow(point, quietArea(event, point, this.page.view.size))
  }

  private hover(point: Point): void {
    const { view, editor } = this.page
    this.page.setCursor(this.cursorAt(point))
    hoverObject(editor.document, view.getObjectAt(point))
  }

  private cursorAt(point: Point): string {
    const { view, handTool } = this.page
    if (this.page.takesPress(point) || view.getLinkAt(point)) return 'pointer'
    return handTool ? 'grab' : 'text'
  }

  private drag(point: Point): void {
    const { page, pressed, marking } = this
    if (marking) return marking.move(point)
    if (page.handTool?.isDragging) return page.handTool.move(point)
    if (!pressed?.isOnText) return page.dragObjects(point)
    const { start } = pressed
    const distance = Math.max(Math.abs(point.x - start.x), Math.abs(point.y - start.y))
    // From (10, 10) to (13, 12) the larger difference is 3, which still counts as a click. At (14,
    // 12) it is 4, and the selection follows. After a double or triple click, dragging leaves the
    // selected word or line as it is.
    if (distance > clickReach && pointerState.clickCount <= 1) page.selectTo(point)
  }

  private up(point: Point): void {
    const { page, pressed } = this
    if (!pressed) return
    if (this.marking) {
      this.marking.end(point)
      return this.end()
    }
    const distance = Math.max(Math.abs(point.x - pressed.start.x), Math.abs(point.y - pressed.start.y))
    const link = distance <= clickReach && !page.view.file?.hasSelection ? page.view.getLinkAt(point) : undefined
    // The release stands first in the condition, so that it also happens without a link. If an
    // object used the click, the link is not followed.
    if (!page.releaseObjects(point) && link) followLink(page.view, link)
    this.end()
  }

  private end(): void {
    if (!this.pressed) return
    // Clearing `pressed` makes a second call for the same press return early.
    this.pressed = this.marking = undefined
    this.autoScroll.stop()
    this.page.handTool?.end()
  }

  private openMenu(event: MouseEvent, point: Point): void {
    if (this.page.touch?.isTouch) return
    event.preventDefault()
    if (onMenuPress(event)) this.selectForMenu(point)
    this.page.textInput.focusAsNeeded()
    const { x, y } = this.page.viewToPlace(point)
    this.page.editor.raise('zyl_onShowPopMenu', x, y)
  }

  /** Makes the object under the pointer the active one. Selected text stays selected, unless it is elsewhere. */
  private selectForMenu(point: Point): void {
    const { page } = this
    const { view, editor } = page
    const pagePoint = view.screenToPage(point)
    if (pagePoint && view.file?.isSelectedAt(pagePoint.page, pagePoint.x, pagePoint.y)) return
    const object = view.getObjectAt(point)
    if (!object) return blurActiveObject(editor.document)
    // A press would use a form field, such as a check box.
    if (object.layer === 'fields' && !object.drawing) return activateObject(editor.document, object)
    // Press and release at the same point act as a click on the object, with no drag in between.
    page.pressObjects(point, false)
    page.releaseObjects(point)
  }

  private turnWheel(event: WheelEvent, point: Point): void {
    const { page } = this
    if (page.handTool?.isDragging) return
    const { places, size } = page.view
    const { x, y } = normalizeWheelDelta(event, { horizontal: places.contentWidth > size.width, dominantAxis: true })
    if (!scrollBy(page, x, y)) return
    // The pointer rests while the pages move, so what lies under it has to be worked out again.
    if (this.pressed) this.drag(point)
    else this.hover(point)
  }
}
