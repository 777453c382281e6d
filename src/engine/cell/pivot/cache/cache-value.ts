import { bool, record, string, uint32 } from '../../../common/base/records/records'
import { errorKinds, errorTextOfKind } from '../../formula/error-value'
import { CellValue } from '../../model/cells/cell-value'
import { pivotCaptions } from '../table/pivot-codes'
import { keptMarkup } from '../table/own-kinds'

/** What a value of a cache is. `Index` names a shared item of its field. */
export const PivotValueType = { Missing: 0, Bool: 1, Date: 2, Error: 3, Number: 4, String: 5, Index: 6 } as const
export type PivotValueType = (typeof PivotValueType)[keyof typeof PivotValueType]

/** What files say of a shared item besides its value. The names are theirs. */
export class SharedItemAttributes extends record({
  /** It is used nowhere any more. */
  u: bool,
  /** It is calculated. */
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
  /** The number is that which stands for "no number" elsewhere. Files don't have this. */
  isReal: bool,
  kept: keptMarkup,
}) {}

/** One value as `PivotCacheRecordStore` answers it. */
export class PivotCacheValue {
  /** Undefined outside of the store. */
  type: PivotValueType | undefined
  /** The code of an error; the serial number of a date; the place of a shared item. */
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
