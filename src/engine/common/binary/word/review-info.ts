import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { platform } from '../../base/platform'
import { type FieldRecord, Kind, string } from '../../base/records/records'
import {
  BinaryCommonReader,
  BinaryCommonWriter,
  type BodyReader,
  ReadResult,
} from '../../base/records/type-length-records'
import { c_oZylRevisionsMove, CReviewInfo, type PropsChange, ReviewType } from '../../../word/text/props/review-info'
import { ReviewRecord } from './record-numbers'

/** Number of the next tracked change in each payload. */
const nextIds = new WeakMap<MemoryStream, number>()

/**
 * Writes who made a tracked change, and when. `writePrevious` adds what was changed: the text, or the previous
 * properties.
 */
export function writeReviewInfo(
  writer: BinaryCommonWriter,
  { UserName, UserId, DateTime }: Readonly<CReviewInfo>,
  writePrevious?: () => void,
): void {
  const { stream } = writer
  const id = nextIds.get(stream) ?? 0
  nextIds.set(stream, id + 1)
  writer.writeItem(ReviewRecord.Id, () => stream.writeInt32(id))
  if (UserName) writer.writeValue(ReviewRecord.Author, string, UserName)
  writer.writeValue(ReviewRecord.Date, string, dateText(DateTime))
  if (UserId) writer.writeValue(ReviewRecord.UserId, string, UserId)
  writePrevious?.()
}

/** Reads who made a tracked change, and when. `readPrevious` is called for the records with what was changed. */
export function readReviewInfo(stream: BinaryStreamReader, length: number, readPrevious?: BodyReader): CReviewInfo {
  const info = new CReviewInfo()
  new BinaryCommonReader(stream).readRecords(length, (type, bodyLength) => {
    switch (type) {
      case ReviewRecord.Author:
        info.UserName = stream.readStringBytes(bodyLength)
        return ReadResult.ReadOk
      case ReviewRecord.Date:
        info.DateTime = timeOf(stream.readStringBytes(bodyLength))
        return ReadResult.ReadOk
      case ReviewRecord.UserId:
        info.UserId = stream.readStringBytes(bodyLength)
        return ReadResult.ReadOk
      default:
        return readPrevious?.(type, bodyLength) ?? ReadResult.ReadUnknown
    }
  })
  return info
}

/** Last moment whose year has four digits. */
const latest = Date.UTC(10_000, 0) - 1

/**
 * Returns a time to the second, such as "2023-11-14T22:13:20Z". Undefined if there is none, or if its year has more
 * than four digits.
 */
function dateText(time = 0): string | undefined {
  return time > 0 && time <= latest ? `${new Date(time).toISOString().slice(0, 19)}Z` : undefined
}

function timeOf(text: string): number {
  const time = Date.parse(text)
  return Number.isNaN(time) ? platform.now() : time
}

/** Record types of added, removed and moved text. Equations and paragraphs have different numbers for them. */
interface ReviewedRecords {
  readonly Ins: number
  readonly Del: number
  readonly MoveFrom: number
  readonly MoveTo: number
}

/**
 * Writes text that was added or removed while changes were tracked. Text that one user added and another removed is
 * written as removed text inside added text. `content` is the type of the record in a change that contains the text.
 */
export function writeReviewed(
  writer: BinaryCommonWriter,
  info: Readonly<CReviewInfo> | undefined,
  records: ReviewedRecords,
  writeText: () => void,
  content: number = ReviewRecord.Content,
): void {
  if (!isReviewed(info)) return writeText()
  const { PrevType, PrevInfo = new CReviewInfo() } = info
  const write = (type: number, change: Readonly<CReviewInfo>, writeBody: () => void): void => {
    writer.writeItem(type, () => writeReviewInfo(writer, change, () => writer.writeItem(content, writeBody)))
  }
  const writeOwn = (): void => write(recordOf(info.Type, info, records), info, writeText)
  if (PrevType !== ReviewType.Added || info.Type !== ReviewType.Removed) writeOwn()
  else write(recordOf(PrevType, PrevInfo, records), PrevInfo, writeOwn)
}

function isReviewed(info: Readonly<CReviewInfo> | undefined): info is Readonly<CReviewInfo> {
  return info?.Type === ReviewType.Added || info?.Type === ReviewType.Removed
}

function recordOf(type: ReviewType | undefined, { MoveType }: Readonly<CReviewInfo>, records: ReviewedRecords): number {
  if (type === ReviewType.Removed) return MoveType === c_oZylRevisionsMove.MoveFrom ? records.MoveFrom : records.Del
  return MoveType === c_oZylRevisionsMove.MoveTo ? records.MoveTo : records.Ins
}

/** Returns the same text for changes that are equal in a file. Empty for text that is neither added nor removed. */
export function changeKey(info: Readonly<CReviewInfo> | undefined): string {
  if (!isReviewed(info)) return ''
  const { Type, MoveType, PrevType, PrevInfo } = info
  const previous = Type === ReviewType.Removed && PrevType === ReviewType.Added
  return JSON.stringify([Type, ...identityOf(info), MoveType || 0, previous && (PrevInfo ? identityOf(PrevInfo) : [])])
}

function identityOf({ UserName, UserId, DateTime }: Readonly<CReviewInfo>): readonly unknown[] {
  return [UserName || '', UserId || '', dateText(DateTime)]
}

/** Sets the kind of a change according to the type of the record that contains it. */
export function withRecord(info: CReviewInfo, type: number, records: ReviewedRecords): CReviewInfo {
  const isRemoved = type === records.Del || type === records.MoveFrom
  info.Type = isRemoved ? ReviewType.Removed : ReviewType.Added
  if (type === records.MoveFrom) info.MoveType = c_oZylRevisionsMove.MoveFrom
  if (type === records.MoveTo) info.MoveType = c_oZylRevisionsMove.MoveTo
  return info
}

/** Returns the change of text that has the change `inner` and is inside text with the change `outer`. */
export function insideChange(
  inner: Readonly<CReviewInfo> | undefined,
  outer: Readonly<CReviewInfo>,
): Readonly<CReviewInfo> {
  if (!inner) return outer
  if (inner.Type !== ReviewType.Removed || outer.Type !== ReviewType.Added) return inner
  const both = inner.copy()
  both.PrevType = outer.Type
  both.PrevInfo = outer
  return both.share()
}

/**
 * Returns the form of a tracked change of formatting. The previous properties are stored under `number`, in the form
 * that `props` returns.
 */
export function trackedChange(number: number, props: () => Kind<FieldRecord>): Kind<PropsChange<FieldRecord>> {
  return new TrackedChange(number, props)
}

class TrackedChange extends Kind<PropsChange<FieldRecord>> {
  private readonly number: number
  private readonly props: () => Kind<FieldRecord>

  constructor(number: number, props: () => Kind<FieldRecord>) {
    super()
    this.number = number
    this.props = props
  }

  write(stream: MemoryStream, { before, info }: PropsChange<FieldRecord>): void {
    const writer = new BinaryCommonWriter(stream)
    writeReviewInfo(writer, info, () => writer.writeValue(this.number, this.props(), before))
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): PropsChange<FieldRecord> | undefined {
    let before: FieldRecord | undefined
    const info = readReviewInfo(stream, length, (type, bodyLength) => {
      if (type !== this.number) return ReadResult.ReadUnknown
      before = this.props().read(stream, bodyLength)
      return ReadResult.ReadOk
    })
    return before && { before, info }
  }
}
