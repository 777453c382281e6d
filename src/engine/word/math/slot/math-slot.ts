import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { ofClass, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { sbyte } from '../../../common/base/records/records'
import { splitContainer } from '../../text/containers/container-editing'
import type { CParagraphContentPos } from '../../text/cursor/content-pos'
import type { TextRequest } from '../../text/run/run-text'
import type { CTextRun } from '../../text/run/text-run'
import { CMathContainer } from '../math-container'
import { MathDFH } from '../math-dfh'
import { largestArgument, smallestArgument, type MathLayout, type MathPoint, type MathSize } from '../math-layout'
import { writeSlotText } from '../math-seams'
import type { CMathObject } from '../objects/math-object'
import type { MathDrawState } from '../text/math-drawing'
import type { MathPiece } from '../text/math-piece'
import { createMathRun } from '../text/math-run-props'
import { drawSlot, measureSlot, noAlignment, placeSlot, prepareSlot, type SlotAlignment } from './slot-layout'
import { snapSelectionToRuns } from './slot-selection'

/**
 * One argument of an equation or of an object in it: runs and objects in turn, with a run on both sides of each object. It is
 * placed with its baseline.
 */
export class CMathSlot extends CMathContainer implements MathSize {
  readonly itemKind = 'mathSlot'
  readonly classNumber = MathDFH.Slot
  /** By how many steps the text is smaller or larger than the object wants it. `slotArgumentSize` changes it. */
  argumentSize = 0

  // What layout has found out. Lengths are in mm.

  /** With what the object asks for. */
  compiledArgumentSize = 0
  /** The object that laid the slot out; undefined for the root of an equation. */
  holder: CMathObject | undefined = undefined
  alignment: SlotAlignment = noAlignment
  width = 0
  height = 0
  ascent = 0
  /** From the left end of the piece of the equation in which it stands. */
  x = 0
  /** Of the baseline, below that of the piece. */
  y = 0
  piece: MathPiece | undefined = undefined
  private isMeasured = false

  createAlike(): CMathSlot {
    const slot = new CMathSlot()
    slot.argumentSize = this.argumentSize
    return slot
  }

  override createRun(): CTextRun {
    return createMathRun(this.paragraph)
  }

  override get staysWhenEmpty(): boolean {
    return true
  }

  splitAtCursor(): CMathSlot {
    const next = this.createAlike()
    splitContainer(this, next)
    return next
  }

  override setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void {
    super.setSelection(start, end, level)
    snapSelectionToRuns(this)
  }

  /** In one line, in the linear format or in LaTeX. */
  toLinearText(isLaTeX = false): string {
    const written = writeSlotText(this, isLaTeX)
    if (written !== undefined) return written
    const request: TextRequest = { text: '' }
    for (const item of this.content) item.collectText(request)
    return request.text ?? ''
  }

  override collectText(request: TextRequest): void {
    if (request.text !== undefined) request.text += this.toLinearText()
  }

  // Layout: `prepareLayout`, `measure`, then `setPosition`

  /** Hands down what holds around the slot. Nothing happens where nothing has changed. */
  prepareLayout(holder: CMathObject | undefined, argumentSize: number, layout: MathLayout): void {
    this.holder = holder
    if (!this.takeChange(layout, argumentSize)) return
    this.isMeasured = false
    prepareSlot(this, argumentSize, layout)
  }

  measure(): void {
    if (this.isMeasured) return
    this.isMeasured = true
    measureSlot(this)
  }

  /** Places the slot as a whole, with the left end of its baseline at the point. */
  setPosition(point: MathPoint, piece: MathPiece): void {
    placeSlot(this, point, piece)
  }

  /** Draws the slot as a whole. */
  drawElements(state: MathDrawState): void {
    drawSlot(this, state)
  }

  protected writeOwn(stream: MemoryStream): void {
    stream.writeSignedByte(this.argumentSize)
  }

  protected readOwn(stream: BinaryStreamReader): void {
    this.argumentSize = validArgumentSize(stream.readSignedByte())
  }
}

registerObjectClass(MathDFH.Slot, id => new CMathSlot(id))

function validArgumentSize(size: number | undefined = 0): number {
  return Math.max(smallestArgument, Math.min(size, largestArgument))
}

export const slotArgumentSize = recordedValue(MathDFH.SlotArgumentSize, sbyte, {
  isTarget: ofClass(MathDFH.Slot),
  get: (slot: CMathSlot) => slot.argumentSize,
  put(slot, size: number | undefined) {
    slot.argumentSize = validArgumentSize(size)
  },
  after: slot => slot.onContentChanged(),
})

/** A slot with an empty run. */
export function createMathSlot(): CMathSlot {
  const slot = new CMathSlot()
  return slot.fill([createMathRun()])
}
