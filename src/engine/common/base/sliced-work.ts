import { platform } from './platform'

/** Milliseconds of work between two chances to do something else. */
const sliceTime = 20

/** Long work, of which one piece is under way at a time. */
export class SlicedWork {
  private timer: ReturnType<typeof setTimeout> | undefined

  /** Begins soon; what was under way is dropped. The steps hand over as often as they can. */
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
