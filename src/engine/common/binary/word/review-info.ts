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
import { CReviewInfo, type PropsChange } from '../../../word/text/props/review-info'
import { ReviewRecord } from './record-numbers'

/** The number that the next tracked change of a payload gets. */
const nextIds = new WeakMap<MemoryStream, number>()

/** `writePrevious` adds what the change was made to: text, or the properties before it. */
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

/** `readPrevious` is asked for what the change was made to. */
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

/** The last moment whose year has four digits. */
const latest = Date.UTC(10_000, 0) - 1

/** To the second, such as "2023-11-14T22:13:20Z". */
function dateText(time = 0): string | undefined {
  return time > 0 && time <= latest ? `${new Date(time).toISOString().slice(0, 19)}Z` : undefined
}

function timeOf(text: string): number {
  const time = Date.parse(text)
  return Number.isNaN(time) ? platform.now() : time
}

/** A tracked change of formatting: the properties before it stand under `number`, in the form that `props` gives. */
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

  read(stream: BinaryStreamReader, length = stream.left): PropsChange<FieldRecord> | undefined {
    let before: FieldRecord | undefined
    const info = readReviewInfo(stream, length, (type, bodyLength) => {
      if (type !== this.number) return ReadResult.ReadUnknown
      before = this.props().read(stream, bodyLength)
      return ReadResult.ReadOk
    })
    return before && { before, info }
  }
}
