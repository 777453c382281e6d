import { platform } from '../base/platform'

/** Runs a callback before every frame of one animated view. */
export class AnimationTimer {
  private frame: number | undefined

  get isRunning(): boolean {
    return this.frame !== undefined
  }

  /**
   * Calls `step` before every frame, beginning with the next one. Replaces an earlier `step`. Stops if `step` throws.
   */
  start(step: (time: number) => void): void {
    this.stop()
    const run = (time: number) => {
      this.frame = platform.requestFrame(run)
      try {
        step(time)
      } catch (error) {
        this.stop()
        throw error
      }
    }
    this.frame = platform.requestFrame(run)
  }

  stop(): void {
    if (this.frame !== undefined) platform.cancelFrame(this.frame)
    this.frame = undefined
  }

  /** Calls `callback` once, before the next frame. Returns an id for cancel(). */
  request(callback: (time: number) => void): number {
    return platform.requestFrame(callback)
  }

  cancel(id: number): void {
    platform.cancelFrame(id)
  }
}
