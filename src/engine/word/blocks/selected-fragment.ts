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
  /** The element was selected with its end mark. */
  readonly isSelectedWhole: boolean
}

/** What a fragment holds beside text. The values are bits and can stand together. */
const FragmentContent = { Equations: 1, Shapes: 2, Tables: 4, NotOnlyParagraphs: 8 } as const

export interface CommentPair {
  readonly start: CParagraphCommentMark
  readonly end: CParagraphCommentMark
  readonly comment: DocComment
}

/** How a table comes into a cell. */
export const TablePaste = {
  /** As a table inside of the cell. */
  Nested: 0,
  /** Its cells take the place of those from the one with the cursor on. */
  OverCells: 1,
} as const
export type TablePaste = (typeof TablePaste)[keyof typeof TablePaste]

/** A piece of text that was copied, or is about to be put somewhere. Its elements stand in no container. */
export class CSelectedFragment {
  readonly elements: CSelectedElement[] = []
  /** Bits of `FragmentContent`, and what was found in the paragraphs: `linkElements` brings all this up to date. */
  contentFlags = 0
  drawings: readonly CParagraphDrawing[] = []
  comments: readonly CParagraphCommentMark[] = []
  bookmarks: readonly CParagraphBookmark[] = []
  equations: readonly ParagraphItem[] = []
  commentPairs: ReadonlyMap<string, CommentPair> = new Map()
  readonly pasteOptions: { Table: TablePaste } = { Table: TablePaste.Nested }
  /** Paragraphs whose marks were moved too. */
  moveParagraphs: readonly CParagraph[] = []
  /** It is no move, even when one is being recorded. */
  isNoMove = false
  /** What ended the inserted text. */
  lastElement: BlockElement | undefined = undefined

  add(element: BlockElement, isSelectedWhole: boolean): void {
    this.elements.push({ element, isSelectedWhole })
  }

  get isEmpty(): boolean {
    return this.elements.length === 0
  }

  /** In reading order, those in tables and content controls included. */
  getParagraphs(): readonly CParagraph[] {
    return paragraphsOf({ content: this.elements.map(({ element }) => element) })
  }

  /** Makes neighbours of the elements, and finds what they hold. */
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
    const holds = (isMeant: (element: BlockElement) => boolean): boolean =>
      this.elements.some(({ element }) => isMeant(element))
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

  /** Something stands in the text of which the test says yes. */
  holdsElement(isMeant: (kind: number) => boolean): boolean {
    return this.getParagraphs().some(paragraph =>
      [...runsOf(paragraph)].some(({ elements }) => elements.some(({ kind }) => isMeant(kind))),
    )
  }

  holdsNoteReferences(): boolean {
    return this.holdsElement(
      kind => kind === RunElementKind.FootnoteReference || kind === RunElementKind.EndnoteReference,
    )
  }
}
