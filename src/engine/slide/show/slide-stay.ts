import { platform } from '../../common/base/platform'

/** Shortest time for a slide, in ms. If slides changed at once, nobody could end the show. */
const shortestStay = 100

/** Timer that ends the display of a slide. It can be paused. */
export class SlideStay {
  private readonly isOver: () => void
  private timer: ReturnType<typeof setTimeout> | undefined = undefined
  /** Time that was left when the timer was last started or paused, in ms. Undefined if the timer isn't in use. */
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
