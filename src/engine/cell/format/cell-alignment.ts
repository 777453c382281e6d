import { bool, enumeration, int32 } from '../../common/base/records/records'
import { styleRecord } from './style-record'

/**
 * Horizontal alignment of a cell. If it is undefined, the alignment depends on the content. `general` means the same,
 * and is used where undefined has another meaning, such as in differences. `storedCenter` comes from files. It is
 * displayed as `center` and saved unchanged.
 */
export const HorizontalAlign = {
  center: 0,
  storedCenter: 1,
  general: 4,
  justify: 5,
  left: 6,
  right: 7,
  centerAcross: 8,
} as const
export type HorizontalAlign = (typeof HorizontalAlign)[keyof typeof HorizontalAlign]

export const VerticalAlign = { bottom: 0, center: 1, distributed: 2, justify: 3, top: 4 } as const
export type VerticalAlign = (typeof VerticalAlign)[keyof typeof VerticalAlign]

export class CellAlignment extends styleRecord({
  horizontal: enumeration(HorizontalAlign),
  vertical: enumeration(VerticalAlign),
  indent: int32,
  relativeIndent: int32,
  readingOrder: int32,
  shrinkToFit: bool,
  /**
   * Rotation in degrees. Values up to 90 are anticlockwise. Higher values are clockwise angles plus 90. 255 means
   * characters below each other.
   */
  textRotation: int32,
  wrapText: bool,
}) {
  /** Returns this alignment with the fields of `lower` where this one is unset or has the value from `defaults`. */
  override over(lower: Readonly<CellAlignment>, defaults = unset): this {
    const merged = this.copy()
    for (const { name, get, set } of CellAlignment.fields) {
      const value = get(this)
      // An unset `horizontal` means `general`. It counts as set if the default is a different alignment.
      const isSaid = value !== get(defaults) && (value !== undefined || name === 'horizontal')
      if (!isSaid) set(merged, get(lower) ?? value)
    }
    return merged
  }

  /** Returns the fields in which this alignment differs from `other`, or undefined if there are none. */
  difference(other: Readonly<CellAlignment>): CellAlignment | undefined {
    const difference = this.copy()
    for (const { get, set } of CellAlignment.fields) if (get(this) === get(other)) set(difference, undefined)
    if (this.horizontal !== other.horizontal) difference.horizontal ??= HorizontalAlign.general
    return difference.isEmpty() ? undefined : difference
  }
}

const unset: Readonly<CellAlignment> = new CellAlignment().share()

/** Alignment of cells in files that don't specify one, independent of the default format of their workbook. */
export const standardAlignment: Readonly<CellAlignment> = new CellAlignment({
  vertical: VerticalAlign.bottom,
  indent: 0,
  relativeIndent: 0,
  shrinkToFit: false,
  textRotation: 0,
  wrapText: false,
}).share()
