import { bool, enumeration, int32, list, nested, record } from '../../../common/base/records/records'
import { differentialFormat } from '../../format/format-records'
import { denseRecord } from '../dense-record'
import { rectangle } from '../rectangle-kinds'

export const SortBy = { cellColor: 0, fontColor: 1, icon: 2, value: 3 } as const
export type SortBy = (typeof SortBy)[keyof typeof SortBy]

export const SortMethod = { none: 0, pinYin: 1, stroke: 2 } as const
export type SortMethod = (typeof SortMethod)[keyof typeof SortMethod]

export class SortCondition extends record(
  {
    /** The column, or the row, by which the others are sorted. */
    ref: rectangle,
    sortBy: enumeration(SortBy, int32).default(SortBy.value),
    descending: bool.default(false),
    /** With the colour that comes first. */
    dxf: differentialFormat,
  },
  'flags',
) {}

/** How a range was sorted last. */
export class SortState extends denseRecord({
  ref: rectangle,
  /** Columns were sorted, by the values of rows. */
  columnSort: bool,
  caseSensitive: bool,
  sortMethod: enumeration(SortMethod),
  sortConditions: list(nested(SortCondition)).default([]),
}) {}
