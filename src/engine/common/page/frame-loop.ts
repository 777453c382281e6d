import { platform } from '../base/platform'

/**
 * What a view does at most once for each frame. Whoever changes something marks it; the next frame does what is marked, in
 * the order of the table. While nothing is marked, no frame is asked for.
 */
export class FrameLoop<Step extends string> {
  private readonly steps: readonly (readonly [Step, () => void])[]
  private readonly marked = new Set<Step>()
  private frame: number | undefined
  private isRunning = false

  constructor(steps: Readonly<Record<Step, () => void>>) {
    this.steps = Object.entries(steps) as [Step, () => void][]
  }

  /** Inside of a step: in this frame when the step comes later, otherwise in the next one. */
  mark(...steps: readonly Step[]): void {
    for (const step of steps) this.marked.add(step)
    if (!this.isRunning) this.requestFrame()
  }

  /** Does at once what is marked, as after a change of size: an empty canvas must not be seen. */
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
      // Steps that were marked after they had their turn, and those behind one that failed.
      this.requestFrame()
    }
  }

  private requestFrame(): void {
    if (this.marked.size > 0) this.frame ??= platform.requestFrame(() => this.run())
  }
}
