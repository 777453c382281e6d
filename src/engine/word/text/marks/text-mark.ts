import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { RecordedObject } from '../../../common/base/object-registry'
import type { ItemParent, ParagraphItem, ParagraphItemKind } from '../item-contract'
import { CParagraphItemBase } from '../run/paragraph-item-base'
import type { CopyOptions } from '../run/run-copy'

/**
 * Counter that increases whenever a mark is added to a text or removed, and whenever a bookmark is renamed. Results of
 * a search for marks are valid as long as it stays the same.
 */
export const markChanges = { count: 0 }

/**
 * A mark in a paragraph that is not text itself, such as the start or end of a bookmark, a comment or a move. It has no
 * width, and the cursor can't be in it.
 */
export abstract class CTextMark extends CParagraphItemBase implements ParagraphItem, RecordedObject {
  abstract readonly itemKind: ParagraphItemKind
  abstract readonly classNumber: number
  /** Returns a copy, or undefined if the options exclude such marks. */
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

  // A mark has no positions inside, so these methods do nothing.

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
