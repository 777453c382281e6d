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
 * An argument of an equation or of an object in it. Its content consists of runs and objects, with a run on both sides
 * of each object. Its position is that of its baseline.
 */
export class CMathSlot extends CMathContainer implements MathSize {
  readonly itemKind = 'mathSlot'
  readonly classNumber = MathDFH.Slot
  /**
   * Steps by which the text is larger (or smaller, if negative) than the object around the slot makes it. Changed by
   * `slotArgumentSize`.
   */
  argumentSize = 0

  // Results of the layout. Lengths are in mm.

  /** Steps by which the text is larger or smaller in total, including those of the objects around the slot. */
  compiledArgumentSize = 0
  /** The object that laid the slot out; undefined for the root of an equation. */
  holder: CMathObject | undefined = undefined
  alignment: SlotAlignment = noAlignment
  width = 0
  height = 0
  ascent = 0
  /** Left end, in mm from the left end of the equation piece that contains the slot. */
  x = 0
  /** Baseline, in mm below the baseline of the equation piece. */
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

  /** Returns the content as text in one line, in the linear format or in LaTeX. */
  toLinearText(isLaTeX = false): string {
    const written = writeSlotText(this, isLaTeX)
    if (written !== undefined) return written
    const request: TextRequest = { text: '' }
    for (const item of this.content) item.collectText(request)
    return request.text ?? ''
  }

  // Layout calls `prepareLayout`, `measure` and `setPosition`, in this order.

  /** Prepares the content for `measure`. Does nothing if nothing has changed since the last layout. */
  prepareLayout(holder: CMathObject | undefined, argumentSize: number, layout: MathLayout): void {
    this.holder = holder
    if (!this.beginLayout(layout, argumentSize)) return
    this.isMeasured = false
    prepareSlot(this, argumentSize, layout)
  }

  measure(): void {
    if (this.isMeasured) return
    this.isMeasured = true
    measureSlot(this)
  }

  /** Places the slot and its content in one piece. `point` is the left end of its baseline. */
  setPosition(point: MathPoint, piece: MathPiece): void {
    placeSlot(this, point, piece)
  }

  /** Draws a slot that lies in one piece. */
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

/** Returns a new slot with an empty run. */
export function createMathSlot(): CMathSlot {
  const slot = new CMathSlot()
  return slot.fill([createMathRun()])
}
