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

/** The types that have a simple value, with the field that contains it. */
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

/** A value and its type. The type determines which field contains the value. */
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
  /** A stream with its version. It is only kept for saving. */
  stream: bytes,
}) {
  declare variant: Readonly<CDocVariant> | undefined
  declare vector: Readonly<CDocVariantVector> | undefined
  declare array: Readonly<CDocVariantArray> | undefined

  /** Returns the value, or null if there is none or the type has no simple value. */
  getValue(): string | number | boolean | Date | null {
    const field = valueFields.get(this.type)
    const value = field && this[field]
    if (value === undefined) return null
    if (!isDate(this.type)) return value
    const time = dateOfText(String(value))
    return time === undefined ? null : new Date(time)
  }

  /**
   * Sets the value. If the type doesn't allow it, the variant has no value afterwards. Dates lose their milliseconds.
   */
  setValue(value: string | number | boolean | Date): void {
    const plain = value instanceof Date ? dateText(wholeSeconds(value.getTime())) : value
    const valueField = valueFields.get(this.type)
    for (const { name, kind, set } of CDocVariant.fields) if (name === valueField) set(this, kind.fromPlain(plain))
  }
}

/** An ordered list of variants. */
export class CDocVariantVector extends record({
  /** Type of the values, a `VariantType`. Other numbers are kept. */
  baseType: byte,
  size: int32,
  elements: list(nested(CDocVariant)),
}) {}

/** An array of variants with several dimensions. Their bounds are stored as text. */
export class CDocVariantArray extends record({
  baseType: byte,
  lowerBounds: string,
  upperBounds: string,
  elements: list(nested(CDocVariant)),
}) {}

/** A property that a user or a program has added to the document. */
export class CDocCustomProperty extends record({
  fmtid: string,
  pid: int32,
  name: string,
  linkTarget: string,
  content: nested(CDocVariant),
}) {}

export class CDocCustomProps extends record({ properties: list(nested(CDocCustomProperty)) }) {}

/** Refers to `variantForm`, which is defined later. Needed because variants can contain lists of variants. */
class VariantForm extends Kind<CDocVariant> {
  write(stream: MemoryStream, value: CDocVariant): void {
    variantForm.write(stream, value)
  }

  read(stream: BinaryStreamReader, length?: number): CDocVariant {
    return variantForm.read(stream, length)
  }
}

/** A text that is stored with its number of bytes, although the record around it also has a length. */
class CountedText extends Kind<string> {
  write(stream: MemoryStream, value: string): void {
    stream.writeString(value)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): string | undefined {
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

/** Format of a custom property in presentations and similar files. */
export const customPropertyForm = attributeBlock(
  CDocCustomProperty,
  { fmtid: 0, pid: 1, name: 2, linkTarget: 3 },
  { content: [0, variant] },
)
