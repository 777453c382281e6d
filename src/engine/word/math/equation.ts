import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { ofClass, registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { recordedValue } from '../../common/base/records/recorded-fields'
import { enumeration } from '../../common/base/records/records'
import { joinContainers, splitContainer } from '../text/containers/container-editing'
import { insertItems } from '../text/containers/item-rows'
import type { TextPlace } from '../text/cursor/text-walk'
import type { Direction, ParagraphItem } from '../text/item-contract'
import {
  createLineRun,
  type ItemLineRun,
  type LinePiece,
  type PieceBox,
  type PiecePoint,
  type SelfLaidItem,
} from '../text/layout/self-laid-item'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { RunPropsRequest } from '../text/props/run-props'
import type { CopyOptions } from '../text/run/run-copy'
import type { TextRequest } from '../text/run/run-text'
import { addText } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import type { DeleteDirection } from '../text/typing/typing'
import { layOutEquation, lineStartOf, type EquationLayout } from './equation-lines'
import { outlineAround } from './equation-track'
import { nearestPlace, placeBeyond, pointOf, selectedBoxes } from './equation-places'
import { removeInEquation, removeSelectedIn } from './equation-removal'
import { CMathContainer } from './math-container'
import { MathDFH } from './math-dfh'
import { MathJustification } from './math-kinds'
import { correctTypedMath } from './math-seams'
import { insertEquationArrayRow, insertEquationInto } from './equation-typing'
import { CMathSlot, createMathSlot } from './slot/math-slot'
import { selectedSlot } from './slot/slot-selection'
import { findNextPlace, objectAround, slotEdge, slotOf } from './slot/slot-cursor'

/** A formula in the text of a paragraph. Its content is in `root`. */
export class CEquation extends CMathContainer implements SelfLaidItem {
  readonly itemKind = 'equation'
  readonly classNumber = MathDFH.Equation
  readonly hasOwnText = true
  readonly refusesDrawings = true
  readonly allowsHyperlink = false
  readonly isCursorStop = true
  /**
   * Alignment of a displayed equation. If undefined, the setting of the document applies. It is changed with
   * `equationJustification`.
   */
  justification: MathJustification | undefined = undefined

  private ownLineRun: ItemLineRun | undefined
  /** Results of the last layout, or undefined before it. */
  layout: EquationLayout | undefined = undefined
  private spareRoot: CMathSlot | undefined

  get lineRun(): ItemLineRun {
    if (!this.ownLineRun) {
      this.ownLineRun = createLineRun(this)
      this.ownLineRun.setParagraph(this.paragraph)
    }
    return this.ownLineRun
  }

  /**
   * The slot with the content of the equation. If a damaged file has none, this is an empty slot that isn't part of the
   * equation.
   */
  get root(): CMathSlot {
    const [root] = this.content
    if (root instanceof CMathSlot) return root
    return (this.spareRoot ??= objectRegistry.withoutRegistration(createMathSlot))
  }

  /** Whether the equation is in a line with other text. Otherwise it is displayed on lines of its own. */
  get isInline(): boolean {
    return this.layout?.isInline ?? true
  }

  override setParagraph(paragraph: CParagraph | undefined): void {
    super.setParagraph(paragraph)
    this.ownLineRun?.setParagraph(paragraph)
  }

  /**
   * Called when an item of the equation has changed. Reports the change for the first line of the equation, because
   * runs inside the equation are in no line of the paragraph.
   */
  override onItemChanged(item: ParagraphItem): void {
    super.onItemChanged(item, Math.max(this.startLine, 0))
  }

  createAlike(): CEquation {
    const equation = new CEquation()
    equation.justification = this.justification
    return equation
  }

  /**
   * Returns a copy. If only a part inside an object is selected, such as in a fraction, the copy holds only that part.
   */
  override copy(options: CopyOptions): CEquation | undefined {
    const isPart = options.isSelectedOnly === true && !this.isSelected
    const root = (isPart ? selectedSlot(this.root) : this.root).copy({ ...options, isSelectedOnly: isPart })
    return root instanceof CMathSlot ? this.createAlike().fill([root]) : undefined
  }

  /**
   * Whether the equation itself is selected. If only all of its content is selected, typing continues inside the
   * equation.
   */
  override isSelectedAll(): boolean {
    return this.isSelected
  }

  /** Corrects the content of `root`, including the objects in it. */
  override correctContent(options?: { readonly keepsEmpty?: boolean }): void {
    this.root.correctContent(options)
  }

  splitAtCursor(): CEquation {
    const next = this.createAlike()
    splitContainer(this, next)
    return next
  }

  joinNext(next: ParagraphItem): boolean {
    const isEquation = next instanceof CEquation
    if (isEquation) joinContainers(this.root, next.root)
    return isEquation
  }

  /** Returns the equation as ordinary text, for containers that are nested too deeply. */
  override releaseContent(): readonly ParagraphItem[] {
    const run = new CTextRun(this.paragraph)
    addText(run, this.toLinearText())
    return [run]
  }

  /** Returns the equation as one line of text, in the linear format or in LaTeX. */
  toLinearText(isLaTeX = false): string {
    return this.root.toLinearText(isLaTeX)
  }

  override collectText(request: TextRequest): void {
    if (request.Math !== false) super.collectText(request)
  }

  /** Inserts the content of another equation at the cursor. Any other item is inserted after this equation. */
  override addAtCursor(added: ParagraphItem): void {
    if (added instanceof CEquation) insertEquationInto(this, added)
    else if (this.parent) insertItems(this.parent, this.parent.content.indexOf(this) + 1, [added])
  }

  addLineAtCursor(): boolean {
    return insertEquationArrayRow(this)
  }

  correctTyped(place: TextPlace, run: (step: () => void) => void): void {
    const slot = slotOf(place.run)
    if (slot) correctTypedMath(slot, place, run)
  }

  /** Returns undefined, because the text around an equation has different fonts. */
  override getDirectRunProps(): undefined {
    return undefined
  }

  /** Applies formatting except for the font, which is always that of equations. */
  override applyRunProps(
    { RFonts: _fonts, FontFamily: _family, ...request }: RunPropsRequest,
    toAll = false,
  ): undefined {
    super.applyRunProps(request, toAll)
  }

  // Methods that the text around the equation uses

  layOut(isInline: boolean, width: number): void {
    layOutEquation(this, isInline, width)
  }

  startOf(piece: LinePiece, free: number): number | undefined {
    return lineStartOf(this, piece, free)
  }

  pointOf(place: TextPlace): PiecePoint | undefined {
    return pointOf(place)
  }

  outlineAt(place: TextPlace): (PieceBox & { readonly piece: LinePiece }) | undefined {
    return outlineAround(place)
  }

  placeAt(piece: LinePiece, x: number, y: number): TextPlace | undefined {
    return nearestPlace(this, piece, { x, y })
  }

  selectedBoxes(piece: LinePiece): readonly PieceBox[] | undefined {
    return selectedBoxes(this, piece)
  }

  nextPlace(place: TextPlace, direction: Direction, byWord: boolean): TextPlace | undefined {
    return findNextPlace(place, direction, byWord)
  }

  placeBeyond(place: TextPlace, direction: Direction): TextPlace | undefined {
    return placeBeyond(place, direction)
  }

  partEdge(place: TextPlace, edge: 'start' | 'end'): TextPlace | undefined {
    const slot = slotOf(place.run)
    const found = slot && objectAround(slot) && slotEdge(slot, edge)
    return found?.run === place.run && found.position === place.position ? undefined : found
  }

  removeAt(place: TextPlace, direction: DeleteDirection): boolean {
    return removeInEquation(place, direction)
  }

  removeSelected(): TextPlace | undefined {
    return removeSelectedIn(this.root)
  }

  protected writeOwn(stream: MemoryStream): void {
    stream.writeSignedByte(this.justification ?? noJustification)
  }

  protected readOwn(stream: BinaryStreamReader): void {
    const stored = stream.readSignedByte()
    this.justification = Object.values(MathJustification).find(value => value === stored)
  }
}

const noJustification = -1

registerObjectClass(MathDFH.Equation, id => new CEquation(id))

export const equationJustification = recordedValue(MathDFH.EquationJustification, enumeration(MathJustification), {
  isTarget: ofClass(MathDFH.Equation),
  get: (equation: CEquation) => equation.justification,
  put(equation, justification) {
    equation.justification = justification
  },
  after: equation => equation.onContentChanged(),
})

/** Returns a new equation with `root` as its content. By default, it is empty. */
export function createEquation(root = createMathSlot()): CEquation {
  return new CEquation().fill([root])
}
