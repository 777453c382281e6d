import type { MemoryStream } from '../../../common/base/memory-stream'
import { bool, byte, record } from '../../../common/base/records/records'

/** A colour in text documents. If `Auto` is set, it is black or white, whichever is readable on the background. */
export class CDocColor extends record({ r: byte, g: byte, b: byte, Auto: bool.default(false) }) {
  /** Whether the colours are equal. A missing `Auto` counts as false. */
  override isEqual({ r, g, b, Auto = false }: this): boolean {
    return this.r === r && this.g === g && this.b === b && (this.Auto ?? false) === Auto
  }

  /** Writes the colour without `Auto` if that is false, so that equal colours have the same bytes. */
  override write(stream: MemoryStream): void {
    if (this.Auto === false) new CDocColor({ r: this.r, g: this.g, b: this.b }).write(stream)
    else super.write(stream)
  }
}

export const automaticBlack = new CDocColor({ r: 0, g: 0, b: 0, Auto: true }).share()
