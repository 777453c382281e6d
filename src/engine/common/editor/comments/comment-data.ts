/** Comment as the interface sees it, in commands and events. */
export interface EngineComment {
  zyl_getId(): string
  zyl_getText(): string
  zyl_putText(text: string): void
  /** Returns the commented text, as it was when the comment was written. */
  zyl_getQuoteText(): string
  zyl_putQuoteText(text: string): void
  /** Returns the time in ms since 1970 by the local clock, as a decimal string. */
  zyl_getTime(): string
  zyl_putTime(time: string): void
  /** Returns the time in ms since 1970 in UTC, as a decimal string. */
  zyl_getHollowMereTime(): string
  zyl_putHollowMereTime(time: string): void
  zyl_getUserId(): string
  zyl_putUserId(id: string): void
  /** Returns the name as it is stored, including the group. */
  zyl_getUserName(): string
  zyl_putUserName(name: string): void
  zyl_getSolved(): boolean
  zyl_putSolved(isSolved: boolean): void
  /** Sets the id by which other programs identify the comment. */
  zyl_putGuid(guid: string): void
  zyl_getRepliesCount(): number
  zyl_getReply(index: number): EngineComment | undefined
  zyl_addReply(reply: EngineComment): void
  /**
   * Whether the comment is about the whole document. Missing in text documents, where comments are always about text.
   */
  zyl_getDocumentFlag?(): boolean
  zyl_putDocumentFlag?(isOnDocument: boolean): void
}

/** Fields of a comment that the interface knows, with their names in sheets, slides and PDF files. */
interface CommentFields {
  text?: string | undefined
  quoteText?: string | undefined
  time?: string | undefined
  utcTime?: string | undefined
  userId?: string | undefined
  userName?: string | undefined
  solved?: boolean | undefined
  guid?: string | undefined
  document?: boolean | undefined
}

interface CommentRecord extends Readonly<CommentFields> {
  readonly replies?: readonly CommentRecord[] | undefined
}

/** Fields of a comment that the interface knows, with their names in text documents. */
interface WordCommentRecord {
  readonly Text?: string | undefined
  readonly QuoteText?: string | undefined
  readonly Time?: string | undefined
  readonly UtcTime?: string | undefined
  readonly UserId?: string | undefined
  readonly UserName?: string | undefined
  readonly IsSolved?: boolean | undefined
  readonly Replies?: readonly WordCommentRecord[] | undefined
}

const fieldNames = [
  ...(['text', 'quoteText', 'time', 'utcTime', 'userId', 'userName', 'solved', 'guid', 'document'] as const),
] satisfies readonly (keyof CommentFields)[]

abstract class CommentValues<Self extends CommentValues<Self>> implements EngineComment {
  /** Fields that are known or were set. All others stay unchanged when a comment is edited. */
  protected readonly fields: CommentFields
  protected readonly replies: Self[]
  private readonly id: string

  constructor(fields: CommentFields, replies: Self[], id: string) {
    this.fields = fields
    this.replies = replies
    this.id = id
  }

  zyl_getId(): string {
    return this.id
  }

  zyl_getText(): string {
    return this.fields.text ?? ''
  }

  zyl_putText(text: string): void {
    this.fields.text = text
  }

  zyl_getQuoteText(): string {
    return this.fields.quoteText ?? ''
  }

  zyl_putQuoteText(text: string): void {
    this.fields.quoteText = text
  }

  zyl_getTime(): string {
    return this.fields.time ?? ''
  }

  zyl_putTime(time: string): void {
    this.fields.time = time
  }

  zyl_getHollowMereTime(): string {
    return this.fields.utcTime ?? ''
  }

  zyl_putHollowMereTime(time: string): void {
    this.fields.utcTime = time
  }

  zyl_getUserId(): string {
    return this.fields.userId ?? ''
  }

  zyl_putUserId(id: string): void {
    this.fields.userId = id
  }

  zyl_getUserName(): string {
    return this.fields.userName ?? ''
  }

  zyl_putUserName(name: string): void {
    this.fields.userName = name
  }

  zyl_getSolved(): boolean {
    return this.fields.solved ?? false
  }

  zyl_putSolved(isSolved: boolean): void {
    this.fields.solved = isSolved
  }

  zyl_putGuid(guid: string): void {
    this.fields.guid = guid
  }

  zyl_getRepliesCount(): number {
    return this.replies.length
  }

  zyl_getReply(index: number): Self | undefined {
    return this.replies[index]
  }

  zyl_addReply(reply: Self): void {
    this.replies.push(reply)
  }

  /** Returns the fields that differ from `before`. The time is ignored if `before` has none. */
  protected changesSince(before: CommentValues<Self> | undefined): CommentFields {
    const changes = { ...this.fields }
    if (!before) return changes
    for (const name of fieldNames) {
      if ((changes[name] || undefined) === (before.fields[name] || undefined)) changes[name] = undefined
    }
    if (this.isOfTime(before)) changes.time = changes.utcTime = undefined
    return changes
  }

