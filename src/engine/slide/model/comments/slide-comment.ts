import { ObjectLock } from '../../../common/base/co-editing/object-lock'
import { RecordedList } from '../../../common/base/history/content-change'
import { registerObjectClass, type IsTarget } from '../../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../../common/base/object-registry'
import { recordedFields } from '../../../common/base/records/recorded-fields'
import {
  bool,
  double,
  int32,
  later,
  list,
  part,
  record,
  reference,
  string,
  type AnyRecord,
} from '../../../common/base/records/records'
import { CFormatObjectBase, propsAccessor } from '../../../common/drawing/format/format-object-base'
import type { CPresentation } from '../presentation'
import { SlideDFH } from '../slide-dfh'
import type { SlidePage } from '../slide-page'

/** Text and author of a comment on a slide or on the whole presentation. Replies have the same type. */
export class CSlideCommentData extends record({
  text: string,
  /** Local time at which the comment was written, in ms since 1970, as decimal text. */
  time: string,
  /** Time at which the comment was written, in ms since 1970 UTC, as decimal text. */
  utcTime: string,
  userId: string,
  userName: string,
  quoteText: string,
  guid: string,
  solved: bool.default(false),
  /** Whether the comment is about the whole presentation. */
  document: bool.default(false),
  replies: list(later((): AnyRecord => CSlideCommentData)),
  /** Value from files that has no meaning here. It is kept for saving. */
  further: int32,
}) {
  declare replies: readonly Readonly<CSlideCommentData>[] | undefined
}

/** Comment data with the position of the comment's icon, in mm. */
class CSlideCommentProps extends record({ x: double, y: double, data: part(CSlideCommentData) }) {}

/** Owner of comments: a slide, or the presentation for comments about all of it. */
export type CommentHolder = SlidePage | CPresentation

export class CSlideComment extends CFormatObjectBase<CSlideCommentProps> {
  readonly classNumber = SlideDFH.Comment
  readonly lock = new ObjectLock()
  /** Slide or presentation that has the comment. Kept when the comment is removed, because undo adds it back. */
  holder: CommentHolder | undefined = undefined

  constructor(data?: Readonly<CSlideCommentData>, x = 0, y = 0, id?: string) {
    super(new CSlideCommentProps({ data, x, y }), id)
  }

  get data(): Readonly<CSlideCommentData> {
    return this.props.data
  }

  get x(): number {
    return this.props.x ?? 0
  }

  get y(): number {
    return this.props.y ?? 0
  }

  get replies(): readonly Readonly<CSlideCommentData>[] {
    return this.data.replies ?? []
  }

  /** Moves the icon to a position in mm. Must be called within an undo step. */
  setPosition(x: number, y: number): void {
    commentFields.x.set(this, x)
    commentFields.y.set(this, y)
  }
}

registerObjectClass(SlideDFH.Comment, id => new CSlideComment(undefined, 0, 0, id))

const changed = ({ holder }: CSlideComment): void => holder?.onCommentsChanged()

/** Setters for the fields of a comment. They record each change for undo. */
export const commentFields = recordedFields(CSlideCommentProps, propsAccessor(changed), {
  x: SlideDFH.CommentX,
  y: SlideDFH.CommentY,
  data: SlideDFH.CommentData,
})

const isHolder: IsTarget = object => 'onCommentsChanged' in object
const isComment = (object: RegisteredObject): object is CSlideComment => object instanceof CSlideComment

/** Recorded list of the comments on a slide, or on the whole presentation. */
export const commentList = new RecordedList<CommentHolder, CSlideComment>({
  addType: SlideDFH.AddComments,
  removeType: SlideDFH.RemoveComments,
  isTarget: isHolder,
  items: ({ slideComments }) => slideComments,
  insert(holder, position, comments) {
    for (const comment of comments) comment.holder = holder
    holder.slideComments.splice(position, 0, ...comments)
  },
  remove: ({ slideComments }, position, count) => void slideComments.splice(position, count),
  form: reference(isComment),
  accepts: ({ slideComments }, comment) => !slideComments.includes(comment),
  after: holder => holder.onCommentsChanged(),
})
