import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { ofClass, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { bool, later, list, nested, record, string, type AnyRecord } from '../../../common/base/records/records'
import type { CObjectCollection, CollectedObject } from '../object-collection'

/** The numbers from 14,000 to 14,999: comments of text documents, and the classes of their objects (see `ZylDFH`). */
export const CommentDFH = {
  Comment: 14000,
  CommentData: 14001,
  Comments: 14010,
  AddComments: 14011,
  RemoveComments: 14012,
} as const

/** What somebody wrote about a text. Replies are of the same kind, and have none themselves. */
export class DocCommentData extends record({
  Text: string,
  UserId: string,
  UserName: string,
  Initials: string,
  /** When it was written, in ms since 1970, by the clock of the place. Decimal, as the screens have it. */
  Time: string,
  /** The same in UTC. */
  UtcTime: string,
  IsSolved: bool,
  /** The text that it is about, as it was then. */
  QuoteText: string,
  Replies: list(later((): AnyRecord => DocCommentData)),
}) {
  declare Replies: readonly Readonly<DocCommentData>[] | undefined
}

const noData = new DocCommentData().share()

/** A reply to a reply belongs to nothing that is shown. */
function withFlatReplies(data: Readonly<DocCommentData>): Readonly<DocCommentData> {
  if (!data.Replies?.some(reply => reply.Replies)) return data.share()
  const flat = data.copy()
  flat.Replies = data.Replies.map(reply => Object.assign(reply.copy(), { Replies: undefined }))
  return flat.share()
}

/** A comment of a document. Its marks in the text have its id. */
export class DocComment implements CollectedObject {
  readonly id: string
  readonly classNumber = CommentDFH.Comment
  /** `commentData` changes it. */
  data: Readonly<DocCommentData>
  collection: CObjectCollection<DocComment> | undefined = undefined
  /** Its place among the comments in reading order; -1 while it has none. */
  index = -1

  constructor(data: Readonly<DocCommentData> = noData, id: string = objectRegistry.newId()) {
    this.id = id
    this.data = withFlatReplies(data)
    objectRegistry.register(this)
  }

  /** Answers whether it is another one. */
  setIndex(index: number): boolean {
    const isOther = this.index !== index
    this.index = index
    return isOther
  }

  writeRecord(stream: MemoryStream): void {
    this.data.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.data = withFlatReplies(new DocCommentData().read(stream))
  }
}

registerObjectClass(CommentDFH.Comment, id => new DocComment(noData, id))

/** The recorded setter of what a comment says. */
export const commentData = recordedValue(CommentDFH.CommentData, nested(DocCommentData), {
  get: (comment: DocComment) => comment.data,
  put(comment, data: Readonly<DocCommentData> | undefined) {
    comment.data = withFlatReplies(data ?? noData)
  },
  after: ({ collection }) => collection?.onChange(),
  isTarget: ofClass(CommentDFH.Comment),
})
