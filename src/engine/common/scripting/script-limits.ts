import { platform } from '../base/platform'

/** Time at which the innermost call into a script has to end, as returned by `platform.elapsed`. */
let end = Infinity

/**
 * Calls `step` with a time limit. Calls can be nested; an inner call never gets more time than the outer one has left.
 */
export function withinTime<Result>(milliseconds: number, step: () => Result): Result {
  const outer = end
  end = Math.min(outer, platform.elapsed() + milliseconds)
  try {
    return step()
  } finally {
    end = outer
  }
}

export function isTimeOver(): boolean {
  return platform.elapsed() > end
}
