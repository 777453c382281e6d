import { openLink } from '../../common/base/links'
import { getTouchAnswers } from '../../common/drawing/control/gestures/touch-answers'
import { leaveDrawings } from '../../common/drawing/control/selection/selection'
import type { Point } from '../../common/graphics/matrix-2d'
import { CLICK_TIME, pointerState } from '../../common/input/pointer-state'
import { type FingerTrack, TouchMode } from '../../common/input/touch/gestures'
import { MobileTouchManagerBase } from '../../common/input/touch/mobile-touch-manager'
import {
  type DocumentRect,
  type MenuPlace,
  menuPlaceWithin,
  MobileTouchDelegateBase,
  type SelectionBounds,
  TouchMenuKind,
} from '../../common/input/touch/touch-delegate'
import type { ScrollerOptions, ScrollerState } from '../../common/input/touch/touch-scroller'
import type { PinchZoom } from '../../common/page/pinch-zoom'
import type { TurnedRect } from '../../common/page/selected-text'
import {
  dragTextEnd,
  isOnSelectedText,
  isTapOnCaret,
  selectedTextEnds,
  textCaret,
  textCaretRect,
} from '../../common/page/text-ends'
import { maxZoom, minZoom } from '../../common/page/zoom-limits'
import { linkAt } from '../model/commands/slide-pointer'
import { drawingsOn, type SlideDrawings } from '../model/slide-drawings'
import { pressComment } from './comment-press'
import type { NotesView } from './notes-view'
import type { SlideStage } from './slide-stage'
import { turnAfter } from './slide-turning'
import type { SlideView } from './slide-view'
import { pinchZoomOf } from './slide-zoom'
import { fingerTrackAt, type StageDrag } from './stage-press'

/** Handles touches on a page. Points are in layout pixels of its view. */
abstract class StageTouchDelegate extends MobileTouchDelegateBase {
  protected readonly stage: SlideStage
  protected drag: StageDrag | undefined = undefined
  private dragHandle: ((point: Point) => void) | undefined = undefined
  private lastPoint: Point = { x: 0, y: 0 }
  private isTap = false
  /** Position of the caret before a tap. Undefined if the text didn't have the focus. */
  private caretBefore: TurnedRect | undefined = undefined
  private menuWait: ReturnType<typeof setTimeout> | undefined = undefined

  constructor(stage: SlideStage) {
    super()
    this.stage = stage
  }

  protected abstract get manager(): MobileTouchManagerBase | undefined

  protected get mode(): TouchMode {
    return this.manager?.mode ?? TouchMode.None
  }

  private get isFingerDown(): boolean {
    return this.manager !== undefined && this.manager.activePointers.size > 0
  }

  protected get drawings(): SlideDrawings | undefined {
    const { page, host } = this.stage
    return page && page === host.editor.presentation.editedPage ? drawingsOn(page) : undefined
  }

  override pointerDown(_event: PointerEvent, point: Point): void {
    this.lastPoint = point
    clearTimeout(this.menuWait)
    const isResting = this.mode === TouchMode.LongPressDrag
    const isOnTrack = this.mode === TouchMode.DrawingTrack
    this.isTap = !isResting
    this.caretBefore = this.isTap && !isOnTrack && this.stage.host.textInput.hasFocus ? this.caret : undefined
    this.drag = this.stage.press(point, {
      isFinger: true,
      isResting,
      isOnTrack,
      presses: pointerState.clickCount,
    })
  }

  override pointerMove(_event: PointerEvent, point: Point): void {
    this.lastPoint = point
    this.drag?.move(point)
  }

  override pointerUp(_event: PointerEvent, point: Point): void {
    const { drag } = this
    this.lastPoint = point
    this.drag = undefined
    drag?.end(point)
    if (!drag) return
    const isOnCaret = isTapOnCaret(point, this.stage, this.caretBefore, this.caret)
    const { caretOnPage } = this.stage
    if (caretOnPage) this.stage.scrollTo(caretOnPage)
    if (!this.isTap || this.manager?.gesture?.isMoved) return
    if (isOnCaret) this.manager?.showMenu()
    else this.showMenuSoon()
  }

