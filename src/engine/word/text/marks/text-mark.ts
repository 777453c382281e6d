import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { RecordedObject } from '../../../common/base/object-registry'
import type { ItemParent, ParagraphItem, ParagraphItemKind } from '../item-contract'
import { CParagraphItemBase } from '../run/paragraph-item-base'
import type { CopyOptions } from '../run/run-copy'

/** Raised whenever a mark comes into a text or leaves it: what was found about marks holds while it stands. */
export const markChanges = { count: 0 }

/**
 * A place in a paragraph that means something, but is no text: where a bookmark, a comment or a move begins or ends. It has
 * no width, and no cursor stands in it.
 */
export abstract class CTextMark extends CParagraphItemBase implements ParagraphItem, RecordedObject {
  abstract readonly itemKind: ParagraphItemKind
  abstract readonly classNumber: number
  /** Undefined where the copy goes without such marks. */
  abstract copy(options: CopyOptions): CTextMark | undefined
  abstract writeRecord(stream: MemoryStream): void
  abstract readRecord(stream: BinaryStreamReader): void

  override setParent(parent: ItemParent | undefined): void {
    super.setParent(parent)
    markChanges.count++
  }

  canHoldCursor(): boolean {
    return false
  }

  isCursorAtStart(): boolean {
    return true
  }

  isCursorAtEnd(): boolean {
    return true
  }

  isEmpty(): boolean {
    return true
  }

  isSelectionEmpty(): boolean {
    return true
  }

  isSelectedAll(): boolean {
    return true
  }

  applyRunProps(): undefined {}
  stepFontSize(): undefined {}
  getDirectRunProps(): undefined {}
  collectText(): void {}

  // Positions end at the mark itself.

  moveCursorToStart(): void {}
  moveCursorToEnd(): void {}
  getContentPos(): void {}
  setContentPos(): void {}
  getStartPos(): void {}
  getEndPos(): void {}
  setSelection(): void {}
  selectAll(): void {}
  removeSelection(): void {}
}
