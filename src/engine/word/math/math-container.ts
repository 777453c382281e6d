import { objectRegistry } from '../../common/base/object-registry'
import { CInlineContainer } from '../text/containers/inline-container'
import type { Direction, ParagraphItem } from '../text/item-contract'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { isMarkedRemoved } from '../text/run/run-review'
import type { TextRequest } from '../text/run/run-text'
import type { MathLayout } from './math-layout'
import { applySign, mathLineBreak } from './text/math-elements'

/**
 * Common base class of equations, their slots and their objects. A change also marks every container around it, so that
 * layout measures only these again.
 */
export abstract class CMathContainer extends CInlineContainer {
  /** Whether the container is selected as a whole, and not just all of its content. */
  isSelected = false
  private isChanged = true
  private laidOutAs = -1

  /** Returns the content as text in one line, in the linear format or in LaTeX. */
  abstract toLinearText(isLaTeX?: boolean): string

  override collectText(request: TextRequest): void {
    const { paragraph } = this
    if (request.text === undefined || isMarkedRemoved({ paragraph, reviewInfo: undefined })) return
    const content = [...runsOf(this)].some(({ reviewInfo }) => reviewInfo) ? this.copyAsAccepted() : this
    if (!(content instanceof CMathContainer)) return
    // In text outside of equations, there is a blank between a function and its argument.
    request.text += content
      .toLinearText()
      .replaceAll(applySign, ' ')
      .replaceAll(mathLineBreak, request.lineBreakText ?? ' ')
  }

  /** Returns a copy without removed parts, in which no changes are tracked. Undefined if nothing is left. */
  private copyAsAccepted(): CInlineContainer | undefined {
    return objectRegistry.withoutRegistration(() =>
      runWithoutTrackedRevisions(() => this.copy({ withoutRemoved: true })),
    )
  }

  override setParagraph(paragraph: CParagraph | undefined): void {
    super.setParagraph(paragraph)
    this.isChanged = true
  }

  override onItemChanged(_item: ParagraphItem, line: number): void {
    this.isChanged = true
    super.onItemChanged(this, line)
  }

  override onContentChanged(): void {
    this.isChanged = true
    super.onContentChanged()
  }

  override selectAll(direction: Direction): void {
    super.selectAll(direction)
    this.isSelected = true
  }

  override removeSelection(): void {
    this.isSelected = false
    super.removeSelection()
  }

  override isSelectionEmpty(): boolean {
    return !this.isSelected && super.isSelectionEmpty()
  }

  /** Returns whether the container has to be laid out again, and marks it as laid out. */
  beginLayout(layout: MathLayout, argumentSize = 0): boolean {
    const { isInline, isInFraction, isInAnyFraction } = layout
    const state = ((argumentSize + 4) << 3) | (isInline ? 4 : 0) | (isInFraction ? 2 : 0) | (isInAnyFraction ? 1 : 0)
    const isDue = this.isChanged || layout.measuresAll || state !== this.laidOutAs
    this.isChanged = false
    this.laidOutAs = state
    return isDue
  }
}
