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

/** `position`: from 0, where the gradient begins, to 1. */
export class CellGradientStop extends styleRecord({ position: double, color: cellColor }) {}

export class CellGradient extends styleRecord({
  type: enumeration(CellGradientType),
  /** The rectangle inside which a path gradient ends, as parts of the cell's width and height from its left and top. */
  left: double,
  top: double,
  right: double,
  bottom: double,
  /** The direction of a linear gradient, clockwise from left to right. */
  degree: double,
  stops: list(nested(CellGradientStop)),
}) {}

/** A pattern or a gradient. `fgColor` is what a solid fill shows; other patterns draw it on `bgColor`. */
export class CellFill extends styleRecord({
  patternType: enumeration(FillPattern),
  fgColor: cellColor,
  bgColor: cellColor,
  gradient: nested(CellGradient),
}) {
  hasVisibleFill(): boolean {
    const { gradient, patternType = FillPattern.none } = this
    if (gradient !== undefined) return (gradient.stops?.length ?? 0) > 0
    return patternType === FillPattern.solid ? this.fgColor !== undefined : patternType !== FillPattern.none
  }

  /** After reading: where a file names a colour and no pattern, it means a solid fill. */
  normalise(): this {
    const hasColor = this.fgColor !== undefined || this.bgColor !== undefined
    if (hasColor && this.patternType === undefined && this.gradient === undefined) this.patternType = FillPattern.solid
    return this
  }
}
