/*
 * Converts a slide transition to a plain object and back, with the timing as direct members. The
 * effect goes through the name and attributes of its file element in both directions.
 */
import { bool, int32, type Kind } from '../../base/records/records'
import { findTransition, transitionElement } from '../../binary/slide/transition-record'
import { c_oZylSlideTransitionTypes, CZylSlideTransition } from '../../../slide/model/slide-transition'
import { isObject, jsonValue, asText } from '../json-forms'

/** JSON format of a slide transition. The effect has the name and the attributes of its element in files. */
export const transition: Kind<CZylSlideTransition> = jsonValue<CZylSlideTransition>(
  slideTransition => {
    // The presence of `advTm` also stands for `advanceAfterTime` when reading. The default of 0
    // therefore keeps the flag if no time is set.
    const { type, duration, advanceOnClick, advanceAfterTime, advanceTime = 0 } = slideTransition
    const element = type === c_oZylSlideTransitionTypes.None ? undefined : transitionElement(slideTransition)
    return {
      advClick: advanceOnClick,
      advTm: advanceAfterTime ? advanceTime : undefined,
      dur: duration,
      effect: element && { name: element.name, ...element.attributes },
    }
  },
  plain => {
    if (!isObject(plain)) return undefined
    const { name, ...attributes } = isObject(plain.effect) ? plain.effect : {}
    // `findTransition` gets a map of texts, so attributes with other values are dropped.
    const textAttributes = Object.entries(attributes).flatMap(([key, value]) =>
      typeof value === 'string' ? [[key, value] as const] : [],
    )
    // If no transition is found, `type` and `option` stay undefined.
    const { type, option } = findTransition(asText(name) ?? '', new Map(textAttributes)) ?? {}
    const advanceTime = int32.fromPlain(plain.advTm)
    return new CZylSlideTransition({
      type,
      option,
      duration: int32.fromPlain(plain.dur),
      advanceOnClick: bool.fromPlain(plain.advClick),
      advanceAfterTime: advanceTime === undefined ? undefined : true,
      advanceTime,
    })
  },
)
