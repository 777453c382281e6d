import type { Change } from './change'
import { ActionDescription } from './zyl-dfh'

/** A recorded change with the position of its bytes in the history's stream. */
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

/** Read-only information about an earlier user action. */
export interface HistoryStep {
  /** An `ActionDescription`, or a number that a command has defined itself. */
  readonly description: number
  /** Time of the action in ms since 1970. For joined typing, the time of its last part. */
  readonly time: number
  /** The changes in the order in which they were recorded. Changes of cells are not included. */
  readonly changes: readonly Change[]
  /** Whether the action has changed nothing. */
  readonly isEmpty: boolean
}

/** The changes of one user action, which are undone and redone together. */
export class HistoryPoint implements HistoryStep {
  /** The changes in the order in which they were recorded. */
  items: HistoryItem[] = []
  readonly description: number
  time: number
  /** Selection in the document before the action. */
  readonly stateBefore: unknown
  /** Selection at the time when the point was undone. */
  stateAfter: unknown
  /** Whether the point is always undone on its own, even if it continues typing. */
  readonly isSeparate: boolean
  /** The history's `currentState` at the time when the point was created. */
  readonly earlierState: object | undefined
  /**
   * Key that joins points into one step, for example everything that is done while a button is held. Undefined for a
   * separate step.
   */
  readonly heldStep: object | undefined
  /**
   * Changes of the nesting depth, in the order of the items. The depth begins at 1 and changes by `delta` from the item
   * at `itemIndex` on.
   */
  readonly nesting: { readonly itemIndex: number; readonly delta: number }[] = []
  /** Data that callers attach under their own keys. */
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

/**
 * Returns the step that is `back` steps before the one at `last`. Steps without changes are not counted. Returns
 * undefined if there are not that many.
 */
export function findStep<Step extends HistoryStep>(
  steps: readonly Step[],
  last: number,
  back: number,
): Step | undefined {
  let remaining = back
  for (let index = last; index >= 0; index--) {
    const step = steps[index]
    if (step && !step.isEmpty && remaining-- === 0) return step
  }
  return undefined
}

const joinedDescriptions: ReadonlySet<number> = new Set([ActionDescription.TypeText, ActionDescription.TypeSpace])
/** Largest number of changes in one undo step of continued typing. */
const maxJoinedChanges = 64
/** Number of typed characters after which the next space begins a new undo step. */
const fullStepLength = 20
/** Pause between two letters, in ms, after which a new undo step begins. People who type slowly need most of it. */
const longPause = 3000

/**
 * Whether `later` continues typing where `earlier` ended, and both should be one undo step. Changes that follow from
 * typing don't interrupt it, such as a shape that grows with its text.
 */
export function continuesTyping(earlier: HistoryStep, later: HistoryStep): boolean {
  const isSpace = later.description === ActionDescription.TypeSpace
  // Phone keyboards compose each word, and type the space behind it.
  const endsComposedWord = isSpace && earlier.description === ActionDescription.ComposeText
  const isTyping = joinedDescriptions.has(later.description) && joinedDescriptions.has(earlier.description)
  if (!isTyping && !endsComposedWord) return false
  const [before, after] = [earlier.changes, later.changes]
  const last = before.findLast(isOfContent)
  if (!last || !after.find(isOfContent)?.continues?.(last)) return false
  if (later.time - earlier.time >= longPause) return false
  if (endsComposedWord) return true
  if (isSpace && before.filter(isOfContent).length >= fullStepLength) return false
  return before.length + after.length <= maxJoinedChanges
}

const isOfContent = (change: Change): boolean => change.continues !== undefined
