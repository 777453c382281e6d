import { paragraphsOf } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { findMovedTexts } from '../revisions/moved-text-groups'
import { removeItem } from '../text/containers/item-rows'
import { CParagraphBookmark } from '../text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../text/marks/comment-mark'
import { commentData, DocComment, type DocCommentData } from '../text/marks/doc-comment'
import { CMoveMark } from '../text/marks/move-mark'
import type { CTextMark } from '../text/marks/text-mark'
import type { ComparisonOptions } from './comparison-options'
import { endOtherMoves, acceptMoves } from './moved-texts'

/** Whether a mark belongs to the text after it instead of the text before it. */
export const startsText = (mark: CTextMark): boolean => 'isStart' in mark && mark.isStart === true

/** Returns a text that identifies a comment or reply by its author, time and text. */
const signatureOfComment = ({ UserName, Time, Text }: Readonly<DocCommentData>): string =>
  JSON.stringify([UserName, Time, Text])

/**
 * Comments, bookmarks and moves that are copied from the second document, around the same words. They can't be
 * rejected, but undo removes them.
 */
export class TakenMarks {
  private readonly base: Document
  /** Copied comments, by their ids in the second document. */
  private readonly comments = new Map<string, DocComment>()
  /** New ids of the copied bookmarks, by their ids in the second document. */
  private readonly bookmarkIds = new Map<string, string>()
  /** New names of the copied moves, by their names in the second document. */
  private readonly moves: ReadonlyMap<string, string>
  private readonly copies: CTextMark[] = []

  constructor(base: Document, second: Document, options: ComparisonOptions) {
    this.base = base
    let next = Number(base.bookmarks.newBookmarkId())
    for (const { start } of second.bookmarks.bookmarks) {
      if (!base.bookmarks.find(start.name)) this.bookmarkIds.set(start.bookmarkId, String(next++))
    }
    this.moves = acceptMoves(base, second)
    if (options.comments) this.copyComments(second)
  }

  /** Copies comments. One that is in both documents only gets the missing replies. */
  private copyComments({ comments }: Document): void {
    const known = new Map(this.base.comments.items.map(comment => [signatureOfComment(comment.data), comment]))
    for (const comment of comments.items) {
      const knownComment = known.get(signatureOfComment(comment.data))
      if (knownComment) addReplies(knownComment, comment.data.Replies ?? [])
      else if (comments.getMarks(comment.id)) this.comments.set(comment.id, new DocComment(comment.data))
    }
    for (const comment of this.comments.values()) this.base.comments.add(comment)
  }

  /**
   * Returns a copy of a mark that isn't in any paragraph yet. Undefined if the base already has its comment or
   * bookmark, or must not get it.
   */
  copyOf(mark: CTextMark): CTextMark | undefined {
    const copy = this.createCopy(mark)
    if (copy) this.copies.push(copy)
    return copy
  }

  private createCopy(mark: CTextMark): CTextMark | undefined {
    if (mark instanceof CParagraphCommentMark) {
      const comment = this.comments.get(mark.commentId)
      return comment && new CParagraphCommentMark({ commentId: comment.id, isStart: mark.isStart })
    }
    if (mark instanceof CMoveMark) {
      const name = this.moves.get(mark.name)
      return name === undefined ? undefined : new CMoveMark({ isStart: mark.isStart, isFrom: mark.isFrom, name })
    }
    const bookmarkId = mark instanceof CParagraphBookmark && this.bookmarkIds.get(mark.bookmarkId)
    return bookmarkId ? new CParagraphBookmark({ bookmarkId, name: mark.name, isStart: mark.isStart }) : undefined
  }

  /** Removes comments and bookmarks without both of their marks, and moves of which only one place was copied. */
  settle(): void {
    const placed = this.copies.filter(mark => mark.paragraph)
    const counts = new Map<string, number>()
    for (const mark of placed) counts.set(nameOf(mark), (counts.get(nameOf(mark)) ?? 0) + 1)
    const isWhole = (mark: CTextMark): boolean => counts.get(nameOf(mark)) === (mark instanceof CMoveMark ? 4 : 2)
    for (const mark of placed) if (!isWhole(mark)) removeItem(mark)
    for (const comment of this.comments.values()) {
      if (counts.get(`c${comment.id}`) !== 2) this.base.comments.remove(comment)
    }
    if (this.moves.size > 0) endOtherMoves(this.base, findMovedTexts(paragraphsOf(this.base)))
  }
}

/** Returns a text that is the same for all marks of one comment, bookmark or move. */
function nameOf(mark: CTextMark): string {
  if (mark instanceof CParagraphCommentMark) return `c${mark.commentId}`
  if (mark instanceof CMoveMark) return `m${mark.name}`
  return mark instanceof CParagraphBookmark ? `b${mark.bookmarkId}` : ''
}

function addReplies(comment: DocComment, replies: readonly Readonly<DocCommentData>[]): void {
  const { data } = comment
  const oldReplies = data.Replies ?? []
  const known = new Set(oldReplies.map(signatureOfComment))
  const missing = replies.filter(reply => !known.has(signatureOfComment(reply)))
  if (missing.length === 0) return
  const next = data.copy()
  next.Replies = [...oldReplies, ...missing].toSorted((a, b) => Number(a.Time ?? 0) - Number(b.Time ?? 0))
  commentData.set(comment, next.share())
}
