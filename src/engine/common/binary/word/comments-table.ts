/*
 * Stores comments with their replies, and connects the numbers in a file with the ids in the
 * document. Writing follows `comments.met`, so the text must be written first for its comments to
 * lead. Reading adds each comment to the document and fills `commentIds`, through which a number
 * in the file leads to the new comment.
 */
import { recordList, recordsOf } from '../../base/records/forms'
import { int32, type Kind, record } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { DocComment, DocCommentData } from '../../../word/text/marks/doc-comment'
import { deferred, copyFields } from '../stored-fields'
import type { DocyReadState } from './read-state'
import { CommentProperty, ListEntry } from './record-numbers'
import type { DocySaveContext } from './save-context'

/** A comment in files. Replies are stored without a number. */
class CStoredComment extends record({ Id: int32, ...DocCommentData.rows }) {}

/**
 * The remaining numbers are shared by comments and replies, which differ only in the Id.
 */
const { Id, Replies, ...texts } = CommentProperty
/**
 * Replies can contain replies, so this refers to `reply` before it is defined. Without the delay,
 * loading the module would fail.
 */
const replies: Kind<readonly DocCommentData[]> = recordsOf(
  ListEntry,
  deferred<DocCommentData>(() => reply),
)
const reply = recordList(DocCommentData, { ...texts, Replies: [Replies, replies] })
const storedComment = recordList(CStoredComment, { ...texts, Id, Replies: [Replies, replies] })

/** Writes the comments, beginning with those in the text, in text order. Copied text only has these. */
export function writeComments({ writer, document, comments, collector }: DocySaveContext): void {
  // Adds the comments that the text doesn't mention behind the others.
  if (!collector) for (const { id } of document.comments.items) comments.numberOf(id)
  for (const [id, number] of comments.met) {
    const comment = document.comments.getComment(id)
    // The number of a missing comment stays unused, so numbers can have gaps.
    if (!comment) continue
    const stored = copyFields(CStoredComment, comment.data)
    stored.Id = number
    writer.writeValue(ListEntry, storedComment, stored)
  }
}

export function readComments({ stream, reader, document, commentIds }: DocyReadState): void {
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type !== ListEntry) return ReadResult.ReadUnknown
    const stored = storedComment.read(stream, length)
    const comment = new DocComment(copyFields(DocCommentData, stored))
    // A comment without a number is still added, but nothing in the file can refer to it.
    if (stored.Id !== undefined) commentIds.set(stored.Id, comment.id)
    document.comments.add(comment)
    return ReadResult.ReadOk
  })
}
