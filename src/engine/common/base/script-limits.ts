import { platform } from './platform'

/** Time at which the innermost call into a script has to end, as returned by `platform.elapsed`. */
let end = Infinity

/**
 * Calls `step` with a time limit. Calls can be nested; an inner call never gets more time than the outer one has left.
 */
export function withTimeLimit<Result>(milliseconds: number, step: () => Result): Result {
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

/** Thrown by a function of the engine if the time of the script that has called it is over. */
export class ScriptTimeOver extends Error {
  override readonly name = 'ScriptTimeOver'
}

/**
 * Throws if the time of the running script is over, so that its changes are undone. Call this for each long step of a
 * loop that a script can make very long. Without a script, it does nothing.
 */
export function checkScriptTime(): void {
  if (end !== Infinity && isTimeOver()) throw new ScriptTimeOver()
}

/** Number of steps after which `countScriptStep` checks the time. */
const stepsAtOnce = 256
let stepCount = 0

/** Does the same as `checkScriptTime`, but only checks the time once in many calls. Call this for each short step. */
export function countScriptStep(): void {
  if (end === Infinity || ++stepCount < stepsAtOnce) return
  stepCount = 0
  checkScriptTime()
}
