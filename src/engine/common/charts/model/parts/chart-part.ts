import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import type { Place, RecordedField } from '../../../base/records/recorded-fields'
import type { FieldRecord, RecordType, Rows } from '../../../base/records/records'
import { StoredRecord } from '../../../base/records/stored-record'
import { CFormatObjectBase } from '../../../drawing/format/format-object-base'
import { Stale } from '../../../drawing/objects/drawing-staleness'
import type { CFillSpec } from '../../../drawing/format/fills'
import type { CLineSpec } from '../../../drawing/format/lines'
import type { CShapeProps } from '../../../drawing/format/shape-properties'
import { copyTextBody } from '../../../drawing/objects/shape-copy'
import { CShapeTextBody } from '../../../drawing/shape-text/shape-text-body'
import type { CChartDrawing } from '../chart-drawing'
import { chartDataSource } from '../data-source'
import { numberedFields, type NumberedFields } from '../../../base/records/numbered-fields'
import { CDataSource, type CChartTextProps } from './records'

/** The chart itself, or a part of it. */
export interface PartHolder {
  readonly drawing: CChartDrawing | undefined
}

/** What a part holds and is no value: other parts, and texts that somebody has typed. */
export type HeldObject = ChartPart | CShapeTextBody

/**
 * What a user selects in a chart, or what holds text or other parts. Everything that it has stands in `props` and changes through
 * the recorded setters beside its class. Other parts are rows of that record too; who holds a part is its `parent`.
 */
export abstract class ChartPart<Props extends FieldRecord = FieldRecord> extends CFormatObjectBase<Props> {
  declare ['constructor']: new () => this
  parent: PartHolder | undefined = undefined
  /** What the part is painted with, as of the last `recalculate` of its chart. */
  brush: Readonly<CFillSpec> | undefined = undefined
  pen: Readonly<CLineSpec> | undefined = undefined

  constructor(props: Props, id?: string) {
    super(props, id)
    this.takeHeld()
  }

  /** Undefined while the part stands in none. */
  get drawing(): CChartDrawing | undefined {
    return this.parent?.drawing
  }

  /** What is held knows who holds it. */
  takeHeld(): void {
    changeHeld(this.props, held => {
      this.take(held)
      return held
    })
  }

  /** Parts with text of their own take that too. */
  take(held: HeldObject): void {
    if (held instanceof ChartPart) held.parent = this
  }

  /** Puts another record in the place of the old one: the setters do that, and who builds a part. Nothing is recorded. */
  putProps(props: Props): void {
    changeHeld(this.props, held => {
      if (held instanceof ChartPart && held.parent === this) held.parent = undefined
      return held
    })
    const { drawing, props: before } = this
    this.props = props
    this.takeHeld()
    if (drawing && chartDataSource.referencesChanged && namesOtherCells(before, props)) drawing.onReferencesChanged()
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.takeHeld()
  }

  /** The part looks different, or has to be laid out again. */
  onChanged(stale: number): void {
    this.drawing?.onPartChanged(stale)
  }

  /** A new part that stands nowhere, with copies of all that this one holds. */
  copy(): this {
    const copy = new this.constructor()
    copy.putProps(copyHeld(this.props).share())
    return copy
  }
}

/** Records that hold parts or texts say so, since others are not looked through. */
export interface HoldingRecord {
  readonly holdsParts: true
}

/** Puts what `change` answers in the place of each part and text that the record holds, and the records in it. */
export function changeHeld<Props extends FieldRecord>(
  props: Props,
  change: (held: HeldObject) => HeldObject | undefined,
): Props {
  if (!(props instanceof StoredRecord)) return props
  let changed: Props | undefined
  for (const { get, set } of props.$table.fields) {
    const value = get(props)
    const next = changedValue(value, change)
    if (next !== value) set((changed ??= props.copy()), next)
  }
  return changed ?? props
}

function changedValue(value: unknown, change: (held: HeldObject) => HeldObject | undefined): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof ChartPart || value instanceof CShapeTextBody) return change(value)
  if (value instanceof StoredRecord) return 'holdsParts' in value ? changeHeld(value, change) : value
  if (!Array.isArray(value)) return value
  const [first]: readonly unknown[] = value
  if (!(first instanceof ChartPart || (first instanceof StoredRecord && 'holdsParts' in first))) return value
  const next = value.map(item => changedValue(item, change)).filter(item => item !== undefined)
  return next.length === value.length && next.every((item, i) => item === value[i]) ? value : next
}

/** A copy of the record with copies of all that it holds. */
export function copyHeld<Props extends FieldRecord>(props: Props): Props {
  return changeHeld(props, held => (held instanceof ChartPart ? held.copy() : copyTextBody(held))).copy()
}

/** References to cells have changed, or parts that may have some. */
function namesOtherCells(before: FieldRecord, after: FieldRecord): boolean {
  const [old, now] = [cellsNamedBy(before), cellsNamedBy(after)]
  return old.length !== now.length || old.some((item, i) => item !== now[i])
}

function cellsNamedBy(props: FieldRecord): readonly unknown[] {
  if (!(props instanceof StoredRecord)) return []
  return props.$table.fields.flatMap(({ get }) => {
    const value = get(props)
    if (value instanceof CDataSource) return value.f ?? []
    if (value instanceof StoredRecord) return 'holdsParts' in value ? cellsNamedBy(value) : []
    if (Array.isArray(value)) return value.filter(item => item instanceof ChartPart)
    return value instanceof ChartPart ? value : []
  })
}

/** Fills and lines: nothing is laid out again for them. */
const looks: ReadonlySet<string> = new Set(['spPr'])

/** The recorded setters of all fields of a part: `seriesFields.tx.set(series, …)`. */
export function partFields<Props extends FieldRecord, R extends Rows>(
  type: RecordType<Props, R>,
  first: number,
): NumberedFields<ChartPart<Props>, Props, R> {
  const place: Place<ChartPart<Props>, Props> = {
    get: part => part.props,
    put: (part, props) => part.putProps(props),
    isTarget: object => object instanceof ChartPart,
  }
  const fields = numberedFields(type, place, first, (part, field) =>
    part.onChanged(looks.has(field) ? Stale.Brush | Stale.Pen : Stale.Content),
  )
  fieldsByType.set(type, fields)
  return fields
}

/** The recorded setters of fill and line, and of the formatting of text, for code that serves all parts. */
interface LookFields {
  readonly spPr?: RecordedField<ChartPart, Readonly<CShapeProps> | undefined>
  readonly txPr?: RecordedField<ChartPart, Readonly<CChartTextProps> | undefined>
}

const fieldsByType = new Map<unknown, object>()

/** Those that the part has. */
export function lookFieldsOf({ props }: ChartPart): LookFields {
  const fields = fieldsByType.get(props.constructor) ?? {}
  return { spPr: Reflect.get(fields, 'spPr'), txPr: Reflect.get(fields, 'txPr') }
}
