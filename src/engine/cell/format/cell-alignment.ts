import { bool, enumeration, int32 } from '../../common/base/records/records'
import { styleRecord } from './style-record'

/** A cell without one is aligned by what it holds. */
export const HorizontalAlign = { center: 0, justify: 5, left: 6, right: 7, centerAcross: 8 } as const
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
  /** What this one sets otherwise than `defaults`, completed by `lower`. */
  over(lower: Readonly<CellAlignment>, defaults: Readonly<CellAlignment>): CellAlignment {
    const result: CellAlignment = this.copy()
    return result.merge(lower).merge(this.difference(defaults) ?? new CellAlignment())
  }

  /** The fields in which this one differs from the other; undefined when there are none. */
  difference(other: Readonly<CellAlignment>): CellAlignment | undefined {
    const difference = this.copy()
    for (const { get, set } of CellAlignment.fields) if (get(this) === get(other)) set(difference, undefined)
    return difference.isEmpty() ? undefined : difference
  }
}
