/** How the values of charts stand in files. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { childRecords, countedRecords, SharedReading } from '../../base/records/forms'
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
import { bytes } from '../../drawing/format/bytes-kind'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CTextBodyProps } from '../../drawing/format/text-body-properties'
import type { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import type { ChartPart } from '../../charts/model/parts/chart-part'
import { CChartTextProps } from '../../charts/model/parts/records'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'
import { inRecord } from '../drawing/kind-records'
import { storedShapeProps } from '../drawing/shape-properties'
import { readTextBody, writeTextBody } from '../drawing/text-bodies'
import { storedBodyProps } from '../drawing/text-body-records'
import { storedListStyle, storedTextParagraphProps, storedTextProps } from '../drawing/text-records'
import { readStateOf, writeStateOf } from './file-states'
import { theValue } from './record-numbers'

// Values that stand in a record of their own

export const boolElement = inRecord(theValue, bool)
export const intElement = inRecord(theValue, int32)
export const doubleElement = inRecord(theValue, double)

/** One of the codes of charts. */
export function codeElement<Value extends number>(values: Readonly<Record<string, Value>>): Kind<Value> {
  return inRecord(theValue, enumeration(values))
}

/** Something is gone: without a value too. */
class DeleteElement extends Kind<boolean> {
  write(stream: MemoryStream, value: boolean): void {
    boolElement.write(stream, value)
  }

  read(stream: BinaryStreamReader): boolean {
    return boolElement.read(stream) ?? true
  }
}

export const deleteElement = new DeleteElement()

/** Equal bytes of a file give the same record: thousands of points may look alike. */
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

  read(stream: BinaryStreamReader, length = stream.left): Value {
    let known = this.files.get(stream)
    if (!known) {
      known = new SharedReading({ read: (reader, size) => this.form.read(reader, size) ?? new this.type() })
      this.files.set(stream, known)
    }
    return known.read(stream, length)
  }
}

export const shapeProps: Kind<CShapeProps> = new SharedInFile(CShapeProps, storedShapeProps)

/** A record that holds a record, or is empty: then the value is there all the same. */
class PerhapsEmpty<Value extends FieldRecord> extends Kind<Value> {
  private readonly type: new () => Value
  private readonly element: Kind<Value>

  constructor(type: new () => Value, form: Kind<Value, unknown>) {
    super()
    this.type = type
    this.element = inRecord(theValue, form)
  }

  write(stream: MemoryStream, value: Value): void {
    if (value.hasAny()) this.element.write(stream, value)
  }

  read(stream: BinaryStreamReader): Value {
    return this.element.read(stream) ?? new this.type()
  }
}

export function perhapsEmpty<Value extends FieldRecord>(
  type: new () => Value,
  form: Kind<Value, unknown>,
): Kind<Value> {
  return new PerhapsEmpty(type, form)
}

/** Lines and bars that are there, whatever they look like. */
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

/** A part of a chart: what it holds stands in the form. */
export function partOf<Props extends FieldRecord, Part extends ChartPart<Props>>(
  create: (props: Props) => Part,
  form: Kind<Props, unknown>,
): Kind<Part> {
  return new PartKind(create, form)
}

// Texts

/** What somebody has typed. */
class TextBodyKind extends Kind<CShapeTextBody> {
  write(stream: MemoryStream, body: CShapeTextBody): void {
    writeTextBody(writeStateOf(stream), body)
  }

  read(stream: BinaryStreamReader, length = stream.left): CShapeTextBody | undefined {
    return stream.readWithin(length, () => readTextBody(readStateOf(stream)))
  }
}

export const textBody = new TextBodyKind()

/** How text looks stands in files as a text without letters: its only paragraph has the formatting. */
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
    ({ bodyPr, lstStyle, ParaPr: pr, endRunPr: markPr }) =>
      new CStoredTextLook({ bodyPr, lstStyle, paragraphs: [new CEmptyParagraph({ pr, markPr, items: [] })] }),
    ({ bodyPr, lstStyle, paragraphs = [] }) => {
      const [paragraph] = paragraphs
      return new CChartTextProps({ bodyPr, lstStyle, ParaPr: paragraph?.pr, endRunPr: paragraph?.markPr })
    },
  ),
)
