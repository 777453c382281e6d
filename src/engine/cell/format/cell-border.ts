import { bool, enumeration, nested } from '../../common/base/records/records'
import { cellColor } from './cell-colors'
import { styleRecord } from './style-record'

export const BorderStyle = {
  dashDot: 0,
  dashDotDot: 1,
  dashed: 2,
  dotted: 3,
  double: 4,
  hair: 5,
  medium: 6,
  mediumDashDot: 7,
  mediumDashDotDot: 8,
  mediumDashed: 9,
  none: 10,
  slantDashDot: 11,
  thick: 12,
  thin: 13,
} as const
export type BorderStyle = (typeof BorderStyle)[keyof typeof BorderStyle]

export class BorderSide extends styleRecord({ style: enumeration(BorderStyle), color: cellColor }) {
  hasLine(): boolean {
    const { style = BorderStyle.none } = this
    return style !== BorderStyle.none
  }
}

/** Leading and trailing sides: in a sheet from right to left, `start` stands on the right. */
export class CellBorder extends styleRecord({
  start: nested(BorderSide),
  top: nested(BorderSide),
  end: nested(BorderSide),
  bottom: nested(BorderSide),
  /** One line style for both diagonals; the flags say which of them there are. */
  diagonal: nested(BorderSide),
  /** Between the cells of a range, in differential formats only. */
  horizontal: nested(BorderSide),
  vertical: nested(BorderSide),
  diagonalDown: bool,
  diagonalUp: bool,
}) {}
