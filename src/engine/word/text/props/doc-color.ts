import type { MemoryStream } from '../../../common/base/memory-stream'
import { bool, byte, record } from '../../../common/base/records/records'

/** A colour of text documents. `Auto`: black or white, whichever can be read on its background. */
export class CDocColor extends record({ r: byte, g: byte, b: byte, Auto: bool.default(false) }) {
  /** A colour that doesn't say whether it is automatic is not. */
  override isEqual({ r, g, b, Auto = false }: this): boolean {
    return this.r === r && this.g === g && this.b === b && (this.Auto ?? false) === Auto
  }

  /** Equal colours have the same bytes. */
  override write(stream: MemoryStream): void {
    if (this.Auto === false) new CDocColor({ r: this.r, g: this.g, b: this.b }).write(stream)
    else super.write(stream)
  }
}

export const automaticBlack = new CDocColor({ r: 0, g: 0, b: 0, Auto: true }).share()
