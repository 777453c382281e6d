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
import { CFormatObjectBase, propsPlace } from '../../../common/drawing/format/format-object-base'
import type { CPresentation } from '../presentation'
import { SlideDFH } from '../slide-dfh'
import type { SlidePage } from '../slide-page'

/** What somebody wrote about a place on a slide, or about the whole presentation. Replies are of the same kind. */
export class CSlideCommentData extends record({
  text: string,
  /** When it was written, in ms since 1970, by the clock of the place. Decimal, as the screens have it. */
  time: string,
  /** The same in UTC. */
  utcTime: string,
  userId: string,
  userName: string,
  quoteText: string,
  guid: string,
  solved: bool.default(false),
  /** It is about the whole presentation. */
  document: bool.default(false),
  replies: list(later((): AnyRecord => CSlideCommentData)),
  /** Files have it, and nobody reads it. */
  further: int32,
}) {
  declare replies: readonly Readonly<CSlideCommentData>[] | undefined
}

/** With the place of its icon, in mm. */
class CSlideCommentProps extends record({ x: double, y: double, data: part(CSlideCommentData) }) {}

/** A slide, or the presentation for what is about all of it. */
export type CommentHolder = SlidePage | CPresentation

export class CSlideComment extends CFormatObjectBase<CSlideCommentProps> {
  readonly classNumber = SlideDFH.Comment
  readonly lock = new ObjectLock()
  /** Set when it comes somewhere, and kept when it is taken away: undo brings it back. */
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

  /** Part of a step. */
  setPosition(x: number, y: number): void {
    commentFields.x.set(this, x)
    commentFields.y.set(this, y)
  }
}

registerObjectClass(SlideDFH.Comment, id => new CSlideComment(undefined, 0, 0, id))

const changed = ({ holder }: CSlideComment): void => holder?.onCommentsChanged()

/** The recorded setters of a comment. */
export const commentFields = recordedFields(CSlideCommentProps, propsPlace(changed), {
  x: SlideDFH.CommentX,
  y: SlideDFH.CommentY,
  data: SlideDFH.CommentData,
})

const isHolder: IsTarget = object => 'onCommentsChanged' in object
const isComment = (object: RegisteredObject): object is CSlideComment => object instanceof CSlideComment

/** The recorded list of a slide's comments, and of those about the presentation. */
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
