/**
 * Code that most documents never need comes with the first one that does. Readers are not asynchronous: one that meets such a
 * content throws, and whoever reads waits, and reads again from the start.
 */
type LoadCode = () => Promise<unknown>

/** What is read needs code that is not there yet. This is no damage: who catches what can't be read lets it pass. */
export class NeedsCode extends Error {
  override readonly name = 'NeedsCode'
  private readonly loadCode: LoadCode

  constructor(loadCode: LoadCode) {
    super('This needs code that is not loaded yet')
    this.loadCode = loadCode
  }

  /** Never fails. Reading again goes on past the place, with the code or without. */
  async load(): Promise<void> {
    try {
      await this.loadCode()
    } catch {
      // What the code would read is kept.
    }
    asked.add(this.loadCode)
  }
}

/** They have come, or can't be had. */
const asked = new WeakSet<LoadCode>()
let isHeld = false

/**
 * Called by a reader where the code for a content is missing. When it returns, the content is to be kept as it stands. `loadCode` is
 * the same function each time.
 */
export function needCode(loadCode: LoadCode): void {
  if (!isHeld && !asked.has(loadCode)) throw new NeedsCode(loadCode)
}

/** For who reads in the middle of something else, and can't wait. */
export function withoutWaiting<Result>(step: () => Result): Result {
  const before = isHeld
  isHeld = true
  try {
    return step()
  } finally {
    isHeld = before
  }
}

/** Runs a step again whenever it lacked code. Until it has read everything, it changes nothing. */
export async function runWithCode<Result>(step: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await step()
  } catch (cause) {
    if (!(cause instanceof NeedsCode)) throw cause
    await cause.load()
    return runWithCode(step)
  }
}
