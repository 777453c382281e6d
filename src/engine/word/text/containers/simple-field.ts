import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { fieldChanges } from '../fields/field-changes'
import { parseFieldInstruction, quoteArgument, type FieldInstruction } from '../fields/field-instruction'
import { FieldKind, instructionRows } from '../fields/instruction-rows'
import type { ItemParent } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { InlineDFH } from './inline-dfh'
import { CInlineContainer } from './inline-container'

/** A field whose result is in a container. It is never split, because half of a result is not a result. */
export class CSimpleField extends CInlineContainer {
  readonly itemKind = 'simpleField'
  readonly classNumber = InlineDFH.SimpleField
  kind: FieldKind = FieldKind.Other
  /** Arguments of the field. A field of an unknown kind has only its keyword here, and an add-in field has nothing. */
  args: readonly string[] = []
  /**
   * Switches as they are written, each with its argument and without a leading space. In add-in fields and fields of an
   * unknown kind, this is one entry with everything after the keyword.
   */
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

  /** The parsed instruction of the field. */
  get instruction(): FieldInstruction {
    return (this.parsed ??= parseFieldInstruction(getSimpleFieldInstruction(this)))
  }

  get resultFormats(): readonly string[] {
    return this.instruction.argumentsOf('*')
  }

  /**
   * Whether the field is kept when it is empty. This is true for text fields of forms, because the user is expected to
   * fill them in, and for fields that contain marks.
   */
  override get staysWhenEmpty(): boolean {
    return this.kind === FieldKind.FormText || super.staysWhenEmpty
  }

  override setParent(parent: ItemParent | undefined): void {
    super.setParent(parent)
    fieldChanges.count++
  }

  override setParagraph(paragraph: CParagraph | undefined): void {
    super.setParagraph(paragraph)
    if (paragraph) paragraph.mayHaveFields = true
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

/** Returns the instruction text as it is stored in files. */
export function getSimpleFieldInstruction({ kind, args, switches }: CSimpleField): string {
  const { keyword = '', isExpression = false } = instructionRows.find(row => row.kind === kind) ?? {}
  return [keyword, ...(isExpression ? args : args.map(quoteArgument)), ...switches].join(' ')
}
