import { platform } from '../base/platform'

/** When the innermost call into a script has to end, by `platform.elapsed`. */
let end = Infinity

/** Calls can stand in each other. An inner one never lasts longer than the one around it. */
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
