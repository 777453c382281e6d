import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { ofClass, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { bool, later, list, nested, record, string, type AnyRecord } from '../../../common/base/records/records'
import type { CObjectCollection, CollectedObject } from '../object-collection'

/**
 * Numbers from 14,000 to 14,999 for changes of comments in text documents, and for the classes of their objects (see
 * `ZylDFH`).
 */
export const CommentDFH = {
  Comment: 14000,
  CommentData: 14001,
  Comments: 14010,
  AddComments: 14011,
  RemoveComments: 14012,
} as const

/** Content of a comment or a reply. Replies can't have replies themselves. */
export class DocCommentData extends record({
  Text: string,
  UserId: string,
  UserName: string,
  Initials: string,
  /** Local time at which the comment was written, in ms since 1970, as a decimal string. */
  Time: string,
  /** UTC time at which the comment was written, in ms since 1970, as a decimal string. */
  UtcTime: string,
  IsSolved: bool,
  /** The commented text, as it was when the comment was written. */
  QuoteText: string,
  Replies: list(later((): AnyRecord => DocCommentData)),
}) {
  declare Replies: readonly Readonly<DocCommentData>[] | undefined
}

const noData = new DocCommentData().share()

/** Removes replies to replies, which are never shown. */
function withFlatReplies(data: Readonly<DocCommentData>): Readonly<DocCommentData> {
  if (!data.Replies?.some(reply => reply.Replies)) return data.share()
  const flat = data.copy()
  flat.Replies = data.Replies.map(reply => Object.assign(reply.copy(), { Replies: undefined }))
  return flat.share()
}

/** A comment of a document. Its marks in the text contain its id. */
export class DocComment implements CollectedObject {
  readonly id: string
  readonly classNumber = CommentDFH.Comment
  /** Content of the comment. Changed by `commentData`. */
  data: Readonly<DocCommentData>
  collection: CObjectCollection<DocComment> | undefined = undefined
  /** Index among the comments in reading order, or -1 if it hasn't been determined yet. */
  index = -1

  constructor(data: Readonly<DocCommentData> = noData, id: string = objectRegistry.newId()) {
    this.id = id
    this.data = withFlatReplies(data)
    objectRegistry.register(this)
  }

  /** Sets the index and returns whether it has changed. */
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

/** Recorded setter for the content of a comment. */
export const commentData = recordedValue(CommentDFH.CommentData, nested(DocCommentData), {
  get: (comment: DocComment) => comment.data,
  put(comment, data: Readonly<DocCommentData> | undefined) {
    comment.data = withFlatReplies(data ?? noData)
  },
  after: ({ collection }) => collection?.onChange(),
  isTarget: ofClass(CommentDFH.Comment),
})
