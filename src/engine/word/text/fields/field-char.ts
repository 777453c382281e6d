import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import type { CRunDrawState } from '../drawing/run-draw-state'
import { RunElementKind } from '../item-contract'
import type { FieldCharacter } from '../layout/layout-records'
import type { CRunProps } from '../props/run-props'
import { validCodePoint } from '../run/character-classes'
import { registerRunElement } from '../run/element-registry'
import { CRunElement, type ElementPlace } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import { CFieldCharGroup } from './complex-field'
import { fieldChanges } from './field-changes'
import { createTextRun } from './field-result'

const charKinds = ['begin', 'separator', 'end'] as const

/** Tick box of an older form. */
export interface FormTickBox {
  readonly isTicked: boolean
  /** Size in points, or undefined for the size of the text. */
  readonly size: number | undefined
}

/** Data that files store with a field character. */
export interface FieldCharData {
  /** Records as they were in the file. */
  readonly stored: Uint8Array
  readonly tickBox: FormTickBox | undefined
}

/** Character that determines the width of a tick box. */
const boxCharacter = '☒'
const edgeWidth = 0.75 * millimetresPerPoint
const crossWidth = 0.5 * millimetresPerPoint

/** A character that begins a field, separates its instruction from its result, or ends it. */
export class CFieldChar extends CRunElement implements FieldCharacter {
  readonly charKind: FieldCharacter['charKind']
  /**
   * Field that the character belongs to. The first character creates it, and the others receive it when the field is
   * found.
   */
  field: CFieldCharGroup | undefined
  isInUse = false
  /** Run that contains the character, or undefined if there is none. */
  run: CTextRun | undefined = undefined
  /** Set only in the separator of a field that doesn't show its stored result. */
  override getShownText: ((place: ElementPlace) => string) | undefined = undefined
  readonly data: FieldCharData | undefined
  /** Set only if a tick box is larger than the text around it. */
  override inlineHeight: number | undefined = undefined
  /** Set only in the first character of a tick box. */
  override readonly measureInline: CRunElement['measureInline']
  /** Set only in the first character of a tick box. */
  override readonly drawInline: CRunElement['drawInline']

  constructor(charKind: FieldCharacter['charKind'], data?: FieldCharData) {
    super()
    this.charKind = charKind
    this.data = data
    this.field = charKind === 'begin' ? new CFieldCharGroup(this) : undefined
    const box = this.field && data?.tickBox
    if (!box) return
    this.measureInline = (props, measure) => this.measureBox(box, props, measure)
    this.drawInline = (renderer, x, y, state) => this.drawBox(box, renderer, x, y, state)
  }

  get kind(): number {
    return RunElementKind.FieldChar
  }

  override onInserted(run: CTextRun): void {
    this.run = run
    run.holdsFields = true
    if (run.paragraph) run.paragraph.mayHaveFields = true
    fieldChanges.count++
  }

  override onRemoved(): void {
    this.run = undefined
    fieldChanges.count++
  }

  copy(): CFieldChar {
    return new CFieldChar(this.charKind, this.data)
  }

  private measureBox(
    { size: ownSize }: FormTickBox,
    { FontSize: ofText = usualSize }: Readonly<CRunProps>,
    measure: (text: string) => number,
  ): number {
    const size = ownSize ?? ofText
    this.inlineHeight = size > ofText ? size * millimetresPerPoint : undefined
    return (measure(boxCharacter) * size) / ofText
  }

  /** Draws a square on the baseline, with a cross in it if the box is ticked. */
  private drawBox(
    { isTicked }: FormTickBox,
    renderer: RendererBase,
    x: number,
    y: number,
    { color: { R, G, B, A } }: CRunDrawState,
  ): void {
    const [left, right] = [x + edgeWidth, x + this.width - edgeWidth]
    const [top, bottom] = [y - this.width + edgeWidth, y - edgeWidth]
    renderer.setPenColor(R, G, B, A)
    renderer.drawHorizontalLine(LineAlignment.After, top, left, right, edgeWidth)
    renderer.drawHorizontalLine(LineAlignment.Before, bottom, left, right, edgeWidth)
    renderer.drawVerticalLine(LineAlignment.After, left, top, bottom, edgeWidth)
    renderer.drawVerticalLine(LineAlignment.Before, right, top, bottom, edgeWidth)
    if (!isTicked) return
    const inset = edgeWidth / 2
    renderer.setPenWidth(crossWidth * 1000)
    renderer.beginPath()
    renderer.moveTo(left + inset, top + inset)
    renderer.lineTo(right - inset, bottom - inset)
    renderer.moveTo(right - inset, top + inset)
    renderer.lineTo(left + inset, bottom - inset)
    renderer.stroke()
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeByte(charKinds.indexOf(this.charKind))
    const { stored, tickBox } = this.data ?? {}
    stream.writeInt32(stored?.length ?? -1)
    if (!stored) return
    stream.writeBytes(stored)
    stream.writeBool(tickBox !== undefined)
    if (!tickBox) return
    stream.writeBool(tickBox.isTicked)
    stream.writeDouble(tickBox.size ?? 0)
  }
}

const usualSize = 10

function readFieldChar(stream: BinaryStreamReader): CFieldChar {
  const charKind = charKinds[stream.readByte()] ?? 'end'
  const length = stream.readInt32()
  if (length < 0) return new CFieldChar(charKind)
  const stored = stream.readBytes(length)
  const tickBox = stream.readBool()
    ? { isTicked: stream.readBool(), size: stream.readDouble() || undefined }
    : undefined
  return new CFieldChar(charKind, { stored, tickBox })
}

/** A character of a field's instruction. */
export class CFieldInstrText extends CRunElement {
  readonly instructionCode: number

  constructor(code: number) {
    super()
    this.instructionCode = code
  }

  get kind(): number {
    return RunElementKind.InstructionText
  }

  override onInserted(run: CTextRun): void {
    run.holdsFields = true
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

registerRunElement(RunElementKind.FieldChar, readFieldChar)
registerRunElement(RunElementKind.InstructionText, stream => new CFieldInstrText(validCodePoint(stream.readInt32())))

/** Creates the runs of a field, including its instruction and its result. */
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
