import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import { removeItem } from '../containers/item-rows'
import type { FieldDocument } from '../fields/field-document'
import { CObjectCollection, collectionContent } from '../object-collection'
import { CParagraphCommentMark } from './comment-mark'
import { commentData, CommentDFH, DocComment, type DocCommentData } from './doc-comment'
import { marksOf } from './mark-index'

/** Position of a comment's mark on a page, in mm. */
interface CommentPageMark {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  readonly commentId: string
  readonly transform: Matrix2D | undefined
}

/** The marks of a comment in the text. */
interface CommentMarks {
  readonly start: CParagraphCommentMark
  readonly end: CParagraphCommentMark
}

const content = collectionContent<DocComment>(
  CommentDFH.Comments,
  CommentDFH.AddComments,
  CommentDFH.RemoveComments,
  object => object instanceof DocComment,
)

/** The comments of a document, with their marks in the text, their order and the one that is currently shown. */
export class CCommentsManager extends CObjectCollection<DocComment> {
  readonly classNumber = CommentDFH.Comments
  /** Id of the comment that is currently shown. */
  currentId: string | null = null
  private readonly document: Pick<FieldDocument, 'paragraphs' | 'otherParagraphs' | 'fields'>
  private readonly ordered: DocComment[] = []
  private readonly pageMarks: CommentPageMark[][] = []
  private readonly marks = new Map<string, CommentMarks>()
  private knownMarks: readonly unknown[] | undefined = undefined
  /** Ids of the comments to remove at the end of `removeTogether`; undefined at other times. */
  private leaving: Set<string> | undefined = undefined

  constructor(document: Pick<FieldDocument, 'paragraphs' | 'otherParagraphs' | 'fields'>, id?: string) {
    super(content, id)
    this.document = document
  }

  getId(): string {
    return this.id
  }

  getComment(id: string): DocComment | null {
    return this.get(id) ?? null
  }

  getCurrentComment(): DocComment | null {
    return this.currentId === null ? null : this.getComment(this.currentId)
  }

  setCurrentId(id: string | null): void {
    this.currentId = id
  }

  /** Returns both marks of a comment in the text, or undefined if either is missing. */
  getMarks(id: string): CommentMarks | undefined {
    const marks = marksOf(this.document)
    if (marks !== this.knownMarks) {
      this.knownMarks = marks
      this.marks.clear()
      const open = new Map<string, CParagraphCommentMark>()
      for (const mark of marks) {
        if (!(mark instanceof CParagraphCommentMark)) continue
        const start = open.get(mark.commentId)
        if (mark.isStart) open.set(mark.commentId, mark)
        else if (start && !this.marks.has(mark.commentId)) this.marks.set(mark.commentId, { start, end: mark })
      }
    }
    return this.marks.get(id)
  }

  /** Removes the comment and its marks. During `removeTogether`, they are removed only at its end. */
  removeComment(id: string): void {
    this.removeTogether(() => this.leaving?.add(id))
  }

  /**
   * Runs `step` and then removes all comments that it has passed to `removeComment`, so that the text is searched for
   * their marks only once.
   */
  removeTogether(step: () => void): void {
    if (this.leaving) return step()
    const ids = new Set<string>()
    this.leaving = ids
    try {
      step()
    } finally {
      this.leaving = undefined
    }
    const comments = [...ids].flatMap(id => this.get(id) ?? [])
    if (comments.length === 0) return
    // The comments are removed before their marks, because a mark that is removed also removes its comment.
    for (const comment of comments) this.remove(comment)
    if (this.currentId !== null && ids.has(this.currentId)) this.currentId = null
    for (const mark of marksOf(this.document)) {
      if (mark instanceof CParagraphCommentMark && ids.has(mark.commentId)) removeItem(mark)
    }
  }

  forwardToComment(id: string, data: Readonly<DocCommentData>): void {
    const comment = this.get(id)
    if (comment) commentData.set(comment, data)
  }

  /** The comments in reading order. Comments without a place in the text are last. */
  get orderedComments(): readonly DocComment[] {
    return this.ordered
  }

  /** Updates the order of all comments. Returns the indexes that have changed, by comment id. */
  refresh(): Map<string, number> {
    const indexes = new Map(marksOf(this.document).map((mark, index) => [mark, index]))
    const placeOf = ({ id }: DocComment): number => {
      const { start } = this.getMarks(id) ?? {}
      return (start && indexes.get(start)) ?? Infinity
    }
    const known = new Map(this.ordered.map((comment, index) => [comment, index]))
    const items = this.items.toSorted((a, b) => compareNumbers(known.get(a) ?? Infinity, known.get(b) ?? Infinity))
    this.ordered.splice(0, Infinity, ...items.toSorted((a, b) => compareNumbers(placeOf(a), placeOf(b))))
    const changed = new Map<string, number>()
    this.ordered.forEach((comment, index) => {
      if (comment.setIndex(index)) changed.set(comment.id, index)
    })
    return changed
  }

  /**
   * Moves a new or moved comment to its place in the order, after other comments at the same place. Adds the indexes
   * that have changed to `changed`, by comment id, and always the index of a comment that is put at the end.
   */
  updateCommentOrder(comment: DocComment, changed = new Map<string, number>()): void {
    const { ordered } = this
    const { start } = this.getMarks(comment.id) ?? {}
    const old = ordered.indexOf(comment)
    if (old >= 0) ordered.splice(old, 1)
    const behind = ordered.findIndex(other => {
      const mark = this.getMarks(other.id)?.start
      return start !== undefined && (!mark || this.document.fields.compare(mark, start) > 0)
    })
    ordered.splice(behind < 0 ? ordered.length : behind, 0, comment)
    ordered.forEach((other, index) => {
      const isAppended = other === comment && behind < 0
      if (other.setIndex(index) || isAppended) changed.set(other.id, index)
    })
  }

  resetPageMarks(page: number): void {
    this.pageMarks[page] = []
  }

  /** Adds a mark to a page whose marks have been reset with `resetPageMarks`. */
  addPageMark(page: number, mark: CommentPageMark): void {
    this.pageMarks[page]?.push(mark)
  }

  getPageMarks(page: number): readonly CommentPageMark[] {
    return this.pageMarks[page] ?? []
  }

  /** Does nothing, because no paragraph depends on a comment. */
  protected override markUsersOf(): void {}
}

/** Compares two numbers, which can both be infinite. */
function compareNumbers(a: number, b: number): number {
  return a === b ? 0 : a - b
}
