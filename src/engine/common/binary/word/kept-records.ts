/** Unknown content of text documents, which is saved again unchanged. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { millimetresPerPoint } from '../../base/constants/units'
import type { MemoryStream } from '../../base/memory-stream'
import { ReadResult, type BinaryCommonWriter } from '../../base/records/type-length-records'
import type { RendererBase } from '../../graphics/renderer-base'
import { RunElementKind } from '../../../word/text/item-contract'
import { registerRunElement } from '../../../word/text/run/element-registry'
import { CRunElement, setElementRules } from '../../../word/text/run/run-element'
import type { CTextRun } from '../../../word/text/run/text-run'
import { ContentRecord } from './record-numbers'

/** Unknown records in lists, by the object that the list belongs to. */
export class KeptRecords {
  private readonly records = new WeakMap<object, (readonly [type: number, body: Uint8Array])[]>()

  keep(owner: object, stream: BinaryStreamReader, type: number, length: number): ReadResult {
    const ownerRecords = this.records.get(owner) ?? []
    ownerRecords.push([type, stream.readBytes(length)])
    this.records.set(owner, ownerRecords)
    return ReadResult.ReadOk
  }

  write(owner: object, writer: BinaryCommonWriter): void {
    for (const [type, body] of this.records.get(owner) ?? []) {
      writer.writeItem(type, () => writer.stream.writeBytes(body))
    }
  }
}

/** Notes of kinds that are not read, which are the separators between text and notes. They keep their numbers too. */
class KeptNotes extends KeptRecords {
  private readonly highest = new WeakMap<object, number>()

  keepNumber(owner: object, number: number): void {
    this.highest.set(owner, Math.max(number, this.highest.get(owner) ?? 0))
  }

  /** Returns the first number for the notes of the text. */
  firstFreeNumber(owner: object): number {
    return (this.highest.get(owner) ?? 0) + 1
  }
}

export const keptNotes = new KeptNotes()

const paleGray = [0xe4, 0xe6, 0xea, 0xff] as const
const boxWidth = 2.5
const usualSize = 11

/**
 * An unknown record at its place in a text. An equation is shown as a pale box as high as the text. Other records have
 * no width.
 */
export class KeptElement extends CRunElement {
  readonly kind = RunElementKind.Kept
  override inlineHeight = 0
  /** Whether the record was among the elements of a run, not beside the runs. */
  readonly isInRun: boolean
  readonly type: number
  readonly body: Uint8Array

  constructor(isInRun: boolean, type: number, body: Uint8Array) {
    super()
    this.isInRun = isInRun
    this.type = type
    this.body = body
  }

  private get isEquation(): boolean {
    return !this.isInRun && this.type === ContentRecord.MathPara
  }

  override onInserted({ pr }: CTextRun): void {
    if (!this.isEquation) return
    this.inlineHeight = (pr.FontSize ?? usualSize) * millimetresPerPoint
    this.width = boxWidth * this.inlineHeight
  }

  override drawInline(renderer: RendererBase, x: number, y: number): void {
    if (!this.isEquation) return
    renderer.setBrushColor(...paleGray)
    renderer.fillRect(x, y - this.inlineHeight, this.width, this.inlineHeight)
  }

  copy(): KeptElement {
    return new KeptElement(this.isInRun, this.type, this.body)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeBool(this.isInRun)
    stream.writeByte(this.type)
    stream.writeInt32(this.body.length)
    stream.writeBytes(this.body)
  }
}

registerRunElement(
  RunElementKind.Kept,
  stream => new KeptElement(stream.readBool(), stream.readByte(), stream.readBytes(stream.readUInt32())),
)
setElementRules(RunElementKind.Kept, { text: 'nothing', word: 'boundary' })
