import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { int32, record, string } from '../../common/base/records/records'
import { marksOf } from '../text/marks/mark-index'
import { CTextMark } from '../text/marks/text-mark'
import type { TextPlace } from '../text/cursor/text-walk'
import { trackChanges } from '../text/props/track-changes-state'
import type { CopyOptions } from '../text/run/run-copy'
import type { Document } from './document'
import { DocumentDFH } from './document-dfh'

/** The groups of users that a range can be open to, by their numbers in files. */
export const EditorGroup = {
  None: 0,
  Everyone: 1,
  Administrators: 2,
  Contributors: 3,
  Editors: 4,
  Owners: 5,
  Current: 6,
} as const

/** What stands at the start of a range that may be edited in a protected document. */
export class CRangePermission extends record({
  editor: string,
  group: int32.default(EditorGroup.None),
  /** Of a range that covers columns of a table. */
  firstColumn: int32,
  lastColumn: int32,
  displacedBy: int32,
}) {}

const noPermission = new CRangePermission().share()

/** Where a part of a protected document begins or ends that some may edit. Both marks have its id. */
export class CRangeMark extends CTextMark {
  readonly classNumber = DocumentDFH.RangeMark
  readonly itemKind = 'rangeMark'
  rangeId: string
  isStart: boolean
  /** Only of starts. */
  permission: Readonly<CRangePermission>

  constructor(rangeId: string, isStart: boolean, permission: Readonly<CRangePermission> = noPermission, id?: string) {
    super(id)
    this.rangeId = rangeId
    this.isStart = isStart
    this.permission = permission
  }

  /** The user, or everybody, may edit. */
  get permitsUser(): boolean {
    const { editor, group } = this.permission
    const { userId, userName } = trackChanges
    return (
      group === EditorGroup.Everyone ||
      (editor !== undefined && editor !== '' && (editor === userId || editor === userName))
    )
  }

  /** A copy would open a second place with the same id. */
  copy(_options: CopyOptions): undefined {}

  writeRecord(stream: MemoryStream): void {
    stream.writeString(this.rangeId)
    stream.writeBool(this.isStart)
    this.permission.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.rangeId = stream.readString()
    this.isStart = stream.readBool()
    this.permission = new CRangePermission().read(stream).share()
  }
}

registerObjectClass(DocumentDFH.RangeMark, id => new CRangeMark('', true, undefined, id))

export interface MarkedRange {
  readonly start: CRangeMark | undefined
  readonly end: CRangeMark | undefined
}

/** The ranges of a document that may be edited although it is protected. One without both marks permits nothing. */
export class CRangeMarkRegistry {
  private readonly document: Document
  private readonly ranges = new Map<string, MarkedRange>()
  private found: readonly unknown[] | undefined = undefined

  constructor(document: Document) {
    this.document = document
  }

  get all(): ReadonlyMap<string, MarkedRange> {
    const marks = marksOf(this.document)
    if (marks === this.found) return this.ranges
    this.found = marks
    this.ranges.clear()
    for (const mark of marks) {
      if (!(mark instanceof CRangeMark)) continue
      const known = this.ranges.get(mark.rangeId) ?? { start: undefined, end: undefined }
      this.ranges.set(mark.rangeId, mark.isStart ? { ...known, start: mark } : { ...known, end: mark })
    }
    return this.ranges
  }

  /** The ids of the ranges around a place that the user may edit. */
  getRangesAt({ run }: TextPlace): ReadonlySet<string> {
    const { fields } = this.document
    const found = new Set<string>()
    for (const [id, { start, end }] of this.all) {
      if (!start?.permitsUser || !end) continue
      if (fields.compare(start, run) < 0 && fields.compare(run, end) < 0) found.add(id)
    }
    return found
  }
}

export function shareRange(a: ReadonlySet<string>, b: ReadonlySet<string>): boolean {
  return [...a].some(id => b.has(id))
}
