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
    /** The column, or the row, by which the others are sorted. */
    ref: rectangle,
    sortBy: enumeration(SortBy, int32).default(SortBy.value),
    descending: bool.default(false),
    /** With the colour that comes first. */
    dxf: differentialFormat,
  },
  'flags',
) {
  /** Where it sorts after cells were inserted in the block, or deleted from it; undefined when its cells are gone. */
  shift(block: CellRectangle, offset: CellOffset): SortCondition | undefined {
    const ref = this.ref?.shift(block, offset)
    return ref && Object.assign(this.copy(), { ref })
  }
}

/** How a range was sorted last. */
export class SortState extends denseRecord({
  ref: rectangle,
  /** Columns were sorted, by the values of rows. */
  columnSort: bool,
  caseSensitive: bool,
  sortMethod: enumeration(SortMethod),
  sortConditions: list(nested(SortCondition)).default([]),
}) {
  /** The same; undefined when it has no condition any more. */
  shift(block: CellRectangle, offset: CellOffset): SortState | undefined {
    const ref = this.ref?.shift(block, offset)
    const sortConditions = this.sortConditions?.flatMap(condition => condition.shift(block, offset) ?? [])
    if (!ref || !sortConditions?.length) return undefined
    return Object.assign(this.copy(), { ref, sortConditions })
  }
}
