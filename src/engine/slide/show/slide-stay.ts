import { platform } from '../../common/base/platform'

/** Nobody could end a show whose slides go at once. In ms. */
const shortestStay = 100

/** The time after which a slide goes by itself. It can stand still, and go on. */
export class SlideStay {
  private readonly isOver: () => void
  private timer: ReturnType<typeof setTimeout> | undefined = undefined
  /** What was left when it began or went on last, in ms; undefined while no time counts. */
  private rest: number | undefined = undefined
  private began = 0
  isPaused = false

  constructor(isOver: () => void) {
    this.isOver = isOver
  }

  start(time: number): void {
    this.stop()
    this.rest = Math.max(time, shortestStay)
    if (!this.isPaused) this.run()
  }

  stop(): void {
    clearTimeout(this.timer)
    this.rest = undefined
  }

  pause(): void {
    if (this.isPaused) return
    this.isPaused = true
    clearTimeout(this.timer)
    if (this.rest !== undefined) this.rest -= platform.elapsed() - this.began
  }

  play(): void {
    if (!this.isPaused) return
    this.isPaused = false
    this.run()
  }

  private run(): void {
    if (this.rest === undefined) return
    this.began = platform.elapsed()
    this.timer = setTimeout(() => {
      this.rest = undefined
      this.isOver()
    }, this.rest)
  }
}
