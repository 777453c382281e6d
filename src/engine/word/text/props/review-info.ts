import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { platform } from '../../../common/base/platform'
import {
  double,
  enumeration,
  Kind,
  later,
  nested,
  record,
  string,
  type AnyRecord,
  type FieldRecord,
} from '../../../common/base/records/records'
import { trackChanges } from './track-changes-state'

export const ReviewType = { Common: 0, Added: 1, Removed: 2 } as const
export type ReviewType = (typeof ReviewType)[keyof typeof ReviewType]

/** Whether a tracked change is one end of a move, and which one. */
export const c_oZylRevisionsMove = { NoMove: 0, MoveTo: 1, MoveFrom: 2 } as const
export type c_oZylRevisionsMove = (typeof c_oZylRevisionsMove)[keyof typeof c_oZylRevisionsMove]

const earlierInfo = later((): AnyRecord => CReviewInfo)
earlierInfo.share = info => withoutField(info, 'PrevInfo').share()

/** Author, time and type of a tracked change. */
export class CReviewInfo extends record({
  Type: enumeration(ReviewType),
  UserId: string,
  UserName: string,
  /** Time of the change, in ms since 1970, UTC. */
  DateTime: double,
  MoveType: enumeration(c_oZylRevisionsMove),
  /** Type of the earlier change to the same text. For example, removed text may be another user's addition. */
  PrevType: enumeration(ReviewType),
  /** The earlier change to the same text. Changes before that are not kept. */
  PrevInfo: earlierInfo,
}) {
  declare PrevInfo: Readonly<CReviewInfo> | undefined

  /** Records the current user and time as those of the change. */
  stamp(): this {
    this.UserId = trackChanges.userId
    this.UserName = trackChanges.userName
    this.DateTime = platform.now()
    return this
  }

  isCurrentUser(): boolean {
    return this.UserId === trackChanges.userId
  }
}

/** A tracked change of formatting, with the properties before the change. */
export interface PropsChange<Props extends FieldRecord> {
  readonly before: Readonly<Props>
  readonly info: Readonly<CReviewInfo>
}

/**
 * Returns the kind for the tracked change of a property record, which is its last field. The properties before the
 * change contain no tracked change themselves.
 */
export function propsChange(type: () => AnyRecord): Kind<PropsChange<FieldRecord>> {
  return new PropsChangeKind(type)
}

/**
 * Returns the kind for the tracked change of a table, row or cell. Unlike with `propsChange`, merging ignores the
 * tracked change of the other record.
 */
export function tablePropsChange(type: () => AnyRecord): Kind<PropsChange<FieldRecord>> {
  const kind = new PropsChangeKind(type)
  kind.merged = lower => lower
  return kind
}

const reviewInfo = nested(CReviewInfo)

class PropsChangeKind extends Kind<PropsChange<FieldRecord>> {
  private readonly props: Kind<FieldRecord, unknown>

  constructor(type: () => AnyRecord) {
    super()
    this.props = later(type)
  }

  write(stream: MemoryStream, { before, info }: PropsChange<FieldRecord>): void {
    before.write(stream)
    info.write(stream)
  }

  read(stream: BinaryStreamReader): PropsChange<FieldRecord> | undefined {
    const before = this.props.read(stream)
    const info = reviewInfo.read(stream)
    return before && info && { before, info }
  }

  override toPlain({ before, info }: PropsChange<FieldRecord>): unknown {
    return { before: before.toObject(), info: info.toObject() }
  }

  override fromPlain(plain: unknown): PropsChange<FieldRecord> | undefined {
    if (typeof plain !== 'object' || plain === null) return undefined
    const before = this.props.fromPlain(Reflect.get(plain, 'before'))
    const info = reviewInfo.fromPlain(Reflect.get(plain, 'info'))
    return before && info && { before, info }
  }

  override isSame(a: PropsChange<FieldRecord>, b: PropsChange<FieldRecord>, exactly?: boolean): boolean {
    return a.before.isEqual(b.before, exactly) && a.info.isEqual(b.info, exactly)
  }

  override share({ before, info }: PropsChange<FieldRecord>): PropsChange<FieldRecord> {
    return Object.freeze({ before: withoutField(before, 'PrChange').share(), info: info.share() })
  }
}

/** Returns the record without a field. If the field is not set, this is the record itself. */
function withoutField<Record extends FieldRecord>(record: Record, name: string): Record {
  if (Reflect.get(record, name) === undefined) return record
  const result = record.copy()
  Reflect.set(result, name, undefined)
  return result
}

/**
 * Returns shared properties as if the tracked change had been accepted. Without a change, they are the same object,
 * whose compiled formatting is already known.
 */
export function withoutChange<Props extends { PrChange: unknown; copy(): Props; share(): Readonly<Props> }>(
  props: Readonly<Props>,
): Readonly<Props> {
  return props.PrChange === undefined ? props : copyWithoutChange(props).share()
}

/**
 * Returns a copy as if the tracked change had been accepted. In contrast, `copy` keeps the change, because recorded
 * setters rely on it.
 */
export function copyWithoutChange<Props extends { PrChange: unknown }>(props: { copy(): Props }): Props {
  const copy = props.copy()
  const tracked: { PrChange: unknown } = copy
  tracked.PrChange = undefined
  return copy
}
