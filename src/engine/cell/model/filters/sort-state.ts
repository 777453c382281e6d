import { bool, enumeration, int32, list, nested, record } from '../../../common/base/records/records'
import { differentialFormat } from '../../format/format-records'
import type { CellOffset, CellRectangle } from '../cell-rectangle'
import { denseRecord } from '../lines/dense-record'
import { rectangle } from '../rectangle-kinds'

export const SortBy = { cellColor: 0, fontColor: 1, icon: 2, value: 3 } as const
export type SortBy = (typeof SortBy)[keyof typeof SortBy]

const SortMethod = { none: 0, pinYin: 1, stroke: 2 } as const
type SortMethod = (typeof SortMethod)[keyof typeof SortMethod]

export class SortCondition extends record(
  {
    /** Cells of the column (or row) by whose values the range is sorted. */
    ref: rectangle,
    sortBy: enumeration(SortBy, int32).default(SortBy.value),
    descending: bool.default(false),
    /** Format with the colour that is sorted to the top. */
    dxf: differentialFormat,
  },
  'flags',
) {
  /** Returns the condition after cells were inserted or deleted in `block`, or undefined if its cells were deleted. */
  shift(block: CellRectangle, offset: CellOffset): SortCondition | undefined {
    const ref = this.ref?.shift(block, offset)
    return ref && Object.assign(this.copy(), { ref })
  }
}

/** Last sort order of a range. */
export class SortState extends denseRecord({
  ref: rectangle,
  /** Whether columns were sorted by the values of a row. Otherwise rows were sorted. */
  columnSort: bool,
  caseSensitive: bool,
  sortMethod: enumeration(SortMethod),
  sortConditions: list(nested(SortCondition)).default([]),
}) {
  /** Returns the sort order after cells were inserted or deleted in `block`, or undefined if no condition is left. */
  shift(block: CellRectangle, offset: CellOffset): SortState | undefined {
    const ref = this.ref?.shift(block, offset)
    const sortConditions = this.sortConditions?.flatMap(condition => condition.shift(block, offset) ?? [])
    if (!ref || !sortConditions?.length) return undefined
    return Object.assign(this.copy(), { ref, sortConditions })
  }
}
