/** Slide transitions and their effects, as the screens offer them. */
import {
  c_oZylSlideTransitionTypes as types,
  type CZylSlideTransition,
  type SlideTransitionType,
  type TransitionOption,
} from '../../../../../../engine/slide/model/slide-transition'

export const transitionTypes: readonly (readonly [type: SlideTransitionType, text: string])[] = [
  [types.None, 'textNone'],
  [types.Fade, 'textFade'],
  [types.Push, 'textPush'],
  [types.Wipe, 'textWipe'],
  [types.Split, 'textSplit'],
  [types.UnCover, 'textUncover'],
  [types.Cover, 'textCover'],
  [types.Clock, 'textClock'],
  [types.Zoom, 'textZoom'],
  [types.Morph, 'textMorph'],
]

/** Text keys of all effects. The index of an effect is its value. */
const effects = [
  'textSmoothly',
  'textThroughBlack',
  'textLeft',
  'textTop',
  'textRight',
  'textBottom',
  'textTopLeft',
  'textTopRight',
  'textBottomLeft',
  'textBottomRight',
  'textVerticalIn',
  'textVerticalOut',
  'textHorizontalIn',
  'textHorizontalOut',
  'textClockwise',
  'textCounterclockwise',
  'textWedge',
  'textZoomIn',
  'textZoomOut',
  'textZoomAndTurn',
  'textByObject',
  'textByWord',
  'textByLetter',
] as const

/** Indexes of the first and last effect of each transition type. */
const slices: ReadonlyMap<number, readonly [first: number, last: number]> = new Map([
  [types.Fade, [0, 1]],
  [types.Push, [2, 5]],
  [types.Wipe, [2, 9]],
  [types.Split, [10, 13]],
  [types.UnCover, [2, 9]],
  [types.Cover, [2, 9]],
  [types.Clock, [14, 16]],
  [types.Zoom, [17, 19]],
  [types.Morph, [20, effects.length - 1]],
])

export interface TransitionEffect {
  readonly value: TransitionOption
  readonly text: string
}

export function effectsOf(type: number): readonly TransitionEffect[] {
  const [first, last] = slices.get(type) ?? [0, -1]
  return effects.slice(first, last + 1).map((text, index) => ({ text, value: (first + index) as TransitionOption }))
}

/** Default duration of a transition, in ms. */
const usualDuration = 500

type TransitionFields = Partial<Pick<CZylSlideTransition, 'type' | 'option' | 'duration'>>

/**
 * Returns the fields that change with a new transition type. If there was a transition before, its duration is kept.
 */
export function startOfType(type: SlideTransitionType, before: Readonly<CZylSlideTransition>): TransitionFields {
  const [effect] = effectsOf(type)
  if (!effect) return { type }
  const hadTime = before.type !== undefined && before.type !== types.None && (before.duration ?? 0) > 0
  return { type, option: effect.value, duration: hadTime ? before.duration : usualDuration }
}
