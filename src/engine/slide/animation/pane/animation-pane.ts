/*
 * Shows the current slide's effects as rows with time bars above a ruler, and turns presses, drags
 * and the wheel into selections, scrolling and edits of the timing. `update` reads the timing
 * again, lays out the panels and ends with `draw`, which paints from the fields that the pointer
 * handlers change. A drag in the list is kept in `drag` and reaches the timing when the pointer is
 * released; until then it is merely painted. Loading the module registers the pane, which is
 * created on request for a presentation and a parent element.
 */
import { attachPointerHandlers } from '../../../common/input/pointer-listeners'
import { CanvasScrollBar } from '../../../common/input/scroll-bar/canvas-scroll-bar'
import { changeTiming, currentTiming } from '../../model/commands/selected-effects'
import type { CPresentation } from '../../model/presentation'
import { changeEffects, placeEffects } from '../../model/timing/effect-edits'
import { setEffectDuration, withDelay, withRepeat } from '../../model/timing/effect-properties'
import { registerAnimationPane, type AnimationPane } from '../../view/bottom-panes'
import { moveAnimation, selectEffects } from '../effect-commands'
import { showEffectMarks } from '../effect-labels'
import { EffectPreview, playEffects } from '../effect-preview'
import { dragEffectBar, edgesOf, hitTestEffectBar, isSameBar, type BarHandle, type BarTimes } from './effect-bar'
import { drawEffectList, nameWidth, rowAt, rowHeight } from './effect-list'
import { getEffectTooltip, rowsOf, type EffectRow } from './effect-row'
import { buttonBox, drawButtons, isInside, PanePanel, pressButton, type PaneButton } from './pane-control'
import { TimeRuler } from './time-ruler'

const headerHeight = 24
const rulerHeight = 23
const scrollBarWidth = 14
const scrollStep = 45
const shortestThumb = 5
/** Distance, in px, that the pointer must move up or down before it drags a row. */
const leastMovement = 4

/** A press on a row of the list, and the drag that can follow. */
interface PaneDrag {
  /**
   * The row as it was at the press. Its times stay the base of the whole drag.
   */
  readonly row: EffectRow
  /**
   * Undefined if the press missed the bar's handles. The drag can then move rows instead of
   * changing times.
   */
  readonly handle: BarHandle | undefined
  readonly from: { readonly x: number; readonly y: number }
  /** The effect's times as the drag has changed them so far. */
  times: BarTimes
  /** Index of the row before which the effects will be dropped, or undefined if no row is being moved. */
  drop: number | undefined
}

/** The pane that lists the effects of the current slide with a bar for their times. */
class EffectPane implements AnimationPane {
  private readonly presentation: CPresentation
  private readonly parent: HTMLElement
  private readonly ruler = new TimeRuler()
  private readonly header: PanePanel
  private readonly list: PanePanel
  private readonly timeline: PanePanel
  private readonly scrollHolder = document.createElement('div')
  private readonly scrollBar: CanvasScrollBar
  private readonly buttons: readonly PaneButton[]
  private readonly back: readonly PaneButton[]
  private rows: readonly EffectRow[] = []
  /**
   * Slide of the last update. A different one resets both scroll positions.
   */
  private slide: CPresentation['currentSlide'] = undefined
  private scroll = 0
  private drag: PaneDrag | undefined = undefined
  /** Last horizontal position of the pointer that drags the ruler's box, in px. */
  private boxX: number | undefined = undefined

