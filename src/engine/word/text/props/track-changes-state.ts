import { onResetEngine } from '../../../common/base/reset-engine'

/** Whether the document records its changes for review, and what new changes are marked with. */
class TrackChangesState {
  isOn = false
  userId = ''
  userName = ''
  /** The move that is being recorded or accepted. */
  move: ReviewedMove | undefined = undefined
}

interface ReviewedMove {
  /** Both places of the move have it. */
  readonly name: string
  readonly userId: string
  /** Which of the two places is meant: where the text was taken from, or where it went. */
  readonly isFrom: boolean
}

export const trackChanges = new TrackChangesState()

onResetEngine(() => Object.assign(trackChanges, new TrackChangesState()))

/** Runs `step` without marking what it changes. Recording is afterwards what it was, however the step ends. */
export function runWithoutTrackedRevisions<Result>(step: () => Result): Result {
  const { isOn } = trackChanges
  trackChanges.isOn = false
  try {
    return step()
  } finally {
    trackChanges.isOn = isOn
  }
}
