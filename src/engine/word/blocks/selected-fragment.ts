import { BlockElementType, type BlockElement } from '../text/block-element'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { RunElementKind, type ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CParagraphBookmark } from '../text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../text/marks/comment-mark'
import type { DocComment } from '../text/marks/doc-comment'
import { marksOf } from '../text/marks/mark-index'
import type { CParagraph } from '../text/paragraph/paragraph'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { getText } from '../text/paragraph/paragraph-text'
import type { TextOptions } from '../text/run/run-text'
import { paragraphsOf } from './container-selection'

interface CSelectedElement {
  readonly element: BlockElement
  /** Whether the element was selected including its end mark. */
  readonly isSelectedWhole: boolean
}

/** Flags for what a fragment holds besides text. They can be combined. */
const FragmentContent = { Equations: 1, Shapes: 2, Tables: 4, NotOnlyParagraphs: 8 } as const

export interface CommentPair {
  readonly start: CParagraphCommentMark
  readonly end: CParagraphCommentMark
  readonly comment: DocComment
}

/** How a table is pasted into a table cell. */
export const TablePaste = {
  /** Inserts the table inside the cell. */
  Nested: 0,
  /** Replaces existing cells, starting at the cell with the cursor. */
  OverCells: 1,
} as const
export type TablePaste = (typeof TablePaste)[keyof typeof TablePaste]

/** A piece of text that was copied or is about to be inserted. Its elements don't belong to a container. */
export class CSelectedFragment {
  readonly elements: CSelectedElement[] = []
  /** Flags of `FragmentContent`. Updated by `linkElements`, like the lists of contents below. */
  contentFlags = 0
  drawings: readonly CParagraphDrawing[] = []
  comments: readonly CParagraphCommentMark[] = []
  bookmarks: readonly CParagraphBookmark[] = []
  equations: readonly ParagraphItem[] = []
  commentPairs: ReadonlyMap<string, CommentPair> = new Map()
  readonly pasteOptions: { Table: TablePaste } = { Table: TablePaste.Nested }
  /** Further paragraphs whose marks were moved with the text. */
  moveParagraphs: readonly CParagraph[] = []
  /** Whether the insertion doesn't count as a move, even while a move is being recorded. */
  isNoMove = false
  /** The element in which the inserted text ends, set by the insertion. */
  lastElement: BlockElement | undefined = undefined

  add(element: BlockElement, isSelectedWhole: boolean): void {
    this.elements.push({ element, isSelectedWhole })
  }

  get isEmpty(): boolean {
    return this.elements.length === 0
  }

  /** Returns all paragraphs in reading order, including those in tables and content controls. */
  getParagraphs(): readonly CParagraph[] {
    return paragraphsOf({ content: this.elements.map(({ element }) => element) })
  }

  /** Links the elements as neighbours, and updates the lists of what they hold. */
  linkElements(): void {
    this.elements.forEach(({ element }, i) => {
      element.index = i
      element.previous = this.elements[i - 1]?.element
      element.next = this.elements[i + 1]?.element
      element.moveCursorToEnd()
    })
    const drawings: CParagraphDrawing[] = []
    const equations: ParagraphItem[] = []
    const collect = (items: readonly ParagraphItem[]): void => {
      for (const item of items) {
        if (item.hasOwnText) equations.push(item)
        else if (isItemParent(item)) collect(item.content)
      }
    }
    const paragraphs = this.getParagraphs()
    for (const paragraph of paragraphs) {
      collect(paragraph.content)
      for (const { elements } of runsOf(paragraph)) {
        for (const element of elements) if (element instanceof CParagraphDrawing) drawings.push(element)
      }
    }
    const marks = marksOf({ paragraphs, otherParagraphs: [] })
    const comments = marks.filter(mark => mark instanceof CParagraphCommentMark)
    const bookmarks = marks.filter(mark => mark instanceof CParagraphBookmark)
    Object.assign(this, { drawings, comments, bookmarks, equations })
    const holds = (matches: (element: BlockElement) => boolean): boolean =>
      this.elements.some(({ element }) => matches(element))
    this.contentFlags =
      (equations.length > 0 ? FragmentContent.Equations : 0) |
      (drawings.some(({ graphic }) => graphic?.getParagraphs !== undefined) ? FragmentContent.Shapes : 0) |
      (holds(element => element.elementType === BlockElementType.Table) ? FragmentContent.Tables : 0) |
      (holds(element => !isParagraph(element)) ? FragmentContent.NotOnlyParagraphs : 0)
  }

  getText(options?: TextOptions): string {
    return this.getParagraphs()
      .map(paragraph => getText(paragraph, { includeNumbering: false, ...options }))
      .join('')
  }

  /** Whether the text holds an element for whose kind `matches` returns true. */
  holdsElement(matches: (kind: number) => boolean): boolean {
    return this.getParagraphs().some(paragraph =>
      [...runsOf(paragraph)].some(({ elements }) => elements.some(({ kind }) => matches(kind))),
    )
  }

  holdsNoteReferences(): boolean {
    return this.holdsElement(
      kind => kind === RunElementKind.FootnoteReference || kind === RunElementKind.EndnoteReference,
    )
  }
}
