import { history } from './history'

/**
 * Runs `step` without recording its changes. Used for previews, copies and temporary documents. Recording continues as
 * before, even if `step` throws.
 */
export function runWithoutHistory<Result>(step: () => Result): Result {
  const recorder = history
  const { turnOffCount } = recorder
  recorder.turnOffCount = turnOffCount + 1
  try {
    return step()
  } finally {
    recorder.turnOffCount = turnOffCount
  }
}
