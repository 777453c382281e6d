import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { VariantType } from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { attributeBlock, countedRecords } from '../../base/records/forms'
import {
  bool,
  byte,
  double,
  enumeration,
  int32,
  Kind,
  later,
  list,
  nested,
  record,
  string,
  uint32,
  type AnyRecord,
} from '../../base/records/records'
import { bytes } from './bytes-kind'
import { dateOfText, dateText, wholeSeconds } from './date-text'

/** The types whose value is a simple one, and the field that holds it. */
const valueFields = new Map<VariantType | undefined, 'int' | 'uint' | 'real' | 'text' | 'bool'>([
  [VariantType.i1, 'int'],
  [VariantType.i2, 'int'],
  [VariantType.i4, 'int'],
  [VariantType.i8, 'int'],
  [VariantType.int, 'int'],
  [VariantType.ui1, 'uint'],
  [VariantType.ui2, 'uint'],
  [VariantType.ui4, 'uint'],
  [VariantType.ui8, 'uint'],
  [VariantType.uint, 'uint'],
  [VariantType.r4, 'real'],
  [VariantType.r8, 'real'],
  [VariantType.lpstr, 'text'],
  [VariantType.lpwstr, 'text'],
  [VariantType.date, 'text'],
  [VariantType.filetime, 'text'],
  [VariantType.bool, 'bool'],
])

const isDate = (type: VariantType | undefined): boolean => type === VariantType.date || type === VariantType.filetime

/** A value with its type, which tells the field that holds it. */
export class CDocVariant extends record({
  type: enumeration(VariantType),
  text: string,
  int: int32,
  uint: uint32,
  real: double,
  bool,
  variant: later((): AnyRecord => CDocVariant),
  vector: later((): AnyRecord => CDocVariantVector),
  array: later((): AnyRecord => CDocVariantArray),
  /** A stream with its version, which is only kept. */
  stream: bytes,
}) {
  declare variant: Readonly<CDocVariant> | undefined
  declare vector: Readonly<CDocVariantVector> | undefined
  declare array: Readonly<CDocVariantArray> | undefined

  /** Null when the type has no simple value, or none is there. */
  getValue(): string | number | boolean | Date | null {
    const field = valueFields.get(this.type)
    const value = field && this[field]
    if (value === undefined) return null
    if (!isDate(this.type)) return value
    const time = dateOfText(String(value))
    return time === undefined ? null : new Date(time)
  }

  /** A value that the type cannot have leaves the variant without one. Dates lose their milliseconds. */
  setValue(value: string | number | boolean | Date): void {
    const plain = value instanceof Date ? dateText(wholeSeconds(value.getTime())) : value
    const valueField = valueFields.get(this.type)
    for (const { name, kind, set } of CDocVariant.fields) if (name === valueField) set(this, kind.fromPlain(plain))
  }
}

/** Values in their order. */
export class CDocVariantVector extends record({
  /** The type of the values, a `VariantType`; other numbers are kept. */
  baseType: byte,
  size: int32,
  elements: list(nested(CDocVariant)),
}) {}

/** The same in several dimensions, whose bounds stand in texts. */
export class CDocVariantArray extends record({
  baseType: byte,
  lowerBounds: string,
  upperBounds: string,
  elements: list(nested(CDocVariant)),
}) {}

/** A property that a user or a program has given the document. */
export class CDocCustomProperty extends record({
  fmtid: string,
  pid: int32,
  name: string,
  linkTarget: string,
  content: nested(CDocVariant),
}) {}

export class CDocCustomProps extends record({ properties: list(nested(CDocCustomProperty)) }) {}

/** Variants hold lists of variants: this stands for the form that is made further down. */
class VariantForm extends Kind<CDocVariant> {
  write(stream: MemoryStream, value: CDocVariant): void {
    variantForm.write(stream, value)
  }

  read(stream: BinaryStreamReader, length?: number): CDocVariant {
    return variantForm.read(stream, length)
  }
}

/** A text that keeps its count of bytes although it has a record of its own. */
class CountedText extends Kind<string> {
  write(stream: MemoryStream, value: string): void {
    stream.writeString(value)
  }

  read(stream: BinaryStreamReader, length = stream.left): string | undefined {
    return stream.readWithin(length, () => stream.readString())
  }
}

const variant = new VariantForm()
const elements = countedRecords(variant)
const vector = attributeBlock(CDocVariantVector, { baseType: 0, size: 1 }, { elements: [0, elements] })
const array = attributeBlock(
  CDocVariantArray,
  { baseType: 0, lowerBounds: 1, upperBounds: 2 },
  { elements: [0, elements] },
)
const variantForm = attributeBlock(
  CDocVariant,
  { type: 0 },
  {
    text: [0, new CountedText()],
    int: 1,
    uint: 2,
    real: 3,
    bool: 4,
    variant: [5, variant],
    vector: [6, vector],
    array: [7, array],
    stream: 8,
  },
)

/** How a custom property stands in presentations and in what is written like them. */
export const customPropertyForm = attributeBlock(
  CDocCustomProperty,
  { fmtid: 0, pid: 1, name: 2, linkTarget: 3 },
  { content: [0, variant] },
)