  constructor(presentation: CPresentation, parent: HTMLElement) {
    this.presentation = presentation
    this.parent = parent
    this.header = new PanePanel(parent, 'id_anim_header_canvas')
    this.list = new PanePanel(parent, 'id_anim_list_canvas')
    this.timeline = new PanePanel(parent, 'id_anim_timeline_canvas')
    this.scrollHolder.style.cssText = `position:absolute;right:0;width:${scrollBarWidth}px`
    parent.append(this.scrollHolder)
    this.scrollBar = new CanvasScrollBar(this.scrollHolder, { direction: 'vertical', showArrows: false })
    this.scrollBar.on('scrollvertical', position => {
      this.scroll = position
      this.draw()
    })
    // Evaluated when needed instead of once, because the selection changes while the buttons stay
    // the same.
    const canMove = (): boolean => this.selected.size > 0
    const move = (where: 'earlier' | 'later') => (): void => {
      if (presentation.editor) moveAnimation(presentation.editor, where)
    }
    this.buttons = [
      { sign: '▶', isEnabled: () => this.rows.length > 0, run: () => this.play() },
      { sign: '▲', isEnabled: canMove, run: move('earlier') },
      { sign: '▼', isEnabled: canMove, run: move('later') },
    ]
    const scrollBack = (): void => {
      // Goes back by half the visible time. The division by 2000 halves it and converts it to
      // seconds: with 10,000 ms visible, a start of 8 s becomes 3 s.
      this.ruler.scrollTo(this.ruler.startTime - this.ruler.toMilliseconds(this.ruler.width) / 2000)
      this.draw()
    }
    this.back = [{ sign: '◀', isEnabled: () => this.ruler.canScrollBack, run: scrollBack }]
    // These calls come last, since the handlers and the first update use the panels, buttons and
    // scroll bar created above.
    this.attach()
    showEffectMarks(presentation, true)
    this.update()
  }

  private get selected(): ReadonlySet<number> {
    return this.presentation.currentDrawings?.selectedEffects ?? new Set()
  }

  /**
   * Must run after a change of the slide, the timing or the parent's size, as `draw` alone keeps
   * the old rows and layout.
   */
  update(): void {
    const { presentation, parent, ruler } = this
    const { currentSlide } = presentation
    if (currentSlide !== this.slide) {
      this.slide = currentSlide
      ruler.scrollTo(0)
      this.scroll = 0
    }
    const timing = currentTiming(presentation)
    this.rows = timing ? rowsOf(timing) : []
    const { clientWidth: width, clientHeight: height } = parent
    // A parent 200 px high leaves 200 - 24 - 23 = 153 px. A parent lower than header and ruler
    // gives 0 instead of a negative height.
    const listHeight = Math.max(0, height - headerHeight - rulerHeight)
    ruler.width = Math.max(0, width - scrollBarWidth - nameWidth)
    // A start of 500 with length 2000 and repeat 1500 ends at 500 + 3000 = 3500. A negative repeat
    // counts by its size, and the leading 0 keeps an empty list from giving -Infinity.
    ruler.end = Math.max(
      0,
      ...this.rows.map(({ times }) => times.start + (times.length * Math.abs(times.repeat)) / 1000),
    )
    this.header.place(0, width, headerHeight)
    this.list.place(headerHeight, width - scrollBarWidth, listHeight)
    // Without effects there is no timeline.
    this.timeline.place(headerHeight + listHeight, width, this.rows.length > 0 ? rulerHeight : 0)
    Object.assign(this.scrollHolder.style, { top: `${headerHeight}px`, height: `${listHeight}px` })
    this.scrollBar.update({
      contentHeight: this.rows.length * rowHeight,
      screenHeight: listHeight,
      verticalStep: scrollStep,
      minThumbLength: shortestThumb,
    })
    // Fewer rows or a higher pane can leave the old position beyond the end. Rows of 300 px in a
    // list of 200 px allow at most 100, and rows that fit allow 0.
    this.scroll = Math.min(this.scroll, Math.max(0, this.rows.length * rowHeight - listHeight))
    this.draw()
  }

  private draw(): void {
    const { rows, ruler, selected, scroll, drag } = this
    ruler.playHead = this.findPlayHead()
    this.header.draw(context => drawButtons(context, this.buttons))
    // Set just for a drag of a bar, which is painted with the changed times although the row still
    // has the old ones.
    const dragged = drag?.handle && { id: drag.row.id, times: drag.times }
    this.list.draw(context => drawEffectList(context, rows, ruler, { selected, scroll, dragged, drop: drag?.drop }))
    this.timeline.draw(context => {
      drawButtons(context, this.back)
      ruler.draw(context, { x: nameWidth, y: 0, width: ruler.width, height: rulerHeight })
    })
  }

  // The preview

  private play(): void {
    const { page } = this.presentation.editor ?? {}
    // The callback repaints the pane, and each repaint works out the play head again.
    if (page) playEffects(page, () => this.draw())
  }

