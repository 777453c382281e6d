import { timeOf } from '../model/timing/tree-walks'
import type { RunningNode } from './running-node'

const tolerance = 1e-5

/**
 * Applies a time filter such as "0,0;0.5,1;1,0", a list of "time,value" pairs, to the progress. Returns undefined if
 * the filter is invalid or ends before `progress`.
 */
export function filterTime(filter: string, progress: number): number | undefined {
  let before: readonly [number, number] | undefined
  for (const pair of filter.split(';')) {
    const parts = pair.split(',')
    const [time = NaN, value = NaN] = parts.map(part => (part.trim() === '' ? NaN : Number(part)))
    if (parts.length !== 2 || !Number.isFinite(time + value)) return undefined
    if (Math.abs(progress - time) < tolerance) return value
    if (progress < time) {
      if (!before) return progress
      const [fromTime, fromValue] = before
      return fromValue + ((value - fromValue) * (progress - fromTime)) / (time - fromTime)
    }
    before = [time, value]
  }
  return undefined
}

/**
 * Returns how far a behaviour is in its current pass, from 0 to 1. `offset` says how much later its target begins than
 * the node itself, in ms.
 */
export function getProgress(node: RunningNode, time: number, offset = 0): number {
  const { props, effect, state, begin, count } = node
  const reverses = props.autoRev === true || effect?.props.autoRev === true
  const duration = timeOf(props.dur)
  const passed = time - begin - offset
  const isOver = duration < Infinity && passed >= duration * count - tolerance
  if (node.isRewound) return 0
  if (isOver || state === 'ended') return bend(node, reverses ? 0 : partOfLastPass(count))
  if (!(passed > 0) || !(duration > 0) || duration === Infinity) return bend(node, 0)
  const progress = (passed / duration) % 1
  return bend(node, reverses ? (progress <= 0.5 ? 2 * progress : 2 * (1 - progress)) : progress)
}

/** Returns where the last pass stops: 0.5 for a count of 2.5, 1 for a whole count. */
function partOfLastPass(count: number): number {
  const rest = count % 1
  return Number.isFinite(rest) && rest > tolerance ? rest : 1
}

function bend({ props: { tmFilter, spd } }: RunningNode, progress: number): number {
  const filtered = tmFilter ? filterTime(tmFilter, progress) : undefined
  return filtered ?? (spd !== undefined && spd < 0 ? 1 - progress : progress)
}
