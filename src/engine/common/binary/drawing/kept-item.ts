import type { MemoryStream } from '../../base/memory-stream'
import { RunElementKind } from '../../../word/text/item-contract'
import { registerRunElement } from '../../../word/text/run/element-registry'
import { CRunElement, setElementRules } from '../../../word/text/run/run-element'

/** An unknown record between the runs of a shape's text. It keeps its place in the text and has no width. */
export class KeptItem extends CRunElement {
  readonly kind = RunElementKind.KeptItem
  readonly type: number
  readonly body: Uint8Array

  constructor(type: number, body: Uint8Array) {
    super()
    this.type = type
    this.body = body
  }

  copy(): KeptItem {
    return new KeptItem(this.type, this.body)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeByte(this.type)
    stream.writeInt32(this.body.length)
    stream.writeBytes(this.body)
  }
}

registerRunElement(
  RunElementKind.KeptItem,
  stream => new KeptItem(stream.readByte(), stream.readBytes(stream.readUInt32())),
)
setElementRules(RunElementKind.KeptItem, { text: 'nothing', word: 'boundary' })
