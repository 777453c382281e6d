/** Converts slide comments to and from the records of files: one flat list for each slide, numbered for each author. */
import { int32, nested, record, string } from '../../../common/base/records/records'
import { dateOfText, dateText, wholeSeconds } from '../../../common/drawing/format/date-text'
import { groupBy } from '../../../common/base/groups'
import { CSlideComment, CSlideCommentData } from './slide-comment'

/** Author of comments in a file. Users with the same name share one record. */
export class CCommentAuthor extends record({
  name: string,
  initials: string,
  id: int32,
  /** Number of the author's latest comment. */
  lastNumber: int32,
}) {}

/** Extension of a comment. Its value has no meaning here and is written back unchanged. */
export class CCommentExtension extends record({ further: int32 }) {}

/** Comment or reply as a file stores it. */
export class CWriteCommentData extends record({
  authorId: int32,
  date: string,
  /** Position among the author's comments, from 1. */
  number: int32,
  /** Horizontal position in file units, 22.66 per mm. */
  x: int32,
  /** Vertical position in file units, 22.66 per mm. */
  y: int32,
  text: string,
  /** Author id of the comment that this one replies to. Missing or 0 if this is not a reply. */
  parentAuthorId: int32,
  /** Number of the comment that this one replies to. Missing or 0 if this is not a reply. */
  parentNumber: int32,
  /** Text with the fields that have no place of their own in files. See buildAdditionalData(). */
  additionalData: string,
  extension: nested(CCommentExtension),
}) {}

const unitsPerMillimetre = 22.66
/**
 * Amount that is added to lengths before they are truncated. Otherwise, the rounding error of the division would move
 * comments with every save.
 */
const rounding = 0.001
/** Vertical distance from a comment to its first reply, and from one reply to the next, in file units. */
const replyDistance = 136

const toUnits = (length: number): number => Math.trunc(length * unitsPerMillimetre + Math.sign(length) * rounding)

/** Authors of the comments in one file, numbered from 1. */
export class CommentAuthors {
  private readonly byName = new Map<string, CCommentAuthor>()

  get list(): readonly CCommentAuthor[] {
    return [...this.byName.values()]
  }

  /**
   * Counts one more comment of an author, who is added if necessary. Returns the author's id and the comment's number.
   */
  next(name: string): { readonly authorId: number; readonly number: number } {
    let author = this.byName.get(name)
    if (!author) {
      const initials = name
        .split(/\s+/)
        .map(word => (word === '' ? '' : String.fromCodePoint(word.codePointAt(0) ?? 0)))
        .join('')
      author = new CCommentAuthor({ name, initials, id: this.byName.size + 1, lastNumber: 0 })
      this.byName.set(name, author)
    }
    const number = (author.lastNumber ?? 0) + 1
    author.lastNumber = number
    return { authorId: author.id ?? 0, number }
  }
}

export function collectCommentsForWrite(
  comments: readonly CSlideComment[],
  authors: CommentAuthors,
): readonly CWriteCommentData[] {
  return comments.flatMap(({ data, replies, x, y }) => {
    const [left, top] = [toUnits(x), toUnits(y)]
    const record = toRecord(data, authors, left, top)
    const answers = replies.map((reply, index) => {
      const answer = toRecord(reply, authors, left, top + replyDistance * (index + 1))
      answer.parentAuthorId = record.authorId
      answer.parentNumber = record.number
      return answer
    })
    return [record, ...answers]
  })
}

function toRecord(data: Readonly<CSlideCommentData>, authors: CommentAuthors, x: number, y: number): CWriteCommentData {
  const { text, time, userName = '', further } = data
  return new CWriteCommentData({
    ...authors.next(userName),
    date: time ? dateText(Number(time)).replace('Z', '') : undefined,
    x,
    y,
    text,
    extension: further === undefined ? undefined : new CCommentExtension({ further }),
    additionalData: buildAdditionalData(data) || undefined,
  })
}

