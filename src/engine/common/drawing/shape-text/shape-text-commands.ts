/*
 * Forwards commands for one drawing to functions that work on its text, so that the class holds
 * nothing but the two references. Inserted items and run formatting both take the path of
 * addToParagraph. Only addItem can recalculate the shape; applyRunProps doesn't.
 */
import { drawSelectionInColumn } from '../../../word/blocks/container-drawing'
import { applyingToAll, selectAll } from '../../../word/blocks/container-selection'
import { getSelectionState } from '../../../word/blocks/container-states'
import { addToParagraph } from '../../../word/blocks/container-typing'
import { nextSearchResult } from '../../../word/blocks/text-queries'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { SelectionState } from '../../../word/text/block-element'
import type { ParagraphItem } from '../../../word/text/item-contract'
import type { CRunProps } from '../../../word/text/props/run-props'
import { CTextPrItem } from '../../../word/text/run/text-pr-item'
import type { DrawingText } from '../objects/group-walks'
import type { GraphicObjectBase } from '../objects/graphic-object-base'

/** Commands for the text of a shape or chart. */
export class ShapeTextCommands implements DrawingText {
  private readonly shape: GraphicObjectBase
  private readonly text: CBlockContainer

  constructor(shape: GraphicObjectBase, text: CBlockContainer) {
    this.shape = shape
    this.text = text
  }

  getSearchElement(forward: boolean, isCurrent: boolean): string | undefined {
    return nextSearchResult(this.text, { forward, fromCursor: isCurrent })
  }

  /** Returns nothing, because text in shapes contains no objects to which the user can jump. */
  getNextElement(): undefined {}

  visitInDirection(): void {}

  addItem(item: ParagraphItem, recalculate: boolean): void {
    addToParagraph(this.text, item)
    // A caller that adds several items can pass false for all but the last, so that the shape is
    // recalculated once.
    if (recalculate) this.shape.recalculate()
  }

  /**
   * The properties travel as an item, like inserted content. With toAll, the same call runs inside
   * applyingToAll and covers the whole text instead of the selection.
   */
  applyRunProps(props: Readonly<CRunProps>, toAll: boolean): void {
    const apply = (): void => addToParagraph(this.text, new CTextPrItem(props))
    if (toAll) applyingToAll(this.text, apply)
    else apply()
  }

  getSelectionState(): SelectionState {
    return getSelectionState(this.text)
  }

  drawSelectionOnPage(): void {
    const { viewPort } = this.text
    // Shape text has columns as its pages, so the selection is drawn column by column, and not at
    // all without a view port.
    if (viewPort) for (const column of this.text.columns.keys()) drawSelectionInColumn(this.text, column, viewPort)
  }

  selectOnPage(page: number): void {
    // The page is kept on the shape, because the text counts only its columns.
    this.shape.selectionPage = page
    selectAll(this.text)
  }
}
