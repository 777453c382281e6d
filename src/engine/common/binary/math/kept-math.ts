/*
 * Holds the number and raw bytes of one record as an element of a run. Importing the module also
 * registers the element's reader and its rules. `writeBody` and that reader must agree: one byte
 * for the type, four for the length, then the body.
 */
import type { MemoryStream } from '../../base/memory-stream'
import { CMathElement, MathElementKind } from '../../../word/math/text/math-elements'
import type { MathTextStyle } from '../../../word/math/text/math-metrics'
import { registerRunElement } from '../../../word/text/run/element-registry'
import { setElementRules } from '../../../word/text/run/run-element'

const box = 0x25a1

/** An unknown record of an equation. It is shown as a box at its place, and is saved again unchanged. */
export class KeptMath extends CMathElement {
  readonly type: number
  readonly body: Uint8Array

  constructor(type: number, body: Uint8Array) {
    super()
    this.type = type
    this.body = body
  }

  get kind(): number {
    return MathElementKind.Kept
  }

  override measure(style: MathTextStyle | undefined): void {
    // Without a style the glyph stays as it is.
    if (style) this.glyph = style.glyphOf(box)
  }

  copy(): KeptMath {
    // Copies share the same bytes, so `body` must not be changed in place.
    return new KeptMath(this.type, this.body)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeByte(this.type)
    stream.writeInt32(this.body.length)
    stream.writeBytes(this.body)
  }
}

registerRunElement(
  MathElementKind.Kept,
  stream => new KeptMath(stream.readByte(), stream.readBytes(stream.readUInt32())),
)
setElementRules(MathElementKind.Kept, { text: 'nothing', word: 'boundary' })
