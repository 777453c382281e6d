import { runAction } from '../actions'
import { getMeantPages } from '../current-page'
import { pageFields } from '../page-props'
import type { CPresentation } from '../presentation'
import { Slide } from '../slide'
import { SlideAction } from '../slide-dfh'
import { CZylSlideTransition } from '../slide-transition'

/** What of a transition the screens change. */
export type TransitionFields = Partial<
  Pick<
    CZylSlideTransition,
    'type' | 'option' | 'duration' | 'advanceOnClick' | 'advanceAfterTime' | 'advanceTime' | 'further'
  >
>

function setOn(
  presentation: CPresentation,
  slides: readonly Slide[],
  next: (slide: Slide) => CZylSlideTransition,
): boolean {
  if (slides.length === 0) return false
  const set = (): void => {
    for (const slide of slides) pageFields.transition.set(slide, next(slide).share())
  }
  return runAction(presentation, SlideAction.Transition, set, { pages: slides, part: 'transition' })
}

/** The selected slides come otherwise. What is not given stays as it is on each. */
export function setTransition(presentation: CPresentation, fields: TransitionFields): boolean {
  const slides = getMeantPages(presentation).filter(page => page instanceof Slide)
  return setOn(presentation, slides, ({ transition }) => {
    const changed = Object.assign(transition.copy(), fields)
    // Kinds that this program does not know come back with the next save, until somebody chooses another one.
    if (fields.type !== undefined) changed.unread = undefined
    return changed
  })
}

/** All slides come as the current one. */
export function applyTransitionToAll(presentation: CPresentation): boolean {
  const { currentSlide, slides } = presentation
  return currentSlide ? setOn(presentation, slides, () => currentSlide.transition.copy()) : false
}
