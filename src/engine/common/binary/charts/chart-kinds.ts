/** Kinds in which the values of charts are stored in files. */
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { childRecords, countedRecords, SharedReading, UnreadRecords } from '../../base/records/forms'
import {
  bool,
  converted,
  double,
  enumeration,
  int32,
  Kind,
  list,
  nested,
  record,
  type FieldRecord,
} from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { bytes } from '../../drawing/format/bytes-kind'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CTextBodyProps } from '../../drawing/format/text-body-properties'
import type { ChartPart } from '../../charts/model/parts/chart-part'
import { CChartTextProps } from '../../charts/model/parts/records'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'
import { inRecord } from '../drawing/kind-records'
import { storedShapeProps } from '../drawing/shape-properties'
import { storedBodyProps } from '../drawing/text-body-records'
import { storedListStyle, storedTextParagraphProps, storedTextProps } from '../drawing/text-records'
import { theValue } from './record-numbers'

// Values in a record of their own

export const intElement = inRecord(theValue, int32)
export const doubleElement = inRecord(theValue, double)

/** A value of an enumeration, in a record of its own. */
export function codeElement<Value extends number>(values: Readonly<Record<string, Value>>): Kind<Value> {
  return inRecord(theValue, enumeration(values))
}

const storedBool = inRecord(theValue, bool)

class BoolElement extends Kind<boolean> {
  write(stream: MemoryStream, value: boolean): void {
    storedBool.write(stream, value)
  }

  read(stream: BinaryStreamReader): boolean {
    return storedBool.read(stream) ?? true
  }
}

/** A boolean in a record of its own. An empty record means true. */
export const boolElement: Kind<boolean> = new BoolElement()

/**
 * Stores values that are often equal, such as the formatting of thousands of points. Equal bytes in a file are read
 * only once, and share one record.
 */
class SharedInFile<Value extends FieldRecord> extends Kind<Value> {
  private readonly form: Kind<Value, unknown>
  private readonly type: new () => Value
  private readonly files = new WeakMap<BinaryStreamReader, SharedReading<Value>>()

  constructor(type: new () => Value, form: Kind<Value, unknown>) {
    super()
    this.type = type
    this.form = form
  }

  write(stream: MemoryStream, value: Value): void {
    this.form.write(stream, value)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): Value {
    let known = this.files.get(stream)
    if (!known) {
      known = new SharedReading({ read: (reader, size) => this.form.read(reader, size) ?? new this.type() })
      this.files.set(stream, known)
    }
    return known.read(stream, length)
  }
}

export const shapeProps: Kind<CShapeProps> = new SharedInFile(CShapeProps, storedShapeProps)

/**
 * Record type for the preserved records that were next to a value. It is only used in memory, and never occurs in
 * files.
 */
const besideType = 255

/**
 * A record that contains the value, or is empty if the value has no properties. Unknown records next to the value are
 * preserved.
 */
class PerhapsEmpty<Value extends FieldRecord> extends Kind<Value> {
  private readonly type: new () => Value
  private readonly form: Kind<Value, unknown>

  constructor(type: new () => Value, form: Kind<Value, unknown>) {
    super()
    this.type = type
    this.form = form.withoutLength
  }

  write(stream: MemoryStream, value: Value): void {
    const { unread } = value
    const beside = unread?.[0] === besideType ? recordsBeside(unread) : undefined
    const ownValue = beside ? value.copy() : value
    if (beside) ownValue.unread = beside.inside
    if (ownValue.hasAny()) new BinaryCommonWriter(stream).writeValue(theValue, this.form, ownValue)
    if (beside) stream.writeBytes(beside.outside)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): Value {
    let value: Value | undefined
    const beside = new UnreadRecords(stream)
    new BinaryCommonReader(stream).readRecords(length, (type, size) => {
      if (type === theValue && !value) {
        value = this.form.read(stream, size) ?? new this.type()
        return ReadResult.ReadOk
      }
      // `add` has to start at the length of the record.
      stream.seek(stream.pos - 4)
      beside.add()
      return ReadResult.ReadOk
    })
    value ??= new this.type()
    const { bytes: outside } = beside
    if (!outside) return value
    const all = new MemoryStream()
    new BinaryCommonWriter(all).writeItem(besideType, () => all.writeBytes(outside))
    if (value.unread) all.writeBytes(value.unread)
    // The value can be shared with others, so a copy is changed.
    const whole = value.copy()
    beside.addTo(whole)
    whole.unread = all.getData().slice()
    return whole
  }
}

