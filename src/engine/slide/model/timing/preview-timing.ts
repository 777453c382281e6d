import {
  durationOf,
  repeatOf,
  RepeatUntil,
  setEffectDuration,
  startOf,
  withRepeat,
  withStart,
} from './effect-properties'
import { rebuildSequences, renumber, sequencesOf } from './sequences'
import { CTimeCondition, type TimeNode } from './time-node-props'
import { TimeEvent } from './timing-codes'
import { CSlideTiming, CTimingTree } from './timing-tree'
import { changeProps, propsOf } from './tree-walks'

const once = 1000
const tooShort = 50
const usualDuration = 750
const endlessDuration = 1000

interface PreviewTiming {
  readonly timing: CSlideTiming
  /** Ids of the original effects by the ids of their copies. */
  readonly sources: ReadonlyMap<number, number>
}

/**
 * Builds a timing that plays only the chosen effects, without clicks and each with an end.
 * With `keepsTimes`, the effects keep their own start and duration.
 * Returns undefined if there is nothing to play.
 */
export function buildPreviewTiming(
  timing: CSlideTiming,
  chosen: ReadonlySet<number>,
  keepsTimes = false,
): PreviewTiming | undefined {
  const isChosen = (effect: TimeNode): boolean => chosen.has(propsOf(effect).id ?? 0)
  const sequences = sequencesOf(timing.root)
  const effects = sequences.flatMap(list => list.effects).filter(isChosen)
  if (effects.length === 0) return undefined
  const main = sequences.find(({ trigger }) => trigger === undefined)?.effects ?? []
  const copies = keepsTimes
    ? effects
    : effects.map((effect, index) => {
        const count = repeatOf(effect)
        const among = count === RepeatUntil.nextClick ? effects : main
        const stop = count < 0 ? findStop(effect, count, among) : undefined
        return forPreview(effect, index, effects.length > 1 && stop && isChosen(stop) ? stop : undefined)
      })
  const { nodes, ids } = renumber([rebuildSequences(undefined, [{ effects: copies }])])
  const sources = new Map([...ids].map(([source, copy]) => [copy, source]))
  return { timing: new CSlideTiming(new CTimingTree({ tnLst: nodes })), sources }
}

/**
 * Returns the effect at which an endless effect stops. An effect that lasts until the next click stops at the next one
 * that starts with a click, and others stop at the last effect. Returns undefined if there is no other effect to stop
 * it.
 */
function findStop(effect: TimeNode, count: number, among: readonly TimeNode[]): TimeNode | undefined {
  const index = among.indexOf(effect)
  const stop =
    count === RepeatUntil.nextClick
      ? among.find((other, position) => position > index && startOf(other) === 'onClick')
      : among.at(-1)
  return stop === effect ? undefined : stop
}

function forPreview(effect: TimeNode, index: number, stop: TimeNode | undefined): TimeNode {
  let copy = startOf(effect) === 'onClick' ? withStart(effect, index === 0 ? 'withPrevious' : 'afterPrevious') : effect
  const isEndless = repeatOf(copy) < 0
  const duration = durationOf(copy)
  if (isEndless && duration === 0) copy = setEffectDuration(copy, endlessDuration)
  else if (duration < tooShort) copy = setEffectDuration(copy, usualDuration)
  if (!isEndless) return copy
  if (!stop) return withRepeat(copy, once)
  const end = new CTimeCondition({ evt: TimeEvent.onEnd, delay: '0', tn: propsOf(stop).id })
  return changeProps(withRepeat(copy, RepeatUntil.endOfSlide), props => (props.endCondLst = [end]))
}
