import type { Change } from './change'
import { ActionDescription } from './zyl-dfh'

/** A recorded change in its point, with the place of its bytes in the history's stream. */
export class HistoryItem {
  change: Change
  spanStart: number
  spanLength: number
  readonly needsRecalc: boolean

  constructor(change: Change, spanStart: number, spanLength: number, needsRecalc: boolean) {
    this.change = change
    this.spanStart = spanStart
    this.spanLength = spanLength
    this.needsRecalc = needsRecalc
  }
}

/** What an earlier action did, for those who go by it. */
export interface HistoryStep {
  /** An `ActionDescription`, or a command's own number. */
  readonly description: number
  /** When it was made, in milliseconds since 1970; for joined typing, when its last part was. */
  readonly time: number
  /** In the order of recording. Those of cells are not among them. */
  readonly changes: readonly Change[]
  /** The action has changed nothing. */
  readonly isEmpty: boolean
}

/** What one user action changed: the step that undo and redo take. */
export class HistoryPoint implements HistoryStep {
  /** In the order of recording. */
  items: HistoryItem[] = []
  readonly description: number
  time: number
  /** The document's selection before the action. */
  readonly stateBefore: unknown
  /** The selection that stood when the point was undone. */
  stateAfter: unknown
  /** The point is undone on its own, even if it went on typing. */
  readonly isSeparate: boolean
  /** Named the state of the document (see `currentState` of the history) when the point was created. */
  readonly earlierState: object | undefined
  /** Points with the same one become one. */
  readonly heldStep: object | undefined
  /** From the item at `itemIndex` on, the nesting is deeper by `delta`; it begins at 1. In the order of the items. */
  readonly nesting: { readonly itemIndex: number; readonly delta: number }[] = []
  /** What callers attach, under a key of their own. */
  readonly additional = new Map<string, unknown>()

  constructor(
    description: number,
    time: number,
    stateBefore: unknown,
    {
      isSeparate = false,
      earlierState,
      heldStep,
    }: {
      readonly isSeparate?: boolean
      readonly earlierState?: object | undefined
      readonly heldStep?: object | undefined
    },
  ) {
    this.description = description
    this.time = time
    this.stateBefore = stateBefore
    this.isSeparate = isSeparate
    this.earlierState = earlierState
    this.heldStep = heldStep
  }

  get changes(): readonly Change[] {
    return this.items.map(({ change }) => change)
  }

  get isEmpty(): boolean {
    return this.items.length === 0
  }
}

/** The step at `last`, or the one so many steps before it; those without changes are passed over. */
export function findStep<Step extends HistoryStep>(
  steps: readonly Step[],
  last: number,
  back: number,
): Step | undefined {
  let left = back
  for (let index = last; index >= 0; index--) {
    const step = steps[index]
    if (step && !step.isEmpty && left-- === 0) return step
  }
  return undefined
}

const joinedDescriptions: ReadonlySet<number> = new Set([ActionDescription.TypeText, ActionDescription.TypeSpace])
/** Continued typing is undone in steps of at most so many changes. */
const maxJoinedChanges = 64

/**
 * The later step types where the earlier one had come to. What followed from a letter does not part the word, such as a shape
 * that grows with its text.
 */
export function goesOnTyping(earlier: HistoryStep, later: HistoryStep): boolean {
  if (!joinedDescriptions.has(later.description) || !joinedDescriptions.has(earlier.description)) return false
  const [before, after] = [earlier.changes, later.changes]
  const last = before.findLast(isOfContent)
  if (!last || !after.find(isOfContent)?.continues?.(last)) return false
  return before.length + after.length <= maxJoinedChanges
}

const isOfContent = (change: Change): boolean => change.continues !== undefined
