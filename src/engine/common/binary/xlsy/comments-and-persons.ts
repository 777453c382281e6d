/**
 * The binary form of comments. Files have each comment twice: with everything known about it, and as a thread whose
 * authors are listed as persons. Other programs read the threads.
 */
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { CommentCoords } from '../../../cell/model/comments/comment-coords'
import { CommentData } from '../../../cell/model/comments/comment-data'
import { joinKeys } from '../../../cell/format/style-record'
import type { Workbook } from '../../../cell/model/workbook'
import { createGuid } from '../../base/guid'
import { objectRegistry } from '../../base/object-registry'
import { propertyList, recordList, recordsOf, repeated, type Form } from '../../base/records/forms'
import {
  bool,
  converted,
  int32,
  type Kind,
  later,
  list,
  nested,
  record,
  string,
  type AnyRecord,
} from '../../base/records/records'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { dateOfText } from '../../drawing/format/date-text'
import { sheetRecords } from './record-kinds'
import {
  commentCoordsNumbers,
  commentDataNumbers,
  listEntry,
  personNumbers,
  sheetCommentNumbers,
  SheetRecord,
  threadedCommentNumbers,
} from './record-numbers'
import { deferred, numbered } from '../stored-fields'

// Persons

export class Person extends record({ id: string, userId: string, providerId: string, displayName: string }) {}
const persons = recordsOf(listEntry, recordList(Person, personNumbers))

/** Authors of comments in a workbook. They keep their ids when it is saved again. */
const knownPersons = new WeakMap<Workbook, readonly Readonly<Person>[]>()

/** The authors of the threads that are being written. */
export class PersonList {
  private readonly workbook: Workbook
  /** Authors by a key of their user id, name and provider. */
  private readonly authors = new Map<string, Readonly<Person>>()

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  idOf({ userId = '', userName = '', providerId = '' }: Readonly<CommentData>): string {
    const key = joinKeys([userId, userName, providerId])
    let person = this.authors.get(key)
    if (!person) this.authors.set(key, (person = this.findPerson(userId, userName, providerId)))
    return person.id ?? ''
  }

  private findPerson(userId: string, userName: string, providerId: string): Readonly<Person> {
    const person = new Person({ displayName: userName || undefined })
    if (userId && providerId) Object.assign(person, { userId, providerId })
    const known = knownPersons.get(this.workbook) ?? []
    const usedPersons = new Set(this.authors.values())
    const same = known.find(each => !usedPersons.has(each) && each.isEqual(Object.assign(person, { id: each.id })))
    if (same) return same
    person.id = createGuid()
    knownPersons.set(this.workbook, [...known, person.share()])
    return person
  }

  write(stream: MemoryStream): void {
    persons.write(stream, [...this.authors.values()])
  }
}

/** Reads the authors of threads and returns them by their ids. */
export function readPersons(workbook: Workbook, stream: BinaryStreamReader): ReadonlyMap<string, Readonly<Person>> {
  const personList = persons.read(stream) ?? []
  knownPersons.set(workbook, personList)
  return new Map(personList.map(person => [person.id ?? '', person]))
}

// Comments

/**
 * Returns the form of a time. The model has milliseconds since 1970 as a decimal text. Files have a date and time, with
 * `digits` digits after the seconds.
 */
function timeText(digits: number): Kind<string> {
  return converted(
    string,
    (time: string) => isoText(time, digits),
    text => {
      const time = dateOfText(text)
      return time === undefined ? undefined : String(time)
    },
  )
}

function isoText(time: string, digits: number): string {
  const text = new Date(Number(time)).toISOString()
  return `${text.slice(0, digits > 0 ? 20 + digits : 19)}Z`
}

/** Returns the time, or undefined if it is not valid. */
function soundTime(time: string | undefined): string | undefined {
  return time && Number.isFinite(new Date(Number(time)).getTime()) ? time : undefined
}

const commentData: Form<CommentData> = recordList(
  CommentData,
  numbered(commentDataNumbers, {
    time: timeText(0),
    utcTime: timeText(0),
    replies: deferred(() => recordsOf(listEntry, commentData)),
  }),
)

