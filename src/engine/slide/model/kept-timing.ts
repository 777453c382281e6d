import type { MemoryStream } from '../../common/base/memory-stream'
import type { SlideTiming, TimingForm } from './slide-timing'

/** Animations that nobody can show or change yet. They name drawings by numbers, which these keep in all files and copies. */
class KeptTiming implements SlideTiming {
  private readonly bytes: Uint8Array

  constructor(bytes: Uint8Array) {
    this.bytes = bytes
  }

  get hasEffects(): boolean {
    return this.bytes.length > 0
  }

  copy(): SlideTiming {
    return this
  }

  withoutDrawings(): SlideTiming {
    return this
  }

  drawOverlay(): void {}

  write(stream: MemoryStream): void {
    stream.writeBytes(this.bytes)
  }

  isEqual(other: SlideTiming): boolean {
    const { bytes } = this
    if (!(other instanceof KeptTiming) || other.bytes.length !== bytes.length) return false
    return other.bytes.every((value, index) => value === bytes[index])
  }
}

export const keptTimingForm: TimingForm = { read: stream => new KeptTiming(stream.readBytes(stream.left)) }
