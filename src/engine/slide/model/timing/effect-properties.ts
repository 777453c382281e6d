/** Reads and changes the properties of an effect that users see. */
import { CSetAnimation } from './behaviours'
import { CTimeCondition, type CTimeNodeProps, type TimeNode } from './time-node-props'
import { TimeEvent, TimeNodeType } from './timing-codes'
import { changeProps, childrenOf, propsOf, timeOf } from './tree-walks'

export type EffectStart = 'onClick' | 'withPrevious' | 'afterPrevious'

const nodeTypes: Readonly<Record<EffectStart, TimeNodeType>> = {
  onClick: TimeNodeType.clickEffect,
  withPrevious: TimeNodeType.withEffect,
  afterPrevious: TimeNodeType.afterEffect,
}
const starts = new Map(Object.entries(nodeTypes).map(([start, type]) => [type, start as EffectStart]))

export function startOf(effect: TimeNode): EffectStart | undefined {
  const { nodeType } = propsOf(effect)
  return nodeType === undefined ? undefined : starts.get(nodeType)
}

export function withStart(effect: TimeNode, start: EffectStart): TimeNode {
  const type = nodeTypes[start]
  return propsOf(effect).nodeType === type ? effect : changeProps(effect, props => (props.nodeType = type))
}

/** Returns the delay before a node begins, in ms. An indefinite delay counts as 0. */
export function delayOf(node: TimeNode): number {
  const delay = timeOf(propsOf(node).stCondLst?.[0]?.delay)
  return Number.isFinite(delay) ? delay : 0
}

export function withDelay(effect: TimeNode, delay: number): TimeNode {
  const text = String(Math.max(0, Math.round(delay)))
  return changeProps(effect, props => {
    const [first = new CTimeCondition(), ...others] = props.stCondLst ?? []
    const changed = first.copy()
    changed.delay = text
    props.stCondLst = [changed, ...others]
  })
}

/** Repeat counts of endless effects, which run until the next click or as long as the slide is shown. */
export const RepeatUntil = { nextClick: -1, endOfSlide: -2 } as const
const once = 1000
/** Value of durations and repeat counts without an end. */
const endless = 'indefinite'

/** Returns how often a node runs, in thousandths (1000 is once), or a value of `RepeatUntil`. */
export function repeatOf(node: TimeNode): number {
  const { repeatCount, endCondLst } = propsOf(node)
  if (repeatCount !== endless) return timeOf(repeatCount) || once
  const endsWithClick = endCondLst?.some(({ evt }) => evt === TimeEvent.onNext) === true
  return endsWithClick ? RepeatUntil.nextClick : RepeatUntil.endOfSlide
}

export function withRepeat(effect: TimeNode, count: number): TimeNode {
  return changeProps(effect, props => {
    const others = props.endCondLst?.filter(({ evt }) => evt !== TimeEvent.onNext) ?? []
    const isEndless = count < 0
    const untilClick = new CTimeCondition({ evt: TimeEvent.onNext, delay: '0' })
    const ends = count === RepeatUntil.nextClick ? [...others, untilClick] : others
    props.endCondLst = ends.length > 0 ? ends : undefined
    props.repeatCount = isEndless ? endless : count === once ? undefined : String(Math.round(count))
    props.repeatDur = undefined
  })
}

/** Returns the duration of one pass of a node, in ms. Children without an end are ignored. */
export function durationOf(node: TimeNode): number {
  const { dur } = propsOf(node)
  const ownDuration = timeOf(dur)
  if (dur !== undefined && Number.isFinite(ownDuration)) return ownDuration
  const ends = childrenOf(node).map(child => delayOf(child) + lengthOf(child))
  return Math.max(0, ...ends.filter(Number.isFinite))
}

/** Returns the duration of all passes of a node, in ms, or Infinity if it repeats endlessly. */
export function lengthOf(node: TimeNode): number {
  const count = repeatOf(node)
  return count < 0 ? Infinity : (durationOf(node) * count) / once
}

/** Shortest duration of an effect, in ms. */
const shortest = 10

/**
 * Sets the duration of an effect in ms, or makes it endless with a value of `RepeatUntil`. The durations and delays of
 * its children are scaled with it.
 */
export function setEffectDuration(effect: TimeNode, duration: number): TimeNode {
  if (duration < 0) return withoutEnd(effect, duration)
  const finite = hasEndlessDuration(effect) ? withRepeat(effect, once) : effect
  const old = durationOf(effect)
  const next = Math.max(duration, shortest)
  const ratio = old > 0 ? next / old : undefined
  if (ratio !== undefined && Math.abs(ratio - 1) < tolerance) return finite
  return changeProps(finite, props => {
    props.childTnLst = props.childTnLst?.map(child => {
      const { dur } = propsOf(child)
      const length = timeOf(dur)
      if (dur === undefined || (!Number.isFinite(length) && ratio !== undefined)) return child
      const stretched = changeProps(child, inner => {
        inner.dur = String(ratio === undefined ? next : Math.max(1, Math.round(length * ratio)))
      })
      const delay = delayOf(child)
      return ratio === undefined || delay === 0 ? stretched : withDelay(stretched, delay * ratio)
    })
  })
}

/** Gives an effect the duration and the repetitions of another one. */
export function withLengthOf(effect: TimeNode, other: TimeNode): TimeNode {
  const [duration, count] = [durationOf(other), repeatOf(other)]
  const stretched = duration > 0 ? setEffectDuration(effect, duration) : effect
  return hasEndlessDuration(other) ? withoutEnd(stretched, count) : withRepeat(stretched, count)
}

/**
 * Whether the duration of the effect itself is endless. An effect that is only repeated endlessly has a finite
 * duration.
 */
function hasEndlessDuration(effect: TimeNode): boolean {
  // Files of earlier versions have no `repeatDur` for this, and the duration counts as 0.
  return propsOf(effect).repeatDur === endless || (repeatOf(effect) < 0 && durationOf(effect) === 0)
}

/**
 * Lets an effect run until a moment, which is a value of `RepeatUntil`. Movements are repeated. If an effect only sets
 * a value, such as bold text, the value is kept until then.
 */
function withoutEnd(effect: TimeNode, until: number): TimeNode {
  const isStill = childrenOf(effect).every(child => child instanceof CSetAnimation)
  return changeProps(withRepeat(effect, until), props => {
    // See `hasEndlessDuration`.
    props.repeatDur = endless
    if (isStill) props.childTnLst = props.childTnLst?.map(child => changeProps(child, inner => (inner.dur = endless)))
  })
}

const tolerance = 1e-5

/** Returns the properties that two effects have in common. */
export function mergeProps(one: Readonly<CTimeNodeProps>, other: Readonly<CTimeNodeProps>): CTimeNodeProps {
  const merged = one.copy().intersect(other)
  merged.childTnLst = undefined
  return merged
}
