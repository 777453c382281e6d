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

/** Groups of users who can edit a range, with their numbers in files. */
export const EditorGroup = {
  None: 0,
  Everyone: 1,
  Administrators: 2,
  Contributors: 3,
  Editors: 4,
  Owners: 5,
  Current: 6,
} as const

/** Permission at the start of a range that can be edited in a protected document. */
export class CRangePermission extends record({
  editor: string,
  group: int32.default(EditorGroup.None),
  /** First column, if the range covers columns of a table. */
  firstColumn: int32,
  /** Last column, if the range covers columns of a table. */
  lastColumn: int32,
  displacedBy: int32,
}) {}

const noPermission = new CRangePermission().share()

/** Start or end of a range that some users can edit in a protected document. Both marks have the id of the range. */
export class CRangeMark extends CTextMark {
  readonly classNumber = DocumentDFH.RangeMark
  readonly itemKind = 'rangeMark'
  rangeId: string
  isStart: boolean
  /** Only used at the start of a range. */
  permission: Readonly<CRangePermission>

  constructor(rangeId: string, isStart: boolean, permission: Readonly<CRangePermission> = noPermission, id?: string) {
    super(id)
    this.rangeId = rangeId
    this.isStart = isStart
    this.permission = permission
  }

  /** Whether the current user can edit the range, either by name or because everybody can. */
  get permitsUser(): boolean {
    const { editor, group } = this.permission
    const { userId, userName } = trackChanges
    return (
      group === EditorGroup.Everyone ||
      (editor !== undefined && editor !== '' && (editor === userId || editor === userName))
    )
  }

  /** Marks are not copied, because a range with the same id would then exist twice. */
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

/** All ranges of a document that can be edited although it is protected. A range with only one mark permits nothing. */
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

  /** Returns the ids of the ranges around a place that the current user can edit. */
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
