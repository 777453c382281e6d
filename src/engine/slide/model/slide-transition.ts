import { bool, enumeration, int32, record } from '../../common/base/records/records'

/** Types of transitions to a slide. */
export const c_oZylSlideTransitionTypes = {
  None: 0,
  Fade: 1,
  Push: 2,
  Wipe: 3,
  Split: 4,
  UnCover: 5,
  Cover: 6,
  Clock: 7,
  Zoom: 8,
  Morph: 9,
} as const
export type SlideTransitionType = (typeof c_oZylSlideTransitionTypes)[keyof typeof c_oZylSlideTransitionTypes]

/** Variants of the transition types. Sides and corners name the place where the new slide becomes visible first. */
export const transitionOptions = {
  smoothly: 0,
  throughBlack: 1,
  left: 2,
  top: 3,
  right: 4,
  bottom: 5,
  topLeft: 6,
  topRight: 7,
  bottomLeft: 8,
  bottomRight: 9,
  verticalIn: 10,
  verticalOut: 11,
  horizontalIn: 12,
  horizontalOut: 13,
  clockwise: 14,
  counterclockwise: 15,
  wedge: 16,
  zoomIn: 17,
  zoomOut: 18,
  zoomAndTurn: 19,
  byObject: 20,
  byWord: 21,
  byCharacter: 22,
} as const
export type TransitionOption = (typeof transitionOptions)[keyof typeof transitionOptions]

/** The transition to a slide, and when the show goes on to the next one. Times are in ms. */
export class CZylSlideTransition extends record(
  {
    type: enumeration(c_oZylSlideTransitionTypes, int32).default(c_oZylSlideTransitionTypes.None),
    option: enumeration(transitionOptions, int32),
    duration: int32.default(500),
    advanceOnClick: bool.default(true),
    advanceAfterTime: bool.default(false),
    advanceTime: int32,
    /** Has no effect, but is stored with the other fields. */
    further: bool,
  },
  'flags',
) {}

/** The transition of a new slide. */
export const defaultTransition: Readonly<CZylSlideTransition> = new CZylSlideTransition().setDefaults().share()
