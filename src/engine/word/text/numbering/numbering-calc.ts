import type { CListRef } from '../props/list-ref'
import { c_oZylRevisionsMove, ReviewType, type CReviewInfo } from '../props/review-info'
import type { CListDefinition } from './list-definition'
import type { CNumberingTable } from './numbering-table'
import { levelIndexes } from '../props/levels'
import type { CListInstance } from './list-instance'
import { Restart } from './list-level'

/** The properties of a paragraph that determine its number. */
export interface NumberedParagraph {
  /** The list of the paragraph, set directly or by its style. */
  readonly numPr: Readonly<CListRef> | undefined
  /** The list before a tracked change of the paragraph's formatting. Without such a change, it is `numPr`. */
  readonly numPrBefore: Readonly<CListRef> | undefined
  /** How the paragraph was added or removed while changes were tracked. Undefined if it was neither. */
  readonly reviewInfo: Readonly<CReviewInfo> | undefined
  /** Whether the paragraph only ends a section. Such a paragraph has no marker. */
  readonly isEmptySectionEnd: boolean
}

/** Count of one list definition after a paragraph. */
interface ListState {
  readonly definition: CListDefinition
  /** Count with the tracked changes, as the markers show it. */
  readonly current: ListCount
  /** Count without the tracked changes. */
  readonly previous: ListCount
}

/** The numbers in a paragraph's marker. */
export interface MarkerNumbers {
  /** Numbers of the nine levels, or undefined if the paragraph has no marker. */
  readonly current: readonly number[] | undefined
  /** Numbers of the nine levels before the tracked changes, or undefined if the paragraph had no marker then. */
  readonly previous: readonly number[] | undefined
}

export interface ParagraphNumbers extends MarkerNumbers {
  /**
   * Counts from which the numbering can continue later. There are two if a tracked change has moved the paragraph to
   * another list.
   */
  readonly states: readonly ListState[]
}

export function haveSameNumbers(a: MarkerNumbers | undefined, b: MarkerNumbers | undefined): boolean {
  return a?.current?.join() === b?.current?.join() && a?.previous?.join() === b?.previous?.join()
}

/** Numbers all lists of a text in one pass over its paragraphs. */
export class CListNumberingCalc {
  private readonly table: CNumberingTable
  private readonly states = new Map<CListDefinition, ListState>()
  private readonly rules = new Map<CListDefinition, CountingRules>()

  constructor(table: CNumberingTable) {
    this.table = table
  }

  /**
   * Continues after a paragraph that has been numbered before. This applies only to the definition of its list; other
   * definitions need the last paragraph of their own lists.
   */
  goOnFrom({ states }: ParagraphNumbers): void {
    for (const state of states) this.states.set(state.definition, state)
  }

  /**
   * Numbers the next paragraph. Paragraphs have to be passed in their order. Returns undefined for a paragraph that has
   * no number now and had none before the tracked changes.
   */
  processParagraph(paragraph: NumberedParagraph): ParagraphNumbers | undefined {
    const { numPr, numPrBefore, reviewInfo, isEmptySectionEnd } = paragraph
    const isRemoved = reviewInfo?.Type === ReviewType.Removed
    const isMoved = (reviewInfo?.MoveType ?? c_oZylRevisionsMove.NoMove) !== c_oZylRevisionsMove.NoMove
    const inCurrent = !isRemoved
    const inPrevious = isRemoved ? !isMoved : reviewInfo?.Type !== ReviewType.Added
    if (isEmptySectionEnd || (!inCurrent && !inPrevious)) return undefined
    if (numPr === numPrBefore) {
      const state = this.count(numPr, { inCurrent, inPrevious })
      return state && numbersOf(inCurrent ? state : undefined, inPrevious ? state : undefined)
    }
    const current = inCurrent ? this.count(numPr, { inCurrent }) : undefined
    const previous = inPrevious ? this.count(numPrBefore, { inPrevious }) : undefined
    return numbersOf(current, previous)
  }

  private count(
    reference: Readonly<CListRef> | undefined,
    { inCurrent = false, inPrevious = false },
  ): ListState | undefined {
    const list = this.table.findList(reference)
    const definition = list?.definition
    if (!list || !definition) return undefined
    const { Lvl: level = 0 } = reference ?? {}
    const before = this.states.get(definition) ?? { definition, current: nothingCounted, previous: nothingCounted }
    const countOn = (count: ListCount): ListCount => countLevel(count, level, list, this.rulesOf(definition))
    let { current, previous } = before
    if (inCurrent) current = countOn(current)
    // Both counts are the same as long as no paragraph was added or removed.
    if (inPrevious) previous = inCurrent && previous === before.current ? current : countOn(previous)
    const state = { definition, current, previous }
    this.states.set(definition, state)
    return state
  }

  private rulesOf(definition: CListDefinition): CountingRules {
    let rules = this.rules.get(definition)
    if (!rules) this.rules.set(definition, (rules = countingRules(definition)))
    return rules
  }
}

function numbersOf(current: ListState | undefined, previous: ListState | undefined): ParagraphNumbers | undefined {
  const last = previous ?? current
  if (!last) return undefined
  const isOther = current !== undefined && current.definition !== last.definition
  return {
    current: current?.current.numbers,
    previous: previous?.previous.numbers,
    states: isOther ? [current, last] : [last],
  }
}

/** First numbers and restart rules of a definition's levels, by level index. Created once for each pass over a text. */
interface CountingRules {
  /** First numbers of the levels, minus 1. */
  readonly beforeStart: readonly number[]
  readonly restart: readonly number[]
}

function countingRules(definition: CListDefinition): CountingRules {
  const levels = levelIndexes.map(index => definition.getLevel(index))
  return {
    beforeStart: levels.map(({ Start = 1 }) => Start - 1),
    restart: levels.map(({ Restart: restart = Restart.AfterAnyHigher }) => restart),
  }
}

/**
 * Count of all lists of one definition after one of their paragraphs. The object never changes, so every paragraph can
 * keep its own, and layout can continue from any of them.
 */
interface ListCount {
  /** Numbers of the nine levels. */
  readonly numbers: readonly number[]
  /** Level of the last paragraph, or -1 before the first one. */
  readonly level: number
  /** Keys of the list levels whose own first number has been used, in the form "list id:level". */
  readonly started: GrowingSet
}

const nothingCounted: ListCount = { numbers: [], level: -1, started: [] }

/** Returns the count after the next paragraph, which is in the list at this level. */
function countLevel(before: ListCount, level: number, list: CListInstance, rules: CountingRules): ListCount {
  const { beforeStart, restart } = rules
  const isFirst = before.level < 0
  const numbers = isFirst ? beforeStart.slice() : before.numbers.slice()
  const count = (index: number): void => void (numbers[index] = (numbers[index] ?? 0) + 1)
  // Levels that are skipped on the way down get their first number.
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
  let keptCount = sets.length
  for (; keptCount > 0 && sets[keptCount - 1]?.size === last.size; keptCount--)
    last = new Set([...(sets[keptCount - 1] ?? []), ...last])
  return [...sets.slice(0, keptCount), last]
}
