import { bool, enumeration, int32 } from '../../common/base/records/records'
import { styleRecord } from './style-record'

/**
 * A cell without one is aligned by what it holds. `general` says the same; it stands in differences and in files alone. So does
 * `storedCenter`, which shows as `center` and goes back to its file.
 */
export const HorizontalAlign = {
  ...{ center: 0, storedCenter: 1, general: 4, justify: 5 },
  ...{ left: 6, right: 7, centerAcross: 8 },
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
  /** In degrees: up to 90 anticlockwise, from 91 on 90 less and clockwise; 255 stands for letters below each other. */
  textRotation: int32,
  wrapText: bool,
}) {
  /** Where this one says nothing, or the same as `defaults`, `lower` wins. */
  override over(lower: Readonly<CellAlignment>, defaults = unset): this {
    const merged = this.copy()
    for (const { name, get, set } of CellAlignment.fields) {
      const own = get(this)
      // Unset, this field says "general" where the default is another one.
      const isSaid = own !== get(defaults) && (own !== undefined || name === 'horizontal')
      if (!isSaid) set(merged, get(lower) ?? own)
    }
    return merged
  }

  /** The fields in which this one differs from the other; undefined when there are none. */
  difference(other: Readonly<CellAlignment>): CellAlignment | undefined {
    const difference = this.copy()
    for (const { get, set } of CellAlignment.fields) if (get(this) === get(other)) set(difference, undefined)
    if (this.horizontal !== other.horizontal) difference.horizontal ??= HorizontalAlign.general
    return difference.isEmpty() ? undefined : difference
  }
}

const unset: Readonly<CellAlignment> = new CellAlignment().share()

/** That of cells in files which say nothing about it, whatever the default format of their workbook is. */
export const standardAlignment: Readonly<CellAlignment> = new CellAlignment({
  vertical: VerticalAlign.bottom,
  indent: 0,
  relativeIndent: 0,
  shrinkToFit: false,
  textRotation: 0,
  wrapText: false,
}).share()
