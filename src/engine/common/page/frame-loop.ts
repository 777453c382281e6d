import { platform } from '../base/platform'

/**
 * Runs the marked steps of a view in the next frame, each at most once, in the order in which the constructor gets
 * them. No frame is requested while nothing is marked.
 */
export class FrameLoop<Step extends string> {
  private readonly steps: readonly (readonly [Step, () => void])[]
  private readonly marked = new Set<Step>()
  private frame: number | undefined
  private isRunning = false

  constructor(steps: Readonly<Record<Step, () => void>>) {
    this.steps = Object.entries(steps) as [Step, () => void][]
  }

  /**
   * Marks steps for the next frame. If this is called by a step, steps that come after it still run in the same frame.
   */
  mark(...steps: readonly Step[]): void {
    for (const step of steps) this.marked.add(step)
    if (!this.isRunning) this.requestFrame()
  }

  /** Runs the marked steps immediately, for example after a change of size, so that no empty canvas is shown. */
  flush(): void {
    if (this.frame !== undefined) platform.cancelFrame(this.frame)
    this.run()
  }

  stop(): void {
    if (this.frame !== undefined) platform.cancelFrame(this.frame)
    this.frame = undefined
    this.marked.clear()
  }

  private run(): void {
    this.frame = undefined
    this.isRunning = true
    try {
      for (const [name, step] of this.steps) if (this.marked.delete(name)) step()
    } finally {
      this.isRunning = false
      // The next frame runs steps that were marked after their turn, and those after a step that has failed.
      this.requestFrame()
    }
  }

  private requestFrame(): void {
    if (this.marked.size > 0) this.frame ??= platform.requestFrame(() => this.run())
  }
}
