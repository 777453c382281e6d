/** Longest time for which anything waits for a paste, in ms. Pictures from the web may take 8 s. */
const longestWait = 10_000

/**
 * Pastes that have begun, but whose content isn't in the document yet, because code, pictures or the clipboard are still
 * on their way. Undo, saving and leaving wait for them.
 */
export class RunningPastes {
  private readonly running = new Set<object>()
  private readonly waiting: (() => void)[] = []

  /** Counts a paste as running until its promise is settled, and returns its result. */
  async follow<Paste>(paste: Paste): Promise<Awaited<Paste>> {
    const key = {}
    this.running.add(key)
    const end = (): void => {
      this.running.delete(key)
      if (this.running.size === 0) for (const resume of this.waiting.splice(0)) resume()
    }
    const timer = setTimeout(end, longestWait)
    try {
      return await paste
    } finally {
      clearTimeout(timer)
      end()
    }
  }

  /** Resolves when no paste is running, whether they succeeded or not. */
  async ended(): Promise<void> {
    if (this.running.size > 0) await new Promise<void>(resolve => this.waiting.push(resolve))
  }

  /** Runs a step when no paste is running, which is usually at once. */
  runAfter(step: () => void): void {
    if (this.running.size > 0) void this.ended().then(step)
    else step()
  }
}
