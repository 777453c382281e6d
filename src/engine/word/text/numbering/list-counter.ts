import { levelIndexes } from '../props/levels'
import type { CListDefinition } from './list-definition'
import type { CListInstance } from './list-instance'
import { Restart } from './list-level'

/** Where a definition's levels start and when they start anew, by level. Made once for a pass over a text. */
export interface CountingRules {
  /** One less than the first numbers. */
  readonly beforeStart: readonly number[]
  readonly restart: readonly number[]
}

export function countingRules(definition: CListDefinition): CountingRules {
  const levels = levelIndexes.map(index => definition.getLevel(index))
  return {
    beforeStart: levels.map(({ Start = 1 }) => Start - 1),
    restart: levels.map(({ Restart: restart = Restart.AfterAnyHigher }) => restart),
  }
}

/**
 * How far the lists of one definition have counted behind one of their paragraphs. It is a value: counting on gives a
 * new one, so every paragraph can keep its own, and layout goes on from any of them.
 */
export interface ListCount {
  /** Of the nine levels. */
  readonly numbers: readonly number[]
  /** Of the last paragraph; -1 in front of the first. */
  readonly level: number
  /** The levels of lists whose own first number has been used. */
  readonly started: GrowingSet
}

export const nothingCounted: ListCount = { numbers: [], level: -1, started: [] }

/** Counts a paragraph of the list at this level. */
export function countLevel(before: ListCount, level: number, list: CListInstance, rules: CountingRules): ListCount {
  const { beforeStart, restart } = rules
  const isFirst = before.level < 0
  const numbers = isFirst ? beforeStart.slice() : before.numbers.slice()
  const count = (index: number): void => void (numbers[index] = (numbers[index] ?? 0) + 1)
  // Levels that were passed over on the way down have their first number.
  for (let passed = isFirst ? 0 : before.level + 1; passed < level; passed++) count(passed)
  for (let deeper = level + 1; level < before.level && deeper < numbers.length; deeper++) {
    const rule = restart[deeper] ?? Restart.AfterAnyHigher
    if (rule === Restart.AfterAnyHigher || level < rule) numbers[deeper] = beforeStart[deeper] ?? 0
  }
  count(level)

  const start = list.getOverride(level)?.Start
  let { started } = before
  if (start !== undefined) {
    const key = `${list.id}:${level}`
    if (!has(started, key)) {
      numbers[level] = start
      started = withKey(started, key)
    }
  }
  return { numbers, level, started }
}

/** A set that never changes and is cheap to enlarge: a few sets of different sizes, the largest first. */
type GrowingSet = readonly ReadonlySet<string>[]

function has(sets: GrowingSet, key: string): boolean {
  return sets.some(set => set.has(key))
}

function withKey(sets: GrowingSet, key: string): GrowingSet {
  let last = new Set([key])
  let kept = sets.length
  for (; kept > 0 && sets[kept - 1]?.size === last.size; kept--) last = new Set([...(sets[kept - 1] ?? []), ...last])
  return [...sets.slice(0, kept), last]
}
