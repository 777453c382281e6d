import type { MemoryStream } from '../../../common/base/memory-stream'
import { RunElementKind } from '../item-contract'
import type { FieldCharacter } from '../layout/layout-records'
import type { CRunProps } from '../props/run-props'
import { validCodePoint } from '../run/character-classes'
import { registerRunElement } from '../run/element-registry'
import { CRunElement, type ElementPlace } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import { CFieldCharGroup, fieldChanges } from './complex-field'
import { createTextRun } from './field-result'

const charKinds = ['begin', 'separator', 'end'] as const

/** Begins a field, parts its instruction from its result, or ends it. */
export class CFieldChar extends CRunElement implements FieldCharacter {
  readonly charKind: FieldCharacter['charKind']
  /** The field hangs on its first character. The others are told when they are found. */
  field: CFieldCharGroup | undefined
  isInUse = false
  /** Undefined while the character stands nowhere. */
  run: CTextRun | undefined = undefined
  /** Only in the separator of a field that shows something else than its stored result. */
  override getShownText: ((place: ElementPlace) => string) | undefined = undefined

  constructor(charKind: FieldCharacter['charKind']) {
    super()
    this.charKind = charKind
    this.field = charKind === 'begin' ? new CFieldCharGroup(this) : undefined
  }

  get kind(): number {
    return RunElementKind.FieldChar
  }

  override onInserted(run: CTextRun): void {
    this.run = run
    fieldChanges.count++
  }

  override onRemoved(): void {
    this.run = undefined
    fieldChanges.count++
  }

  copy(): CFieldChar {
    return new CFieldChar(this.charKind)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeByte(charKinds.indexOf(this.charKind))
  }
}

/** One character of a field's instruction. */
export class CFieldInstrText extends CRunElement {
  readonly instructionCode: number

  constructor(code: number) {
    super()
    this.instructionCode = code
  }

  get kind(): number {
    return RunElementKind.InstructionText
  }

  override onInserted(): void {
    fieldChanges.count++
  }

  override onRemoved(): void {
    fieldChanges.count++
  }

  copy(): CFieldInstrText {
    return new CFieldInstrText(this.instructionCode)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.instructionCode)
  }
}

export function instructionElements(text: string): readonly CFieldInstrText[] {
  return Array.from(text, character => new CFieldInstrText(character.codePointAt(0) ?? 0))
}

registerRunElement(RunElementKind.FieldChar, stream => new CFieldChar(charKinds[stream.readByte()] ?? 'end'))
registerRunElement(RunElementKind.InstructionText, stream => new CFieldInstrText(validCodePoint(stream.readInt32())))

/** New runs for a field that is made of characters. */
export function createFieldRuns(
  instruction: string,
  { result = '', pr }: { readonly result?: string; readonly pr?: Readonly<CRunProps> } = {},
): readonly CTextRun[] {
  const runOf = (elements: readonly CRunElement[]): CTextRun => {
    const run = createTextRun('', pr)
    run.fill(elements)
    return run
  }
  return [
    runOf([new CFieldChar('begin')]),
    runOf(instructionElements(instruction)),
    runOf([new CFieldChar('separator')]),
    ...(result === '' ? [] : [createTextRun(result, pr)]),
    runOf([new CFieldChar('end')]),
  ]
}