function recordsBeside(unread: Uint8Array): { readonly outside: Uint8Array; readonly inside: Uint8Array | undefined } {
  const stream = new BinaryStreamReader(unread)
  stream.skip(1)
  const outside = stream.readBytes(stream.readUInt32())
  return { outside, inside: stream.bytesLeft > 0 ? stream.readBytes(stream.bytesLeft) : undefined }
}

export function perhapsEmpty<Value extends FieldRecord>(
  type: new () => Value,
  form: Kind<Value, unknown>,
): Kind<Value> {
  return new PerhapsEmpty(type, form)
}

/**
 * Formatting of lines such as gridlines, and of up and down bars. They are shown if the record exists, even if it
 * contains no formatting.
 */
export const storedLines = perhapsEmpty(CShapeProps, shapeProps)

// Parts

class PartKind<Props extends FieldRecord, Part extends ChartPart<Props>> extends Kind<Part> {
  private readonly create: (props: Props) => Part
  private readonly form: Kind<Props, unknown>

  constructor(create: (props: Props) => Part, form: Kind<Props, unknown>) {
    super()
    this.create = create
    this.form = form
  }

  write(stream: MemoryStream, part: Part): void {
    this.form.write(stream, part.props)
  }

  read(stream: BinaryStreamReader, length?: number): Part | undefined {
    const props = this.form.read(stream, length)
    return props && this.create(props)
  }
}

/** Creates the kind for a part of a chart from the kind of its properties. */
export function partOf<Props extends FieldRecord, Part extends ChartPart<Props>>(
  create: (props: Props) => Part,
  form: Kind<Props, unknown>,
): Kind<Part> {
  return new PartKind(create, form)
}

// Texts

/** Files contain text formatting as a text with a single empty paragraph that has this formatting. */
class CEmptyParagraph extends record({
  pr: nested(CParagraphProps),
  markPr: nested(CRunProps),
  items: list(bytes),
}) {}

class CStoredTextLook extends record({
  bodyPr: nested(CTextBodyProps),
  lstStyle: nested(CTextListStyle),
  paragraphs: list(nested(CEmptyParagraph)),
}) {}

const storedTextLook = childRecords(CStoredTextLook, {
  bodyPr: [0, storedBodyProps],
  lstStyle: [1, storedListStyle],
  paragraphs: [
    2,
    countedRecords(
      childRecords(CEmptyParagraph, {
        pr: [0, storedTextParagraphProps],
        markPr: [1, storedTextProps],
        items: [2, countedRecords(bytes)],
      }),
    ),
  ],
})

export const textProps: Kind<CChartTextProps> = new SharedInFile(
  CChartTextProps,
  converted<CChartTextProps, CStoredTextLook>(
    storedTextLook,
    ({ bodyPr, lstStyle, ParaPr: pr, endRunPr: markPr, unread }) => {
      const paragraphs = [new CEmptyParagraph({ pr, markPr, items: [] })]
      return Object.assign(new CStoredTextLook({ bodyPr, lstStyle, paragraphs }), unread && { unread })
    },
    ({ bodyPr, lstStyle, paragraphs = [], unread }) => {
      const [paragraph] = paragraphs
      const look = new CChartTextProps({ bodyPr, lstStyle, ParaPr: paragraph?.pr, endRunPr: paragraph?.markPr })
      return Object.assign(look, unread && { unread })
    },
  ),
)
