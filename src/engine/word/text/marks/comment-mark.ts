/*
 * Marks the start and end of commented text as two separate items in a paragraph, linked only by a
 * shared comment id. As layout passes a mark, it adds that id to the set of open comments or takes
 * it out. Copies and stored records carry just the id and the side. Changes of the id go through a
 * recorded value, which also tells the mark's parent.
 */
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { ofClass, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { string } from '../../../common/base/records/records'
import { InlineDFH } from '../containers/inline-dfh'
import { currentDocument } from '../fields/field-document'
import type { OpenMarks } from '../layout/layout-records'
import type { CopyOptions } from '../run/run-copy'
import { CTextMark } from './text-mark'

interface CommentMarkGiven {
  readonly commentId: string
  readonly isStart: boolean
}

/** The start or end mark of the text that a comment is about. */
export class CParagraphCommentMark extends CTextMark {
  readonly classNumber = InlineDFH.CommentMark
  readonly itemKind = 'commentMark'
  /** Id of the comment. Changed by `commentMarkId` when copied text gets comments of its own. */
  commentId: string
  isStart: boolean

  constructor({ commentId, isStart }: CommentMarkGiven, id?: string) {
    super(id)
    this.commentId = commentId
    this.isStart = isStart
  }

  updateOpenMarks({ comments }: OpenMarks, edge: 'start' | 'end'): void {
    // Only the start edge counts, so a caller that reports both edges of a mark changes the set
    // once.
    if (edge === 'end') return
    if (this.isStart) comments.add(this.commentId)
    else comments.delete(this.commentId)
  }

  /** Removes the whole comment, because a comment with only one mark is invalid. */
  prepareForDeletion(): void {
    currentDocument?.comments.removeComment(this.commentId)
  }

  copy({ withComments }: CopyOptions): CParagraphCommentMark | undefined {
    // The copy has the same comment id until `commentMarkId` changes it, but this mark's own
    // object id isn't passed on.
    return withComments ? new CParagraphCommentMark(this) : undefined
  }

  /**
   * `readRecord` must read the same fields in the same order.
   */
  writeRecord(stream: MemoryStream): void {
    stream.writeString(this.commentId)
    stream.writeBool(this.isStart)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.commentId = stream.readString()
    this.isStart = stream.readBool()
  }
}

registerObjectClass(InlineDFH.CommentMark, id => new CParagraphCommentMark({ commentId: '', isStart: true }, id))

export const commentMarkId = recordedValue(InlineDFH.CommentMarkId, string, {
  isTarget: ofClass(InlineDFH.CommentMark),
  get: (mark: CParagraphCommentMark) => mark.commentId,
  put(mark, id: string | undefined) {
    mark.commentId = id ?? ''
  },
  // A mark without a parent notifies nothing, and a negative `startLine` is passed as 0.
  after: mark => mark.parent?.onItemChanged(mark, Math.max(mark.startLine, 0)),
})
