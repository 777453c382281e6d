/*
 * Turns pointer events on a scroll bar's canvas into scrolling: dragging the thumb, paging on the
 * track and repeated steps on the arrows. What a press has started lasts until release(), and only
 * between presses do moves update the hovered part. The bar reads `hovered` and `isDragging` back
 * while drawing, so hover() comes last in a press or a release.
 */
import { inputHooks } from '../input-hooks'
import { attachPointerHandlers, canvasPosition } from '../pointer-listeners'
import type { CanvasScrollBar } from './canvas-scroll-bar'
import { thumbStart } from './thumb-geometry'

/** Part of a scroll bar. "first" and "last" are the arrows, in their order along the bar. */
type BarPart = 'first' | 'last' | 'thumb' | 'track'

/** State of the pointer on a scroll bar. */
export interface ScrollBarPointer {
  readonly isDragging: boolean
  readonly hovered: BarPart | undefined
  release(event: PointerEvent): void
}

export function attachScrollBarPointer(bar: CanvasScrollBar): ScrollBarPointer {
  let hovered: BarPart | undefined
  /**
   * Positions of the pointer (canvas pixels) and the content when the thumb was grabbed. Undefined if it isn't dragged.
   */
  let grip: { readonly pointer: number; readonly position: number } | undefined
  let isPressed = false
  let repeat: ReturnType<typeof setTimeout> | undefined

  const pointerPosition = (event: PointerEvent) => {
    const { x, y } = canvasPosition(event, bar.canvas)
    return bar.isVertical ? y : x
  }

  function partAt(event: PointerEvent): BarPart | undefined {
    const { x, y } = canvasPosition(event, bar.canvas)
    if (x < 0 || y < 0 || x > bar.canvas.width || y > bar.canvas.height) return undefined
    const { thumb } = bar
    const position = pointerPosition(event)
    const hasArrows = thumb.lowest > 0
    if (hasArrows && position < thumb.lowest) return 'first'
    // `highest` is the furthest start of the thumb, so the last arrow begins one thumb length
    // after it.
    if (hasArrows && position >= thumb.highest + thumb.length) return 'last'
    const start = thumbStart(thumb, bar.position)
    return bar.maximum > 0 && position >= start && position < start + thumb.length ? 'thumb' : 'track'
  }

  function hover(part: BarPart | undefined): void {
    const wasThumb = hovered === 'thumb'
    hovered = part
    // Only the thumb fades. Other changes, such as reaching an arrow, need just a redraw.
    if (wasThumb !== (part === 'thumb')) bar.fade(part === 'thumb')
    else bar.draw()
  }

  function scrollRepeatedly(delta: number): void {
    const { repeatDelay, repeatInterval } = bar.settings
    const scroll = (pause: number) => {
      bar.scrollBy(delta)
      // The first scroll is immediate, the second follows after `repeatDelay`, later ones after
      // `repeatInterval`.
      repeat = setTimeout(() => scroll(repeatInterval), pause)
    }
    scroll(repeatDelay)
  }

  function down(event: PointerEvent): void {
    event.preventDefault()
    const { settings, thumb } = bar
    const part = partAt(event)
    isPressed = true
    // Moves and the release then reach the canvas even if the pointer has left it.
    bar.canvas.setPointerCapture(event.pointerId)
    inputHooks.pointerCaptured()
    bar.raise('onmousedown', event)
    if (part === 'thumb') grip = { pointer: pointerPosition(event), position: bar.position }
    else if (part === 'track') {
      const isBefore = pointerPosition(event) < thumbStart(thumb, bar.position)
      bar.scrollBy(isBefore ? -bar.viewLength : bar.viewLength)
    } else {
      const step = bar.isVertical ? settings.verticalStep : settings.horizontalStep
      scrollRepeatedly(part === 'first' ? -step : step)
    }
    hover(part)
  }

  function move(event: PointerEvent): void {
    // Measured from the grab, not from the last move, so stops at an end don't shift the thumb
    // under the pointer. Grabbed at 50 with position 200 and 4 per pixel, a pointer at 60 gives
    // 200 + 10 * 4 = 240.
    if (grip) bar.scrollTo(grip.position + (pointerPosition(event) - grip.pointer) * bar.thumb.amountPerPixel)
    else if (!isPressed) hover(partAt(event))
  }

  function release(event: PointerEvent): void {
    // The bar's onMouseUp() and `pointercancel` lead here too, so a second call for the same press
    // must do nothing.
    if (!isPressed) return
    isPressed = false
    grip = undefined
    clearTimeout(repeat)
    bar.raise('onmouseup', event)
    inputHooks.pointerReleased()
    event.preventDefault()
    hover(event.pointerType === 'touch' ? undefined : partAt(event))
  }

  attachPointerHandlers(bar.canvas, down, move, release)
  bar.canvas.addEventListener('pointercancel', release)
  bar.canvas.addEventListener('pointerleave', () => {
    if (!isPressed) hover(undefined)
  })
  return {
    // These are getters because plain properties would keep the values from the time of attaching.
    get isDragging() {
      return grip !== undefined
    },
    get hovered() {
      return hovered
    },
    release,
  }
}
