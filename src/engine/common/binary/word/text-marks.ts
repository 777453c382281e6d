/** Writes and reads the marks in a text: bookmarks, comments, moved text, and ranges that may be edited. */
import { recordList } from '../../base/records/forms'
import { byte, int32, string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { CRangeMark, CRangePermission } from '../../../word/document/range-marks'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { CParagraphBookmark } from '../../../word/text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { CMoveMark } from '../../../word/text/marks/move-mark'
import { KeptRecords } from './kept-records'
import type { DocyReadState } from './read-state'
import { BookmarkRecord, ContentRecord, MoveRecord, PermissionRecord } from './record-numbers'
import { moveName } from './run-content'
import type { DocySaveContext } from './save-context'

/**
 * The id is not among these fields, because start and end marks both have one while the rest is
 * written for the start only. writeMark and readPermission handle it separately.
 */
const permission = recordList(CRangePermission, {
  firstColumn: PermissionRecord.firstColumn,
  lastColumn: PermissionRecord.lastColumn,
  displacedBy: [PermissionRecord.displacedBy, byte],
  editor: PermissionRecord.editor,
  group: [PermissionRecord.group, byte],
})

/**
 * Both marks of a range must get the same number, as this is all that connects them in the file.
 * The numbers come from the context, which is asked with the id or name that the two marks share.
 * An item of any other class writes nothing.
 */
export function writeMark(context: DocySaveContext, item: ParagraphItem): void {
  const { writer, stream } = context
  if (item instanceof CParagraphBookmark) {
    const { isStart, bookmarkId, name } = item
    writer.writeItem(isStart ? ContentRecord.BookmarkStart : ContentRecord.BookmarkEnd, () => {
      writer.writeValue(BookmarkRecord.Id, int32, context.bookmarks.numberOf(bookmarkId))
      // The end of a bookmark is written without a name. readBookmark looks it up by the id of the
      // start.
      if (isStart) writer.writeValue(BookmarkRecord.Name, string, name)
      keptOfMarks.write(item, writer)
    })
  } else if (item instanceof CParagraphCommentMark) writeCommentMark(context, item)
  else if (item instanceof CMoveMark) {
    const { isStart, isFrom, name } = item
    const { MoveFromStart, MoveFromEnd, MoveToStart, MoveToEnd } = ContentRecord
    // A mark with isFrom true and isStart false gives MoveFromEnd, and one with both false gives
    // MoveToEnd.
    const type = isFrom ? (isStart ? MoveFromStart : MoveFromEnd) : isStart ? MoveToStart : MoveToEnd
    writer.writeItem(type, () => {
      // The name of a move is not stored, only its number. readMoveMark makes a name from that
      // number again, so the name may differ after loading while the marks still match.
      writer.writeValue(MoveRecord.Id, int32, context.moves.numberOf(name))
      keptOfMarks.write(item, writer)
    })
  } else if (item instanceof CRangeMark) {
    const { isStart, rangeId } = item
    writer.writeItem(isStart ? ContentRecord.PermStart : ContentRecord.PermEnd, () => {
      // Unlike the ids of other marks, this one is stored as text, so the number is turned into a
      // string first.
      writer.writeValue(PermissionRecord.Id, string, String(context.permissions.numberOf(rangeId)))
      if (isStart) permission.write(stream, item.permission)
    })
  }
}

/** Writes a mark of a comment's range, unless that comment is missing. */
function writeCommentMark(context: DocySaveContext, { commentId, isStart }: CParagraphCommentMark): void {
  const { writer, document } = context
  // Without this check, the file would have a range that refers to a comment it does not contain.
  if (!document.comments.getComment(commentId)) return
  const number = context.comments.numberOf(commentId)
  writer.writeValue(isStart ? ContentRecord.CommentStart : ContentRecord.CommentEnd, int32, number)
  // The reference has to come after the range. Reading then finds the comment in rangedComments
  // and does not create a second pair of marks.
  if (!isStart) writer.writeValue(ContentRecord.CommentReference, int32, number)
}

/**
 * Must agree with the cases in readMark, plus CommentReference, which readMarks handles itself. A
 * new type of mark has to be added in both places.
 */
const markTypes: ReadonlySet<number> = new Set([
  ContentRecord.BookmarkStart,
  ContentRecord.BookmarkEnd,
  ContentRecord.MoveFromStart,
  ContentRecord.MoveFromEnd,
  ContentRecord.MoveToStart,
  ContentRecord.MoveToEnd,
  ContentRecord.PermStart,
  ContentRecord.PermEnd,
  ContentRecord.CommentStart,
  ContentRecord.CommentEnd,
  ContentRecord.CommentReference,
])

export function isMark(type: number): boolean {
  return markTypes.has(type)
}

/** Returns an empty list for a mark without a meaning, and for one that a comparison leaves out. */
export function readMarks(state: DocyReadState, type: number, length: number): readonly ParagraphItem[] {
  // Handled apart from the other types because one reference can yield two marks.
  if (type === ContentRecord.CommentReference) return readCommentReference(state)
  const mark = readMark(state, type, length)
  return mark ? [mark] : []
}

/**
 * Reads the reference to a comment, which follows the comment's range. Without a range, the comment is attached to this
 * point.
 */
function readCommentReference({ stream, commentIds, rangedComments }: DocyReadState): readonly ParagraphItem[] {
  const commentId = commentIds.get(stream.readInt32())
  // Two cases give no marks: a number that belongs to no known comment, and a comment whose range
  // has been read already.
  if (commentId === undefined || rangedComments.has(commentId)) return []
  rangedComments.add(commentId)
  // The start comes before the end, with nothing between them, which makes an empty range at this
  // point.
  return [true, false].map(isStart => new CParagraphCommentMark({ commentId, isStart }))
}

function readMark(state: DocyReadState, type: number, length: number): ParagraphItem | undefined {
  switch (type) {
    case ContentRecord.BookmarkStart:
    case ContentRecord.BookmarkEnd:
      return readBookmark(state, type === ContentRecord.BookmarkStart, length)
    case ContentRecord.MoveToStart:
    case ContentRecord.MoveToEnd:
      if (!state.isComparison) return readMoveMark(state, type, length)
      // A comparison leaves out the marks at the target of a move but notes that there was a
      // change. Marks at its source are still read.
      state.hasTrackedChanges = true
      return undefined
    case ContentRecord.MoveFromStart:
    case ContentRecord.MoveFromEnd:
      return readMoveMark(state, type, length)
    case ContentRecord.CommentStart:
    case ContentRecord.CommentEnd: {
      const commentId = state.commentIds.get(state.stream.readInt32())
      if (commentId === undefined) return undefined
      // Records that the comment has a range, which is what readCommentReference checks later.
      state.rangedComments.add(commentId)
      return new CParagraphCommentMark({ commentId, isStart: type === ContentRecord.CommentStart })
    }
    case ContentRecord.PermStart:
    case ContentRecord.PermEnd:
      return readPermission(state, type === ContentRecord.PermStart, length)
    default:
      return undefined
  }
}

/** Unknown records of marks, such as the columns of a table or the author of a move. */
const keptOfMarks = new KeptRecords()

function readBookmark(state: DocyReadState, isStart: boolean, length: number): CParagraphBookmark {
  const { stream, reader, bookmarkNames } = state
  // The id '0' and the empty name remain if the file has no records for them.
  const mark = new CParagraphBookmark({ bookmarkId: '0', name: '', isStart })
  reader.readRecords(length, (type, bodyLength) => {
    if (type === BookmarkRecord.Id) mark.bookmarkId = String(stream.readInt32())
    else if (type === BookmarkRecord.Name) mark.name = stream.readStringBytes(bodyLength)
    else return keptOfMarks.keep(mark, stream, type, bodyLength)
    return ReadResult.ReadOk
  })
  // Depends on the start being read before its end. An end whose start has not been met gets an
  // empty name, and a later start with the same id replaces the name for the ends after it.
  if (isStart) bookmarkNames.set(mark.bookmarkId, mark.name)
  else mark.name = bookmarkNames.get(mark.bookmarkId) ?? ''
  return mark
}

function readMoveMark(state: DocyReadState, type: number, length: number): CMoveMark {
  const { stream, reader } = state
  const { MoveFromStart, MoveFromEnd, MoveToStart } = ContentRecord
  // The name for number 0 remains if the mark has no Id record.
  const mark = new CMoveMark({
    isStart: type === MoveFromStart || type === MoveToStart,
    isFrom: type === MoveFromStart || type === MoveFromEnd,
    name: moveName(0),
  })
  reader.readRecords(length, (inner, innerLength) => {
    if (inner !== MoveRecord.Id) return keptOfMarks.keep(mark, stream, inner, innerLength)
    mark.name = moveName(stream.readInt32())
    return ReadResult.ReadOk
  })
  return mark
}

function readPermission(state: DocyReadState, isStart: boolean, length: number): CRangeMark {
  const { stream, reader } = state
  const start = stream.pos
  let id = ''
  reader.readRecords(length, (type, bodyLength) => {
    if (type === PermissionRecord.Id) id = stream.readStringBytes(bodyLength)
    return ReadResult.ReadOk
  })
  // The id is needed for both kinds of mark, the permission only for a start. Going back lets
  // permission.read go through the same bytes from the beginning.
  stream.seek(start)
  return new CRangeMark(id, isStart, isStart ? permission.read(stream, length).share() : undefined)
}
