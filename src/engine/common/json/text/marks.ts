/**
 * JSON formats of the marks in a text, such as comments and bookmarks. Ranges that begin or end outside of the written
 * text are left out.
 */
import { objectRegistry } from '../../base/object-registry'
import { enumeration, list, type Kind, type PlainObject } from '../../base/records/records'
import { CRangeMark, CRangePermission, EditorGroup } from '../../../word/document/range-marks'
import { CFieldChar, CFieldInstrText } from '../../../word/text/fields/field-char'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { CParagraphBookmark } from '../../../word/text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { DocComment, DocCommentData } from '../../../word/text/marks/doc-comment'
import { CMoveMark, CRunMoveMark } from '../../../word/text/marks/move-mark'
import { isItemParent } from '../../../word/text/paragraph/paragraph-content'
import { CTextRun } from '../../../word/text/run/text-run'
import type { CRunElement } from '../../../word/text/run/run-element'
import { deferred, isObject, jsonObject } from '../json-forms'

// Writing

type Mark = CParagraphCommentMark | CParagraphBookmark | CMoveMark | CRangeMark | CRunMoveMark

/** Returns a key that is equal for both ends of a range. */
function keyOf(mark: Mark): string {
  // The prefix keeps equal ids of different marks apart, such as comment 5 and bookmark 5. Marks
  // of moves are compared by direction and name, whether they stand in a run or between runs, so
  // one end may be in a run and the other outside. The two directions of a move with the same name
  // remain two ranges.
  if (mark instanceof CParagraphCommentMark) return `comment ${mark.commentId}`
  if (mark instanceof CParagraphBookmark) return `bookmark ${mark.bookmarkId}`
  if (mark instanceof CRangeMark) return `permission ${mark.rangeId}`
  return `${mark.isFrom ? 'from' : 'to'} ${mark.name}`
}

const isMark = (item: ParagraphItem | CRunElement): item is Mark =>
  item instanceof CParagraphCommentMark ||
  item instanceof CParagraphBookmark ||
  item instanceof CMoveMark ||
  item instanceof CRangeMark ||
  item instanceof CRunMoveMark

/** Finds the ranges and fields that begin and end within a text. */
export class WrittenMarks {
  /**
   * Keys of the ranges whose start has been seen. They stay here after the end, too.
   */
  private readonly open = new Set<string>()
  /**
   * Keys of the ranges whose start and end have both been seen, in this order.
   */
  private readonly whole = new Set<string>()
  /** Elements of the fields that are completely inside of the text. */
  private readonly fieldElements = new Set<object>()
  /**
   * The fields that have begun but not ended, the innermost last, each with its elements so far.
   */
  private readonly openFields: CRunElement[][] = []

  /**
   * The content must come in the order of the text, since an end counts only after its start. The
   * state is kept from one list to the next, so a range or field can span several paragraphs.
   */
  constructor(content: Iterable<readonly ParagraphItem[]>) {
    for (const items of content) this.collect(items)
  }

  private collect(items: readonly ParagraphItem[]): void {
    for (const item of items) {
      if (item instanceof CTextRun) for (const element of item.elements) this.collectElement(element)
      else if (isItemParent(item)) this.collect(item.content)
      else if (isMark(item)) this.collectMark(item)
    }
  }

  /**
   * Collects fields, which can be nested, and marks inside of runs. Characters need no check and
   * are skipped at once.
   */
  private collectElement(element: CRunElement): void {
    if (element.codePoint !== undefined) return
    const field = this.openFields.at(-1)
    if (element instanceof CFieldInstrText) field?.push(element)
    else if (element instanceof CRunMoveMark) this.collectMark(element)
    else if (element instanceof CFieldChar) {
      if (element.charKind === 'begin') this.openFields.push([element])
      else field?.push(element)
      // A field counts only when its end is reached. If field B lies in field A, the end of B adds
      // only the elements of B, and those of A wait for its own end. An end without a beginning
      // finds no list and adds nothing, and a field that never ends stays on the stack.
      if (element.charKind === 'end') for (const part of this.openFields.pop() ?? []) this.fieldElements.add(part)
    }
  }

  /**
   * An end without an earlier start is ignored, because that range begins outside of the text.
   */
  private collectMark(mark: Mark): void {
    const key = keyOf(mark)
    if (mark.isStart) this.open.add(key)
    else if (this.open.has(key)) this.whole.add(key)
  }

  /**
   * Marks are found by key, so the answer is the same for both ends of a range. Elements of fields
   * are found by identity, and the answer is false for anything else.
   */
  has(part: ParagraphItem | CRunElement): boolean {
    return isMark(part) ? this.whole.has(keyOf(part)) : this.fieldElements.has(part)
  }
}

/** JSON format of a comment with its replies. */
export const comment: Kind<DocCommentData> = jsonObject(DocCommentData, {
  Text: 'text',
  UserId: 'userId',
  UserName: 'author',
  Initials: 'initials',
  Time: 'date',
  UtcTime: 'dateUtc',
  IsSolved: 'done',
  QuoteText: 'quoteText',
  Replies: ['replies', list(deferred(() => comment))],
})

const { None, Everyone, Administrators, Contributors, Editors, Owners, Current } = EditorGroup

export const permission = jsonObject(CRangePermission, {
  editor: 'ed',
  group: [
    'edGrp',
    enumeration({
      none: None,
      everyone: Everyone,
      administrators: Administrators,
      contributors: Contributors,
      editors: Editors,
      owners: Owners,
      current: Current,
    }),
  ],
  firstColumn: 'colFirst',
  lastColumn: 'colLast',
  displacedBy: 'displacedBy',
})

/** Writes a mark. Returns undefined for any other item. */
export function writeMark(item: ParagraphItem | CRunElement): PlainObject | undefined {
  if (!isMark(item)) return undefined
  // Completes the type, for example to `commentRangeStart`, `bookmarkEnd` or `moveFromRangeEnd`.
  const end = item.isStart ? 'Start' : 'End'
  if (item instanceof CParagraphCommentMark) {
    // The comment itself is written only at the start of its range, and the end refers to it by
    // id. If no comment is registered under this id, the mark is written without one.
    const documentComment = item.isStart ? objectRegistry.get(item.commentId) : undefined
    return {
      id: item.commentId,
      comment: documentComment instanceof DocComment ? comment.toPlain(documentComment.data) : undefined,
      type: `commentRange${end}`,
    }
  }
  if (item instanceof CParagraphBookmark) return { id: item.bookmarkId, name: item.name, type: `bookmark${end}` }
  if (item instanceof CRangeMark) {
    // As with comments, only the start carries the details. At the end `said` is undefined, and
    // the spread below adds nothing.
    const said = item.isStart ? permission.toPlain(item.permission) : undefined
    return { id: item.rangeId, ...(isObject(said) && said), type: `perm${end}` }
  }
  // Only the two kinds of move marks are left here, and both have a name and a direction.
  return { name: item.name, type: `move${item.isFrom ? 'From' : 'To'}Range${end}` }
}
