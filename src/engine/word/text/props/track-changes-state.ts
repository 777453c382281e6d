import { onResetEngine } from '../../../common/base/reset-engine'

/** Whether the document tracks changes, and which user new changes are attributed to. */
class TrackChangesState {
  isOn = false
  userId = ''
  userName = ''
  /** The move that is being recorded or reviewed, if any. */
  move: ReviewedMove | undefined = undefined
}

interface ReviewedMove {
  /** Name that both places of the move share. */
  readonly name: string
  readonly userId: string
  /** Whether this is the place from which the text was moved, and not the one to which it was moved. */
  readonly isFrom: boolean
}

export const trackChanges = new TrackChangesState()

onResetEngine(() => Object.assign(trackChanges, new TrackChangesState()))

/** Runs `step` with change tracking turned off. The previous state is restored even if `step` throws. */
export function runWithoutTrackedRevisions<Result>(step: () => Result): Result {
  const { isOn } = trackChanges
  trackChanges.isOn = false
  try {
    return step()
  } finally {
    trackChanges.isOn = isOn
  }
}
