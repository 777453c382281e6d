import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import type { Accessor, RecordedField } from '../../../base/records/recorded-fields'
import type { FieldRecord, RecordType, Rows } from '../../../base/records/records'
import { StoredRecord } from '../../../base/records/stored-record'
import { CFormatObjectBase } from '../../../drawing/format/format-object-base'
import { Stale } from '../../../drawing/objects/drawing-staleness'
import type { CFillSpec } from '../../../drawing/format/fills'
import type { CLineSpec } from '../../../drawing/format/lines'
import type { CShapeProps } from '../../../drawing/format/shape-properties'
import { copyTextBody } from '../../../drawing/objects/shape/shape-copy'
import { CShapeTextBody } from '../../../drawing/shape-text/shape-text-body'
import type { CChartDrawing } from '../chart-drawing'
import { chartDataSource } from '../data/data-source'
import { numberedFields, type NumberedFields } from '../../../base/records/numbered-fields'
import { hasSameItems } from '../../../base/same-items'
import { CDataSource, type CChartTextProps } from './records'

/** Container of a part: the chart itself or another part. */
export interface PartHolder {
  readonly drawing: CChartDrawing | undefined
}

/** An object that a part contains: another part, or text that the user has typed. */
export type HeldObject = ChartPart | CShapeTextBody

/**
 * Base class for everything in a chart that can be selected, or that contains text or other parts. All its data is in
 * `props`, which is changed only by the recorded setters declared beside each class. Contained parts are also in
 * `props`, and have this part as their `parent`.
 */
export abstract class ChartPart<Props extends FieldRecord = FieldRecord> extends CFormatObjectBase<Props> {
  declare ['constructor']: new () => this
  parent: PartHolder | undefined = undefined
  /** Fill of the part, as of the last `recalculate` of its chart. */
  brush: Readonly<CFillSpec> | undefined = undefined
  /** Outline of the part, as of the last `recalculate` of its chart. */
  pen: Readonly<CLineSpec> | undefined = undefined

  constructor(props: Props, id?: string) {
    super(props, id)
    this.adoptContent()
  }

  /** The chart that contains the part. Undefined if the part is in none. */
  get drawing(): CChartDrawing | undefined {
    return this.parent?.drawing
  }

  /** Makes this part the parent of everything that it contains. */
  adoptContent(): void {
    changeHeld(this.props, object => {
      this.adopt(object)
      return object
    })
  }

  /** Makes this part the parent of `object`. Parts with their own text override this to include the text. */
  adopt(object: HeldObject): void {
    if (object instanceof ChartPart) object.parent = this
  }

  /** Replaces `props` without recording the change. Called by the recorded setters and by code that creates parts. */
  putProps(props: Props): void {
    changeHeld(this.props, object => {
      if (object instanceof ChartPart && object.parent === this) object.parent = undefined
      return object
    })
    const { drawing, props: before } = this
    this.props = props
    this.adoptContent()
    if (drawing && chartDataSource.referencesChanged && namesOtherCells(before, props)) drawing.onReferencesChanged()
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.adoptContent()
  }

  /** Called when the part must be painted or laid out again. `stale` is a combination of `Stale` flags. */
  onChanged(stale: number): void {
    this.drawing?.onPartChanged(stale)
  }

  /** Returns a new part that is in no chart, with copies of everything that this part contains. */
  copy(): this {
    const copy = new this.constructor()
    copy.putProps(copyHeld(this.props).share())
    return copy
  }
}

/** Marks a record that can contain parts or texts. Other records are not searched for them. */
export interface HoldingRecord {
  readonly holdsParts: true
}

/**
 * Returns a copy of the record in which each part and text, also in the records it contains, is replaced by the result
 * of `change`, or removed if that is undefined. Returns `props` itself if nothing changes.
 */
export function changeHeld<Props extends FieldRecord>(
  props: Props,
  change: (object: HeldObject) => HeldObject | undefined,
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

function changedValue(value: unknown, change: (object: HeldObject) => HeldObject | undefined): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof ChartPart || value instanceof CShapeTextBody) return change(value)
  if (value instanceof StoredRecord) return 'holdsParts' in value ? changeHeld(value, change) : value
  if (!Array.isArray(value)) return value
  const [first]: readonly unknown[] = value
  if (!(first instanceof ChartPart || (first instanceof StoredRecord && 'holdsParts' in first))) return value
  const next = value.map(item => changedValue(item, change)).filter(item => item !== undefined)
  return hasSameItems(next, value) ? value : next
}

/** Returns a copy of the record with copies of everything that it contains. */
export function copyHeld<Props extends FieldRecord>(props: Props): Props {
  return changeHeld(props, object => (object instanceof ChartPart ? object.copy() : copyTextBody(object))).copy()
}

/** Whether references to cells have changed, or parts that may contain such references. */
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

/** Fields for fills and lines. Changing them doesn't require a new layout. */
const looks: ReadonlySet<string> = new Set(['spPr'])

/** Creates the recorded setters for all fields of a part, used as in `seriesFields.tx.set(series, …)`. */
export function partFields<Props extends FieldRecord, R extends Rows>(
  type: RecordType<Props, R>,
  first: number,
): NumberedFields<ChartPart<Props>, Props, R> {
  const accessor: Accessor<ChartPart<Props>, Props> = {
    get: part => part.props,
    put: (part, props) => part.putProps(props),
    isTarget: object => object instanceof ChartPart,
  }
  const fields = numberedFields(type, accessor, first, (part, field) =>
    part.onChanged(looks.has(field) ? Stale.Brush | Stale.Pen : Stale.Content),
  )
  fieldsByType.set(type, fields)
  return fields
}

/** Recorded setters for fill and line, and for text formatting. For code that works with all kinds of part. */
interface LookFields {
  readonly spPr?: RecordedField<ChartPart, Readonly<CShapeProps> | undefined>
  readonly txPr?: RecordedField<ChartPart, Readonly<CChartTextProps> | undefined>
}

const fieldsByType = new Map<unknown, object>()

/** Returns the setters that the part has. */
export function lookFieldsOf({ props }: ChartPart): LookFields {
  const fields = fieldsByType.get(props.constructor) ?? {}
  return { spPr: Reflect.get(fields, 'spPr'), txPr: Reflect.get(fields, 'txPr') }
}
