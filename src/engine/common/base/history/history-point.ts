import type { Change } from './change'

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

/** What one user action changed: the step that undo and redo take. */
export class HistoryPoint {
  /** In the order of recording. */
  items: HistoryItem[] = []
  /** An `ActionDescription`, or a command's own number. */
  readonly description: number
  /** When the point was created, in milliseconds since 1970; for joined typing, when its last part was. */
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
}
