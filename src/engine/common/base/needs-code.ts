/**
 * Loads code for content that only a few documents have. The code is loaded when the first such document is read.
 * Readers are synchronous: a reader that finds such content throws `NeedsCode`, and the caller waits for the code and
 * reads again from the start.
 */
type LoadCode = () => Promise<unknown>

/**
 * Thrown if the content needs code that isn't loaded yet. The document is not damaged, so code that catches read errors
 * must rethrow this one.
 */
export class NeedsCode extends Error {
  override readonly name = 'NeedsCode'
  private readonly loadCode: LoadCode

  constructor(loadCode: LoadCode) {
    super('This needs code that is not loaded yet')
    this.loadCode = loadCode
  }

  /**
   * Loads the missing code and never fails. Afterwards `needCode` no longer throws for it, whether it was loaded or
   * not.
   */
  async load(): Promise<void> {
    try {
      await this.loadCode()
    } catch {
      // Without the code, its content is kept unread.
    }
    asked.add(this.loadCode)
  }
}

/** Functions whose code has been loaded or has failed to load. */
const asked = new WeakSet<LoadCode>()
let isHeld = false

/**
 * Throws `NeedsCode` if the code for some content has not been requested yet. If it returns, the reader must keep the
 * content unread. `loadCode` must be the same function each time.
 */
export function needCode(loadCode: LoadCode): void {
  if (!isHeld && !asked.has(loadCode)) throw new NeedsCode(loadCode)
}

/** Runs a step in which `needCode` never throws, for callers that can't wait for code. */
export function withoutWaiting<Result>(step: () => Result): Result {
  const before = isHeld
  isHeld = true
  try {
    return step()
  } finally {
    isHeld = before
  }
}

/**
 * Runs a step, and runs it again each time it needed missing code. The step must not change anything before it has read
 * everything.
 */
export async function runWithCode<Result>(step: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await step()
  } catch (cause) {
    if (!(cause instanceof NeedsCode)) throw cause
    await cause.load()
    return runWithCode(step)
  }
}