  protected get hasTime(): boolean {
    return Boolean(this.fields.utcTime || this.fields.time)
  }

  private isOfTime({ fields: { time, utcTime } }: CommentValues<Self>): boolean {
    return utcTime ? utcTime === this.fields.utcTime : !time || time === this.fields.time
  }

  /** Returns the index in `before` of each reply, which is identified by its author and time, or -1 for a new one. */
  protected placesOfReplies(before: CommentValues<Self> | undefined): readonly number[] {
    const usedIndexes = new Set<number>()
    return this.replies.map(reply => {
      const { userId, userName } = reply.fields
      const found = before?.replies.findIndex((other, index) => {
        const isOfAuthor = (other.fields.userId || other.fields.userName) === (userId || userName)
        return !usedIndexes.has(index) && isOfAuthor && reply.hasTime === other.hasTime && reply.isOfTime(other)
      })
      if (found !== undefined && found >= 0) usedIndexes.add(found)
      return found ?? -1
    })
  }
}

type RecordClass<Fields, Data> = new (fields: Fields) => Data

/** Stored comment, whose replies belong to the same class. */
interface KeptComment<Self> extends CommentRecord {
  readonly replies?: readonly Readonly<Self>[] | undefined
  copy(): Self
  merge(other: Self): Self
}

interface KeptWordComment<Self> extends WordCommentRecord {
  readonly Replies?: readonly Readonly<Self>[] | undefined
  copy(): Self
  merge(other: Self): Self
}

/** Data of a comment on a sheet, a slide or a PDF page, or on a whole workbook or presentation. */
export class zyl_CCommentData extends CommentValues<zyl_CCommentData> {
  constructor(comment: CommentRecord & { readonly id?: string | undefined } = {}, id = comment.id ?? '') {
    const { text, quoteText, time, utcTime, userId, userName, solved, guid, document, replies = [] } = comment
    const fields = { text, quoteText, time, utcTime, userId, userName, solved, guid, document }
    super(
      fields,
      replies.map(reply => new zyl_CCommentData(reply)),
      id,
    )
  }

  zyl_getDocumentFlag(): boolean {
    return this.fields.document ?? false
  }

  zyl_putDocumentFlag(isOnDocument: boolean): void {
    this.fields.document = isOnDocument
  }

  /** Returns the comment as a record of the editor. Data that the interface doesn't know is taken from `before`. */
  toRecord<Data extends KeptComment<Data>>(
    type: RecordClass<CommentFields & { replies?: readonly Data[] | undefined }, Data>,
    before?: Readonly<Data>,
  ): Data {
    const known = before && new zyl_CCommentData(before)
    const indexes = this.placesOfReplies(known)
    const answers = this.replies.map((reply, i) => reply.toRecord<Data>(type, before?.replies?.[indexes[i]!]))
    const replies = answers.length > 0 ? answers : undefined
    const changes = new type({ ...this.changesSince(known), ...(replies && { replies }) })
    return before ? Object.assign(before.copy().merge(changes), { replies }) : changes
  }
}

/** Data of a comment in a text document. */
export class zyl_CCommentDataWord extends CommentValues<zyl_CCommentDataWord> {
  constructor(comment: WordCommentRecord = {}, id = '') {
    const { Text, QuoteText, Time, UtcTime, UserId, UserName, IsSolved, Replies = [] } = comment
    const names = { userId: UserId, userName: UserName }
    super(
      { text: Text, quoteText: QuoteText, time: Time, utcTime: UtcTime, ...names, solved: IsSolved },
      Replies.map(reply => new zyl_CCommentDataWord(reply)),
      id,
    )
  }

  /** Returns the comment as a record of the editor. Data that the interface doesn't know is taken from `before`. */
  toRecord<Data extends KeptWordComment<Data>>(
    type: RecordClass<Omit<WordCommentRecord, 'Replies'> & { Replies?: readonly Data[] | undefined }, Data>,
    before?: Readonly<Data>,
  ): Data {
    const known = before && new zyl_CCommentDataWord(before)
    const indexes = this.placesOfReplies(known)
    const answers = this.replies.map((reply, i) => reply.toRecord<Data>(type, before?.Replies?.[indexes[i]!]))
    const Replies = answers.length > 0 ? answers : undefined
    const { text, quoteText, time, utcTime, userId, userName, solved } = this.changesSince(known)
    const changes = new type({
      Text: text,
      QuoteText: quoteText,
      Time: time,
      UtcTime: utcTime,
      UserId: userId,
      UserName: userName,
      IsSolved: solved,
      ...(Replies && { Replies }),
    })
    return before ? Object.assign(before.copy().merge(changes), { Replies }) : changes
  }
}
