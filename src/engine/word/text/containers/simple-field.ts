import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { fieldChanges } from '../fields/complex-field'
import { parseFieldInstruction, quoteArgument, type FieldInstruction } from '../fields/field-instruction'
import { FieldKind, instructionRows } from '../fields/instruction-rows'
import type { ItemParent } from '../item-contract'
import { InlineDFH } from './inline-dfh'
import { CInlineContainer } from './inline-container'

/** A field whose result stands in a container. It is never parted: half a result is none. */
export class CSimpleField extends CInlineContainer {
  readonly itemKind = 'simpleField'
  readonly classNumber = InlineDFH.SimpleField
  kind: FieldKind = FieldKind.Other
  /** Of a field of no known kind, only its keyword. */
  args: readonly string[] = []
  /** As they are written, each with what follows it and without a blank in front. What is only kept as text is one. */
  switches: readonly string[] = []
  private parsed: FieldInstruction | undefined

  constructor(instruction: FieldInstruction | string = '', id?: string) {
    super(id)
    const { kind, keyword, args, switchTexts, rest } =
      typeof instruction === 'string' ? parseFieldInstruction(instruction) : instruction
    this.kind = kind
    const isOther = kind === FieldKind.Other
    const isText = isOther || kind === FieldKind.AddIn
    this.args = !isText ? args : isOther && keyword !== '' ? [keyword] : []
    this.switches = !isText ? switchTexts : rest === '' ? [] : [rest]
  }

  /** What the field computes. */
  get instruction(): FieldInstruction {
    return (this.parsed ??= parseFieldInstruction(getSimpleFieldInstruction(this)))
  }

  get resultFormats(): readonly string[] {
    return this.instruction.allGiven('*')
  }

  /** Somebody is to write into a form. */
  override get staysWhenEmpty(): boolean {
    return this.kind === FieldKind.FormText || super.staysWhenEmpty
  }

  override setParent(parent: ItemParent | undefined): void {
    super.setParent(parent)
    fieldChanges.count++
  }

  createAlike(): CSimpleField {
    return new CSimpleField(this.instruction)
  }

  protected writeOwn(stream: MemoryStream): void {
    stream.writeInt32(this.kind)
    for (const texts of [this.args, this.switches]) {
      stream.writeInt32(texts.length)
      for (const text of texts) stream.writeString(text)
    }
  }

  protected readOwn(stream: BinaryStreamReader): void {
    const kind = stream.readInt32()
    this.kind = instructionRows.find(row => row.kind === kind)?.kind ?? FieldKind.Other
    const readTexts = (): string[] =>
      Array.from({ length: stream.available(stream.readUInt32()) }, () => stream.readString())
    this.args = readTexts()
    this.switches = readTexts()
    this.parsed = undefined
  }
}

registerObjectClass(InlineDFH.SimpleField, id => new CSimpleField('', id))

/** The field as files have it. */
export function getSimpleFieldInstruction({ kind, args, switches }: CSimpleField): string {
  const { keyword = '', isExpression = false } = instructionRows.find(row => row.kind === kind) ?? {}
  return [keyword, ...(isExpression ? args : args.map(quoteArgument)), ...switches].join(' ')
}