  /** Returns the horizontal position of the play head, or undefined if no preview is running. */
  private findPlayHead(): number | undefined {
    const cover = this.presentation.editor?.page?.cover
    const playing = cover instanceof EffectPreview ? cover.playing : undefined
    // The played effect may not be in the rows; then there is no play head.
    const row = playing && this.rows.find(({ id }) => id === playing.effect)
    return row && this.ruler.getPlayHeadX(playing.elapsed, row.times.earliest)
  }

  // The pointer

  private attach(): void {
    const { header, list, timeline } = this
    header.canvas.addEventListener('pointerdown', event => pressButton(this.buttons, header.pointOf(event)))
    attachPointerHandlers(
      list.canvas,
      event => this.listPressed(event),
      event => this.listMoved(event),
      () => this.listReleased(),
    )
    attachPointerHandlers(
      timeline.canvas,
      event => this.rulerPressed(event),
      event => this.rulerMoved(event),
      () => this.releaseBox(),
    )
    // A cancelled drag is dropped without saving, unlike a released one.
    list.canvas.addEventListener('pointercancel', () => this.endDrag())
    timeline.canvas.addEventListener('pointercancel', () => this.releaseBox())
    // The handler calls `preventDefault`, which browsers ignore in passive listeners.
    this.parent.addEventListener('wheel', this.turned, { passive: false })
  }

  /**
   * An arrow function in a field, so that `close` can remove the same function that `attach`
   * added. With Ctrl, each event zooms one step whatever its distance, and the browser doesn't
   * zoom the page.
   */
  private readonly turned = (event: WheelEvent): void => {
    event.preventDefault()
    if (event.ctrlKey) {
      this.ruler.zoomBy(Math.sign(event.deltaY))
      this.draw()
    } else this.scrollBar.scrollBy(event.deltaY)
  }

  private listPressed(event: PointerEvent): void {
    const point = this.list.pointOf(event)
    const row = rowAt(this.rows, point.y, this.scroll)
    if (!row) return
    // Capturing the pointer lets the drag go on outside the canvas.
    this.list.canvas.setPointerCapture(event.pointerId)
    // Comes before the check of the button, so that a press of another button selects the row too
    // but starts no drag.
    this.selectRow(row, event)
    if (event.button !== 0) return
    const handle = hitTestEffectBar(row.times, this.ruler, point.x - nameWidth)
    this.drag = { row, handle, from: point, times: row.times, drop: undefined }
  }

  /**
   * With 3 and 5 selected, a plain press on 5 leaves just 5, and a press with Ctrl or Meta leaves
   * 3. Another button on 5 changes nothing, so the selection of several rows survives it.
   */
  private selectRow({ id }: EffectRow, { button, ctrlKey, metaKey }: PointerEvent): void {
    const { presentation, selected } = this
    const { editor } = presentation
    if (!editor?.drawings || (button !== 0 && selected.has(id))) return
    const chosen = new Set(ctrlKey || metaKey ? selected : [])
    if (!chosen.delete(id)) chosen.add(id)
    selectEffects(editor.drawings, editor, chosen)
    this.draw()
  }

  private listMoved(event: PointerEvent): void {
    const { drag, ruler, rows, scroll } = this
    const point = this.list.pointOf(event)
    if (!drag) {
      this.showTooltip(point)
      return
    }
    const { handle, from, row } = drag
    if (handle) {
      // Time of the bar's right edge at the press, counted from the start of the timeline. An edge
      // at 2000 ms in a ruler scrolled to 3 s gives 5000.
      const seen = ruler.toMilliseconds(edgesOf(row.times, ruler).right) + 1000 * ruler.startTime
      // The distance is measured from the press and applied to the row's original times, so
      // rounding doesn't add up over the movements.
      drag.times = dragEffectBar(row.times, handle, ruler.toMilliseconds(point.x - from.x), seen)
      this.list.canvas.title = String(getEffectTooltip(row, drag.times, { dragged: handle }))
    } else if (drag.drop !== undefined || Math.abs(point.y - from.y) > leastMovement) {
      // Rounds to the nearest gap between rows. If rows were 20 px high, 47 px would give gap 2
      // and 51 px gap 3; `rows.length` is the gap after the last row. Once set, `drop` keeps the
      // move going even if the pointer returns to its start.
      drag.drop = Math.min(Math.max(Math.round((point.y + scroll) / rowHeight), 0), rows.length)
    }
    this.draw()
  }

