type Timer = ReturnType<typeof setTimeout> | undefined

/** Redraws the pages of slides and keeps the timers of a redraw that goes on. */
export interface SlideRedrawer {
  /** Of a redraw that has yet to begin. */
  startTimer: Timer
  backwardTimer: Timer
  forwardTimer: Timer
  redrawPage(index: number): void
}

interface RedrawnSlide {
  recalculateIfNeeded(): void
}

const redrawInterval = 30

/**
 * Recalculates and redraws the slides outward from the one at `start`, every 30 ms one in each direction. `order` has
 * their ids; a slide that is gone is passed over. Stops a redraw that still goes on or waits.
 */
export function refreshSlidesProgressively(
  redrawer: SlideRedrawer,
  order: readonly string[],
  start: number,
  slides: ReadonlyMap<string, RedrawnSlide>,
): void {
  const redraw = (index: number): void => {
    const slide = slides.get(order[index] ?? '')
    if (slide === undefined) return
    slide.recalculateIfNeeded()
    redrawer.redrawPage(index)
  }
  const goOn = (timer: 'backwardTimer' | 'forwardTimer', index: number, step: number): void => {
    const next = index + step
    redrawer[timer] = undefined
    if (next < 0 || next >= order.length) return
    redrawer[timer] = setTimeout(() => {
      redraw(next)
      goOn(timer, next, step)
    }, redrawInterval)
  }

  clearTimeout(redrawer.startTimer)
  redrawer.startTimer = undefined
  clearTimeout(redrawer.backwardTimer)
  clearTimeout(redrawer.forwardTimer)
  redraw(start)
  goOn('backwardTimer', start, -1)
  goOn('forwardTimer', start, 1)
}
