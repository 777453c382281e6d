import { double, enumeration, list, nested } from '../../common/base/records/records'
import { cellColor } from './cell-colors'
import { styleRecord } from './style-record'

export const FillPattern = {
  darkDown: 0,
  darkGray: 1,
  darkGrid: 2,
  darkHorizontal: 3,
  darkTrellis: 4,
  darkUp: 5,
  darkVertical: 6,
  gray0625: 7,
  gray125: 8,
  lightDown: 9,
  lightGray: 10,
  lightGrid: 11,
  lightHorizontal: 12,
  lightTrellis: 13,
  lightUp: 14,
  lightVertical: 15,
  mediumGray: 16,
  none: 17,
  solid: 18,
} as const
export type FillPattern = (typeof FillPattern)[keyof typeof FillPattern]

export const CellGradientType = { linear: 0, path: 1 } as const
export type CellGradientType = (typeof CellGradientType)[keyof typeof CellGradientType]

/** Colour at one position of a gradient. `position` ranges from 0 (start) to 1 (end). */
export class CellGradientStop extends styleRecord({ position: double, color: cellColor }) {}

export class CellGradient extends styleRecord({
  type: enumeration(CellGradientType),
  /** Left edge of the rectangle where a path gradient ends, as a fraction of the cell's width. */
  left: double,
  /** Top edge of the rectangle where a path gradient ends, as a fraction of the cell's height. */
  top: double,
  /**
   * Right edge of the rectangle where a path gradient ends, measured from the left as a fraction of the cell's width.
   */
  right: double,
  /**
   * Bottom edge of the rectangle where a path gradient ends, measured from the top as a fraction of the cell's height.
   */
  bottom: double,
  /** Direction of a linear gradient, in degrees clockwise. 0 is from left to right. */
  degree: double,
  stops: list(nested(CellGradientStop)),
}) {}

/** Fill of a cell: a pattern or a gradient. */
export class CellFill extends styleRecord({
  patternType: enumeration(FillPattern),
  /** Colour of a solid fill, or of the lines and dots of another pattern. */
  fgColor: cellColor,
  /** Colour behind the lines and dots of a pattern. Not visible in a solid fill. */
  bgColor: cellColor,
  gradient: nested(CellGradient),
}) {
  hasVisibleFill(): boolean {
    const { gradient, patternType = FillPattern.none } = this
    if (gradient !== undefined) return (gradient.stops?.length ?? 0) > 0
    return patternType === FillPattern.solid ? this.fgColor !== undefined : patternType !== FillPattern.none
  }

  /**
   * Sets the pattern to solid if there is a colour without a pattern, because this is what files mean. Must be called
   * after reading.
   */
  normalise(): this {
    const hasColor = this.fgColor !== undefined || this.bgColor !== undefined
    if (hasColor && this.patternType === undefined && this.gradient === undefined) this.patternType = FillPattern.solid
    return this
  }
}