/**
 * Builds comments from the records of a file. `authorNames` maps author ids to names. Nothing is left out, because the
 * next save would lose it: comments by unknown authors get an empty name, and replies to missing comments become
 * comments. `isOnDocument` marks the comments as being about the whole presentation.
 */
export function buildCommentsFromRecords(
  records: readonly CWriteCommentData[],
  authorNames: ReadonlyMap<number, string>,
  isOnDocument = false,
): readonly CSlideComment[] {
  const numbers = new Set(records.filter(record => !parentOf(record)).map(numberOf))
  const isReply = (record: CWriteCommentData): boolean => numbers.has(parentOf(record) ?? '')
  const dataOf = (record: CWriteCommentData): CSlideCommentData =>
    fromRecord(record, authorNames.get(record.authorId ?? 0) ?? '')
  // Other programs can give several comments the same number, and write replies before their comment.
  const repliesTo = groupBy(records.filter(isReply), parentOf)
  return records
    .filter(record => !isReply(record))
    .map(record => {
      const { x = 0, y = 0 } = record
      const data = dataOf(record)
      const replies = repliesTo.get(numberOf(record))
      repliesTo.delete(numberOf(record))
      if (isOnDocument) data.document = true
      if (replies) data.replies = replies.map(reply => dataOf(reply).share())
      return new CSlideComment(data.share(), x / unitsPerMillimetre, y / unitsPerMillimetre)
    })
}

/** Returns what identifies a comment in its list: the author's id and the comment's number. */
const numberOf = ({ authorId, number }: CWriteCommentData): string => `${authorId}/${number}`

/** Returns the `numberOf` of the comment that a record replies to. Undefined if it is not a reply. */
const parentOf = ({ parentAuthorId, parentNumber }: CWriteCommentData): string | undefined =>
  parentAuthorId && parentNumber ? `${parentAuthorId}/${parentNumber}` : undefined

function fromRecord(
  { text, date, extension, authorId, additionalData }: CWriteCommentData,
  userName: string,
): CSlideCommentData {
  const time = date === undefined ? undefined : dateOfText(date)
  const data = new CSlideCommentData({ text, userName, further: extension?.further, userId: String(authorId ?? '') })
  if (time !== undefined) data.time = String(time)
  return Object.assign(data, readAdditionalData(additionalData ?? ''))
}

const prefix = 'pinwold_data:'

/** Returns the text for `CWriteCommentData.additionalData`, or "" if the user's id or name is missing. */
export function buildAdditionalData({
  userId,
  userName,
  solved,
  utcTime,
  guid,
  quoteText,
}: Readonly<CSlideCommentData>): string {
  if (!userId || !userName) return ''
  const time = utcTime && dateText(wholeSeconds(Number(utcTime)))
  const fields = [userId, userName, solved ? '1' : '0', time, guid, quoteText]
  return prefix + fields.map((value, tag) => (value ? `${tag};${value.length};${value};` : '')).join('')
}

/** Reads the fields in `CWriteCommentData.additionalData`. They take precedence over the other fields of the record. */
export function readAdditionalData(text: string): Partial<CSlideCommentData> {
  const values: (string | undefined)[] = []
  let rest = text.startsWith(prefix) ? text.slice(prefix.length) : ''
  for (let head = /^(\d);(\d+);/.exec(rest); head; head = /^(\d);(\d+);/.exec(rest)) {
    const start = head[0].length
    const end = start + Number(head[2])
    values[Number(head[1])] = rest.slice(start, end)
    rest = rest.slice(end + 1)
  }
  const [userId, userName, solved, time, guid, quoteText] = values
  const utcTime = time === undefined ? undefined : dateOfText(time)
  return {
    ...(userId && { userId }),
    ...(userName && { userName }),
    ...(solved === '1' && { solved: true }),
    ...(utcTime !== undefined && { utcTime: String(utcTime) }),
    ...(guid && { guid }),
    ...(quoteText && { quoteText }),
  }
}
