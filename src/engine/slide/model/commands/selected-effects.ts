import { runAction } from '../actions'
import { pageFields } from '../page-props'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { removeEffects, type TimingChange } from '../timing/effect-edits'
import { CSlideTiming } from '../timing/timing-tree'

/** Returns the animations of the current slide, or undefined if it has none. */
export function currentTiming({ currentSlide }: CPresentation): CSlideTiming | undefined {
  const { timing } = currentSlide?.props ?? {}
  return timing instanceof CSlideTiming ? timing : undefined
}

/**
 * Changes the effects of the current slide in one undo step and selects the changed effects. Returns whether anything
 * has changed.
 */
export function changeTiming(presentation: CPresentation, change: () => TimingChange | undefined): boolean {
  const { currentSlide: slide, currentDrawings: drawings } = presentation
  if (!slide || presentation.isMasterView) return false
  let hasChanged = false
  const step = (): void => {
    const { timing, effects } = change() ?? {}
    if (!effects || timing === slide.props.timing) return
    pageFields.timing.set(slide, timing)
    if (drawings?.slidePage === slide) drawings.selectedEffects = effects
    hasChanged = true
  }
  return runAction(presentation, SlideAction.Animation, step, { pages: [slide], part: 'timing' }) && hasChanged
}

/** Removes the selected effects. Returns false if none is selected, or if a drawing is selected. */
export function removeSelectedEffects(presentation: CPresentation): boolean {
  const { currentDrawings: drawings } = presentation
  const timing = currentTiming(presentation)
  if (!drawings || !timing || drawings.selectedEffects.size === 0) return false
  if (drawings.controller.selectedDrawings.length > 0) return false
  return changeTiming(presentation, () => removeEffects(timing, drawings.selectedEffects))
}
