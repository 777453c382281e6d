/** Pause after the first step, in ms. */
const delay = 300
/** Pause after each later step, in ms. */
const interval = 50

/** Repeats a step while a button is held. */
export class RepeatedStep {
  private timer: ReturnType<typeof setTimeout> | undefined = undefined

  /** Runs `step` at once and repeats it until it returns false or `stop` is called. */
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
