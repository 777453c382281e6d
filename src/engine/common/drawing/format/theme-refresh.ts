import { history } from '../../base/history/history'
import { onResetEngine } from '../../base/reset-engine'
import type { CDrawingTheme } from './theme'

/** What changed in a theme; also the type of the recalculation data that follow from it. */
export const ThemeChange = {
  /** Colours, fonts, formats or the defaults of new objects: all that can be seen. */
  Content: 1091,
  ExtraColorSchemes: 1092,
  Name: 1093,
} as const
export type ThemeChange = (typeof ThemeChange)[keyof typeof ThemeChange]

/** A document that is laid out anew when its theme changes. */
export interface ThemedDocument {
  readonly kind: 'document'
  /** Marks the whole document for recalculation. */
  recalculateAll(): void
  /** The contents that stand inside its elements. */
  getInnerContents(): Iterable<{ recalculateAll(): void }>
  clearDrawingCaches(): void
}

interface ThemeUser {
  refreshAllContents(): void
}

export interface ThemedPresentation {
  readonly kind: 'presentation'
  isThemeChanged: boolean
  /** Masters, layouts and slides that use the theme, in this order. */
  getThemeUsers(theme: CDrawingTheme): readonly ThemeUser[]
}

export type ThemeOwner = ThemedDocument | ThemedPresentation

let owner: ThemeOwner | undefined
onResetEngine(() => registerThemeOwner(undefined))

/** The page's document says that it shows themes. Until then their changes have nobody to tell. */
export function registerThemeOwner(document: ThemeOwner | undefined): void {
  owner = document
}

/** Before a layout pass: tells the document that shows the theme what a change, an undo or a redo did to it. */
export function refreshThemeOwner(theme: CDrawingTheme, change: ThemeChange): void {
  if (owner?.kind === 'document') {
    if (change === ThemeChange.Content) refreshDocument(owner)
  } else if (owner?.kind === 'presentation') {
    refreshPresentation(owner, theme, change)
  }
}

function refreshDocument(document: ThemedDocument): void {
  document.recalculateAll()
  for (const content of document.getInnerContents()) content.recalculateAll()
  document.clearDrawingCaches()
}

function refreshPresentation(presentation: ThemedPresentation, theme: CDrawingTheme, change: ThemeChange): void {
  if (change === ThemeChange.Name) {
    history.addRecalcData({ type: change })
    return
  }
  const users = presentation.getThemeUsers(theme)
  if (change === ThemeChange.ExtraColorSchemes) {
    if (users.length > 0) history.addRecalcData({ type: change, object: users })
    return
  }
  presentation.isThemeChanged = true
  for (const user of users) user.refreshAllContents()
  history.addRecalcData({ type: change, object: theme })
}

type Timer = ReturnType<typeof setTimeout> | undefined

/** Redraws the pages of slides and keeps the timers of a redraw that goes on. */
export interface SlideRedrawer {
  /** Of a redraw that has yet to begin. */
  startTimer: Timer
  backwardTimer: Timer
  forwardTimer: Timer
  redrawPage(index: number): void
}

export interface RedrawnSlide {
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
