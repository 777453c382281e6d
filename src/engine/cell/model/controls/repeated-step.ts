/** In milliseconds, as scroll bars have them. */
const [delay, interval] = [300, 50]

/** What is done again and again while a button is held. */
export class RepeatedStep {
  private timer: ReturnType<typeof setTimeout> | undefined = undefined

  /** Runs the step at once, and goes on as long as it answers true. */
  start(step: () => boolean): void {
    this.stop()
    const run = (pause: number): void => {
      if (step()) this.timer = setTimeout(() => run(interval), pause)
    }
    run(delay)
  }

  stop(): void {
    clearTimeout(this.timer)
  }
}
