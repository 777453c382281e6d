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
import { endOtherMoves, takeMoves } from './moved-texts'

/** The mark belongs to the text behind it; otherwise to that before. */
export const startsText = (mark: CTextMark): boolean => 'isStart' in mark && mark.isStart === true

/** Comments and replies are the same when their author, time and text are. */
const signOfComment = ({ UserName, Time, Text }: Readonly<DocCommentData>): string =>
  JSON.stringify([UserName, Time, Text])

/**
 * Comments and bookmarks that only the second document has come along, around the same words. They can't be rejected, but undo
 * takes them back.
 */
export class TakenMarks {
  private readonly base: Document
  /** The comments of the base that came, by the ids of those in the second document. */
  private readonly comments = new Map<string, DocComment>()
  /** The same for bookmarks. */
  private readonly bookmarkIds = new Map<string, string>()
  /** And for the names of moves. */
  private readonly moves: ReadonlyMap<string, string>
  private readonly copies: CTextMark[] = []

  constructor(base: Document, second: Document, options: ComparisonOptions) {
    this.base = base
    let next = Number(base.bookmarks.newBookmarkId())
    for (const { start } of second.bookmarks.bookmarks) {
      if (!base.bookmarks.find(start.name)) this.bookmarkIds.set(start.bookmarkId, String(next++))
    }
    this.moves = takeMoves(base, second)
    if (options.comments) this.takeComments(second)
  }

  /** A comment that both have gets the replies that it lacks. */
  private takeComments({ comments }: Document): void {
    const known = new Map(this.base.comments.items.map(comment => [signOfComment(comment.data), comment]))
    for (const comment of comments.items) {
      const own = known.get(signOfComment(comment.data))
      if (own) addReplies(own, comment.data.Replies ?? [])
      else if (comments.getMarks(comment.id)) this.comments.set(comment.id, new DocComment(comment.data))
    }
    for (const comment of this.comments.values()) this.base.comments.add(comment)
  }

  /** Stands nowhere yet. Undefined when the base has what the mark belongs to, or is not to get it. */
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

  /** Half a comment or a bookmark is none, and neither is a move of which only one place has come. */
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

/** The marks of one thing have the same. */
function nameOf(mark: CTextMark): string {
  if (mark instanceof CParagraphCommentMark) return `c${mark.commentId}`
  if (mark instanceof CMoveMark) return `m${mark.name}`
  return mark instanceof CParagraphBookmark ? `b${mark.bookmarkId}` : ''
}

function addReplies(comment: DocComment, replies: readonly Readonly<DocCommentData>[]): void {
  const { data } = comment
  const own = data.Replies ?? []
  const known = new Set(own.map(signOfComment))
  const missing = replies.filter(reply => !known.has(signOfComment(reply)))
  if (missing.length === 0) return
  const next = data.copy()
  next.Replies = [...own, ...missing].toSorted((a, b) => Number(a.Time ?? 0) - Number(b.Time ?? 0))
  commentData.set(comment, next.share())
}