  private showTooltip({ x, y }: { readonly x: number; readonly y: number }): void {
    const row = rowAt(this.rows, y, this.scroll)
    const isOnBar = row !== undefined && hitTestEffectBar(row.times, this.ruler, x - nameWidth) !== undefined
    const text = row ? getEffectTooltip(row, row.times, { isOnBar }) : ''
    this.list.canvas.title = typeof text === 'string' ? text : text.join(', ')
  }

  private listReleased(): void {
    const { drag, presentation, rows, selected } = this
    // Cleared before the timing changes, so that later repaints show no drag.
    this.drag = undefined
    const timing = currentTiming(presentation)
    if (!drag || !timing) return
    if (drag.drop !== undefined) {
      // Undefined for a drop after the last row. The move takes the whole selection, not just the
      // pressed row.
      const before = rows[drag.drop]?.id
      changeTiming(presentation, () => placeEffects(timing, selected, before))
    } else if (!isSameBar(drag.row.times, drag.times)) this.applyEffectTiming(drag)
    this.update()
  }

  private applyEffectTiming({ row, times }: PaneDrag): void {
    const { presentation } = this
    const timing = currentTiming(presentation)
    if (!timing) return
    const { start, length, repeat, earliest } = times
    changeTiming(presentation, () =>
      changeEffects(timing, new Set([row.id]), effect => {
        // Differences below 1 count as no change, so dragging one end of a bar doesn't rewrite the
        // other values. Each step works on the result of the one before. The delay is relative to
        // `earliest`: a start of 1500 with an earliest start of 1000 gives 500.
        const delayed = Math.abs(start - row.times.start) < 1 ? effect : withDelay(effect, start - earliest)
        const stretched = Math.abs(length - row.times.length) < 1 ? delayed : setEffectDuration(delayed, length)
        return Math.abs(repeat - row.times.repeat) < 1 ? stretched : withRepeat(stretched, repeat)
      }),
    )
  }

  private endDrag(): void {
    this.drag = undefined
    this.draw()
  }

  // The ruler

  private rulerPressed(event: PointerEvent): void {
    const point = this.timeline.pointOf(event)
    // The back button shares this canvas with the ruler, so it is tested first.
    if (isInside(buttonBox(0), point)) return pressButton(this.back, point)
    const x = point.x - nameWidth
    if (!this.ruler.isOnBox(x)) return
    this.timeline.canvas.setPointerCapture(event.pointerId)
    this.boxX = x
    this.ruler.box = 'pressed'
    this.draw()
  }

  private rulerMoved(event: PointerEvent): void {
    const x = this.timeline.pointOf(event).x - nameWidth
    if (this.boxX !== undefined) {
      // `dragBox` gets the distance since the last event, unlike the bars in the list. Positions
      // 10, 14 and 19 give steps of 4 and 5, which is why `boxX` must be set again after each
      // step.
      this.ruler.dragBox(x - this.boxX)
      this.boxX = x
    } else this.ruler.box = this.ruler.isOnBox(x) ? 'hovered' : 'normal'
    this.draw()
  }

  /**
   * Also serves cancelled drags: the ruler has already followed each step, so nothing is left to
   * save.
   */
  private releaseBox(): void {
    this.boxX = undefined
    this.ruler.box = 'normal'
    this.draw()
  }

  /**
   * Returns true for the keys it handles, even if there is no editor to remove anything.
   */
  keyDown({ key }: KeyboardEvent): boolean {
    const { editor } = this.presentation
    if (key !== 'Delete' && key !== 'Backspace') return false
    editor?.zyl_removeSelected()
    return true
  }

  close(): void {
    showEffectMarks(this.presentation, false)
    // The parent outlives the pane, so its listener must be removed by hand. The other listeners
    // are on canvases that leave the page with the next call.
    this.parent.removeEventListener('wheel', this.turned)
    this.parent.replaceChildren()
  }
}

registerAnimationPane((presentation, parent) => new EffectPane(presentation, parent))
