import { runAction } from '../actions'
import { pageFields } from '../page-props'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { removeEffects, type TimingChange } from '../timing/effect-edits'
import { CSlideTiming } from '../timing/timing-tree'

/** The animations of the current slide, where it has any. */
export function currentTiming({ currentSlide }: CPresentation): CSlideTiming | undefined {
  const { timing } = currentSlide?.props ?? {}
  return timing instanceof CSlideTiming ? timing : undefined
}

/** Changes the effects of the current slide as one step, and selects those that the change was about. */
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

/** False where no effect is selected, or a drawing is. */
export function removeSelectedEffects(presentation: CPresentation): boolean {
  const { currentDrawings: drawings } = presentation
  const timing = currentTiming(presentation)
  if (!drawings || !timing || drawings.selectedEffects.size === 0) return false
  if (drawings.controller.selectedDrawings.length > 0) return false
  return changeTiming(presentation, () => removeEffects(timing, drawings.selectedEffects))
}