  private get caret(): TurnedRect | undefined {
    return this.drawings && textCaret(this.drawings.controller)
  }

  /**
   * Opens the context menu for the selection, unless another tap follows.
   * That tap would select more text, or begin to edit the text of a drawing.
   */
  protected showMenuSoon(): void {
    clearTimeout(this.menuWait)
    this.menuWait = setTimeout(() => {
      const isOnComment = this.stage.host.editor.zyl_getCommentsHere().length > 0
      if (this.isFingerDown || (!isOnComment && !this.hasSelection() && !this.getSelectedObject())) return
      this.manager?.showMenu()
    }, CLICK_TIME)
  }

  override pointerCancel(): void {
    this.drag?.cancel()
    this.drag = undefined
  }

  // Selected text

  override grabHandle(handle: 'start' | 'end'): void {
    const { drawings } = this
    this.dragHandle = drawings && dragTextEnd(drawings.controller, handle)
  }

  override moveHandle(point: Point): void {
    this.dragHandle?.(point)
  }

  override hasSelection(): boolean {
    return this.getSelectionBounds() !== undefined
  }

  /** Ends of the selected text, in layout pixels of the view. */
  override getSelectionBounds(): SelectionBounds | undefined {
    return this.drawings && selectedTextEnds(this.drawings.controller)
  }

  override getCaret(): DocumentRect | undefined {
    return this.drawings && textCaretRect(this.drawings.controller)
  }

  override getSelectedObject(): ReturnType<MobileTouchDelegateBase['getSelectedObject']> {
    const box = this.drawings && getTouchAnswers(this.drawings.controller).object
    if (!box) return undefined
    const [from, to] = [
      this.stage.toScreen({ x: box.left, y: box.top }),
      this.stage.toScreen({ x: box.right, y: box.bottom }),
    ]
    return { left: from.x, top: from.y, right: to.x, bottom: to.y, page: 0 }
  }

  /**
   * Returns a point within the view, relative to the element with all views.
   * Without a selection or caret, it is the point that was last touched.
   */
  override getContextMenuPosition(): MenuPlace {
    const found = super.getContextMenuPosition()
    const touched = { ...this.lastPoint, height: 0, kind: TouchMenuKind.Cursor }
    const place = menuPlaceWithin(found.kind === TouchMenuKind.None ? touched : found, this.stage.size)
    return { ...place, ...this.stage.host.viewToPlace(this.stage.view, place) }
  }

  override scrollByOffset({ x, y }: ScrollerState): void {
    const { from } = this.stage.place
    this.stage.scrollPage({ x: from.x - x, y: from.y - y }, { isPulled: true })
    // The scroller mostly calls this in a frame. Drawing in the same frame follows the finger sooner.
    this.stage.host.frames.flush()
  }
}

/** Handles touches on the slide. */
class SlideTouchDelegate extends StageTouchDelegate {
  declare protected readonly stage: SlideView
  private readonly pinch: PinchZoom
  private isReading = false

  constructor(stage: SlideView) {
    super(stage)
    this.pinch = pinchZoomOf(stage)
  }

  protected get manager(): MobileTouchManagerBase | undefined {
    return this.stage.host.touch
  }

  override pointerDown(event: PointerEvent, point: Point): void {
    const { stage, mode } = this
    const isTap = mode !== TouchMode.LongPressDrag && mode !== TouchMode.DrawingTrack
    if (mode === TouchMode.EdgeTrack) this.drag = stage.tableHandles
    else if (isTap && pointerState.clickCount === 1 && !stage.host.editor.permits('edit')) this.isReading = true
    else if (!isTap || !stage.offers.press(point)) super.pointerDown(event, point)
  }