class ThreadedComment extends record({
  dT: string,
  personId: string,
  id: string,
  done: bool,
  text: string,
  replies: list(later((): AnyRecord => ThreadedComment)),
}) {
  declare replies: readonly Readonly<ThreadedComment>[] | undefined
}

const threadedComment: Form<ThreadedComment> = recordList(
  ThreadedComment,
  numbered(threadedCommentNumbers, { dT: timeText(2), replies: repeated(deferred(() => threadedComment)) }),
)

/** A comment on a cell, or on the whole workbook. */
class SheetComment extends record({
  row: int32,
  column: int32,
  coords: nested(CommentCoords),
  data: nested(CommentData),
  thread: nested(ThreadedComment),
}) {}

const sheetComments = recordsOf(
  listEntry,
  recordList(
    SheetComment,
    numbered(sheetCommentNumbers, {
      coords: propertyList(CommentCoords, commentCoordsNumbers),
      data: commentData,
      thread: threadedComment,
    }),
  ),
)

function withSoundTimes(comment: Readonly<CommentData>): CommentData {
  return Object.assign(comment.copy(), {
    time: soundTime(comment.time),
    utcTime: soundTime(comment.utcTime),
    replies: comment.replies?.length ? comment.replies.map(withSoundTimes) : undefined,
  })
}

function toThread(comment: Readonly<CommentData>, authors: PersonList): ThreadedComment {
  const { utcTime, guid, solved, text, replies } = comment
  return new ThreadedComment({
    dT: utcTime,
    personId: authors.idOf(comment),
    id: guid,
    done: solved,
    text: text || undefined,
    replies: replies?.map(reply => toThread(reply, authors)),
  })
}

function fromThread(thread: Readonly<ThreadedComment>, authors: ReadonlyMap<string, Readonly<Person>>): CommentData {
  const { dT: utcTime, personId = '', id: guid, done: solved, text, replies } = thread
  const comment = new CommentData({ utcTime, guid, solved, text })
  const person = authors.get(personId)
  if (person) {
    const { displayName: userName, userId, providerId } = person
    Object.assign(comment, { userName, userId, providerId })
  }
  comment.replies = replies?.map(reply => fromThread(reply, authors))
  return comment
}

/**
 * Combines a comment's own record with its thread. The own record takes precedence, except that the thread has the more
 * exact time.
 */
function join(ofThread: Readonly<CommentData> | undefined, ownData: Readonly<CommentData> | undefined): CommentData {
  const joined: CommentData = (ofThread ?? new CommentData()).copy()
  if (!ownData) return joined
  joined.merge(ownData)
  joined.utcTime = ofThread?.utcTime ?? ownData.utcTime
  joined.replies = ownData.replies?.map((reply, i) => join(ofThread?.replies?.[i], reply)) ?? ofThread?.replies
  return joined
}

/** Gives a comment and its replies new ids, by which they refer to each other. */
function withIds(comment: CommentData, parent?: Readonly<CommentData>): CommentData {
  comment.id = objectRegistry.newId()
  comment.parentId = parent?.id
  comment.level = parent ? (parent.level ?? 0) + 1 : 0
  comment.replies = comment.replies?.map(reply => withIds(reply.copy(), comment))
  return comment
}

sheetRecords.register(SheetRecord.Comments, {
  isCopied: true,
  write({ comments }, context) {
    const stored = comments.flatMap(comment => {
      const data = withSoundTimes(comment)
      const { row, column, coords } = comment
      const range = row === undefined ? undefined : context.rangeInPayload(new CellRectangle(column ?? 0, row))
      if (row !== undefined && !range) return []
      return new SheetComment({ row: range?.r1, column, coords, data, thread: toThread(data, context.persons) })
    })
    sheetComments.write(context.stream, stored)
  },
  read(sheet, { stream, persons: authors }) {
    sheet.comments = (sheetComments.read(stream) ?? []).map(({ row, column, coords, data, thread }) => {
      const comment = withIds(join(thread && fromThread(thread, authors), data))
      return Object.assign(comment, { row, column, coords }).share()
    })
  },
})
