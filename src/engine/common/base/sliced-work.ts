import { platform } from './platform'

/** Time in ms after which the work pauses, so that the page can do something else. */
const sliceTime = 20

/** Runs long work in short slices, one piece of work at a time. */
export class SlicedWork {
  private timer: ReturnType<typeof setTimeout> | undefined

  /**
   * Stops the current work and soon begins the new one. The generator should yield as often as it can. `done` receives
   * its result.
   */
  start<Result>(steps: Generator<undefined, Result>, done: (result: Result) => void): void {
    this.stop()
    const run = (): void => {
      this.timer = undefined
      const end = platform.elapsed() + sliceTime
      for (;;) {
        const { value, done: isDone } = steps.next()
        if (isDone) return done(value)
        if (platform.elapsed() >= end) break
      }
      this.timer = setTimeout(run)
    }
    this.timer = setTimeout(run)
  }

  stop(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }
}