  /** In read-only mode a single tap opens comments, links and the menu of selected text. Elsewhere it only deselects. */
  override pointerUp(event: PointerEvent, point: Point): void {
    const { tableHandles } = this.stage
    if (this.drag === tableHandles && tableHandles.letTapThrough(point)) this.pointerDown(event, point)
    if (!this.isReading) return super.pointerUp(event, point)
    this.isReading = false
    if (pressComment(this.stage, point, { isFinger: true })) return this.showMenuSoon()
    const { controller } = this.drawings ?? {}
    if (controller && isOnSelectedText(controller, point)) return this.manager?.showMenu()
    if (controller) leaveDrawings(controller)
    const { presentation } = this.stage.host.editor
    const link = linkAt(presentation, this.stage.toPage(point))
    if (link) openLink(link)
  }

  override getZoom(): number {
    return this.stage.zoom
  }

  override setZoom(zoom: number, from: Point, to: Point): void {
    this.pinch.move(zoom, from, to)
    this.stage.host.frames.flush()
  }

  /** Called when the last finger has been lifted. */
  gestureEnded(): void {
    this.pinch.finish()
    this.stage.mark('scroll')
  }
}

/** Handles touches on the notes, which are one text and nothing else. */
class NotesTouchDelegate extends StageTouchDelegate {
  declare protected readonly stage: NotesView

  protected get manager(): MobileTouchManagerBase | undefined {
    return this.stage.host.notesTouch
  }
}

/** Scrolls a page with a finger, and passes other touches to a delegate. */
export class StageTouchManager extends MobileTouchManagerBase {
  protected readonly stage: SlideStage

  constructor(stage: SlideStage, delegate: MobileTouchDelegateBase, options: Omit<ScrollerOptions, 'id'>) {
    const { editor, textInput } = stage.host
    super({ delegate, editor, textInput, checkPointers: true })
    this.stage = stage
    this.attach(stage.touchArea, { scrollBars: true, shrinkMode: 'scale', ...options })
  }

  /**
   * Gives the scroller the range of the page. It also gets the current position, unless it is moving the page itself.
   */
  followPage(): void {
    const { scroller, stage } = this
    if (!scroller) return
    const { place, size, scroll } = stage
    const { from, to } = place
    scroller.setSizes(size, { width: size.width + to.x - from.x, height: size.height + to.y - from.y })
    if (this.mode !== TouchMode.None || scroller.isMoving()) return
    scroller.setOffset(from.x - scroll.x, from.y - scroll.y)
  }
}

export class NotesTouchManager extends StageTouchManager {
  constructor(stage: NotesView) {
    super(stage, new NotesTouchDelegate(stage), {})
  }
}

/** Scrolls and zooms the slide with fingers, and leads to other slides. */
export class SlideTouchManager extends StageTouchManager {
  declare readonly delegate: SlideTouchDelegate
  declare protected readonly stage: SlideView
  override minZoom: number = minZoom
  override maxZoom: number = maxZoom

  constructor(stage: SlideView) {
    super(stage, new SlideTouchDelegate(stage), {
      horizontal: true,
      pullsAside: true,
      released: release => {
        const turn = turnAfter(release, stage.host.isRightToLeft)
        if (turn) stage.host.turnSlide(turn)
      },
    })
    const end = (event: PointerEvent): void => {
      if (event.pointerType === 'touch' && this.activePointers.size === 0) this.delegate.gestureEnded()
    }
    stage.touchArea.addEventListener('pointerup', end)
    stage.touchArea.addEventListener('pointercancel', end)
  }

  /** Stops the slide at its current position. */
  stopScroller(): void {
    const { place, scroll } = this.stage
    this.scroller?.setOffset(place.from.x - scroll.x, place.from.y - scroll.y)
  }

  override isDrawingToolInUse(): boolean {
    const { page } = this.stage
    return page !== undefined && !drawingsOn(page).controller.isIdle
  }

  override hitDrawingTrack(): FingerTrack | undefined {
    return this.stage.offers.isAt(this.lastPoint) ? undefined : fingerTrackAt(this.stage, this.lastPoint)
  }

  /** Whether the finger has hit one of the dots beside a table. */
  override hitSelectionEdge(): boolean {
    return this.stage.tableHandles.startDrag(this.lastPoint, 'finger')
  }

  override isEdgeDragged(): boolean {
    return this.stage.tableHandles.isDraggedTo(this.lastPoint)
  }
}
