import { runAction } from '../actions'
import { getTargetPages } from '../current-page'
import { pageFields } from '../page-props'
import type { CPresentation } from '../presentation'
import { Slide } from '../slide'
import { SlideAction } from '../slide-dfh'
import { CZylSlideTransition } from '../slide-transition'

/** The fields of a transition that screens can change. */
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

/** Changes the transition of the selected slides. Fields that are left out keep their values on each slide. */
export function setTransition(presentation: CPresentation, fields: TransitionFields): boolean {
  const slides = getTargetPages(presentation).filter(page => page instanceof Slide)
  return setOn(presentation, slides, ({ transition }) => {
    const changed = Object.assign(transition.copy(), fields)
    // A transition type that this program does not know is kept in the file until the user chooses another type.
    if (fields.type !== undefined) changed.unread = undefined
    return changed
  })
}

/** Gives all slides the transition of the current one. */
export function applyTransitionToAll(presentation: CPresentation): boolean {
  const { currentSlide, slides } = presentation
  return currentSlide ? setOn(presentation, slides, () => currentSlide.transition.copy()) : false
}
