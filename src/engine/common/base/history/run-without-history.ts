import { history } from './history'

/**
 * Runs `step` without recording what it changes: previews, copies, temporary documents. Recording is afterwards what it
 * was, however the step ends.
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
