import { bool, record, string, uint32 } from '../../../common/base/records/records'
import { errorKinds, errorTextOfKind } from '../../formula/error-value'
import { CellValue } from '../../model/cells/cell-value'
import { pivotCaptions } from '../table/pivot-codes'
import { keptMarkup } from '../table/own-kinds'

/** Type of a value in a pivot cache. An `Index` refers to a shared item of the field. */
export const PivotValueType = { Missing: 0, Bool: 1, Date: 2, Error: 3, Number: 4, String: 5, Index: 6 } as const
export type PivotValueType = (typeof PivotValueType)[keyof typeof PivotValueType]

/** Attributes of a shared item besides its value. They have the same names as in files. */
export class SharedItemAttributes extends record({
  /** Whether the item is no longer used. */
  u: bool,
  /** Whether the item is calculated. */
  f: bool,
  c: string,
  cp: uint32,
  in: uint32,
  bc: uint32,
  fc: uint32,
  i: bool.default(false),
  un: bool.default(false),
  st: bool.default(false),
  b: bool.default(false),
  /** Whether the value is a real number although it equals the marker for a missing number. Not saved in files. */
  isReal: bool,
  keptMarkup,
}) {}

/** A value returned by `PivotCacheRecordStore`. */
export class PivotCacheValue {
  /** Undefined if the requested position is outside the store. */
  type: PivotValueType | undefined
  /** Value, error code, serial number of a date, or position of a shared item, depending on the type. */
  val: number | string | boolean | undefined
  attributes: Readonly<SharedItemAttributes> | undefined

  toCellValue(): CellValue {
    const { type, val } = this
    if (type === PivotValueType.Bool) return CellValue.bool(val === true)
    if (typeof val === 'string') return CellValue.text(val)
    if (type === PivotValueType.Error) return CellValue.text(errorTextOfCode(Number(val)))
    return typeof val === 'number' ? CellValue.number(val) : CellValue.text(pivotCaptions.blank())
  }
}

export function errorTextOfCode(code: number): string {
  return errorTextOfKind(errorKinds[code] ?? 'na')
}
