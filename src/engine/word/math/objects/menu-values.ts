import { GridAction, type LimitLocation, MathAlignment, MathSpacing } from '../math-kinds'
import { CMathBorderBoxObj } from './border-box'
import { CMathEquationArray } from './equation-array'
import { CMathGroupChar } from './group-character'
import { CMathMatrixObj } from './matrix'
import { matrixColumnAlignment } from './matrix-columns'
import type { CMathObject } from './math-object'
import { CMathLargeOperator } from './nary-operator'
import { MathSide } from './object-props'

// Values that the equation menu shows and changes, one class for each kind of object. `applyObjectInfo` applies them
// and ignores undefined values.

/** Base of the values that the equation menu shows for an object. */
abstract class MathInfo {
  /** Returns a new value of the same class that has only the given changes. */
  withOnly(changes: Partial<this>): this {
    const Info = this.constructor as new () => this
    return Object.assign(new Info(), changes)
  }
}

export const twipsPerPoint = 20
/** Gap between matrix columns for a stored multiple of 1, in hundredths of an em. */
export const columnUnit = 21.163

export class CMathEqArrayInfo extends MathInfo {
  baseAlignment: MathAlignment | undefined = undefined
  rowSpacingRule: MathSpacing | undefined = undefined
  /** Distance between rows, in points for `Exactly` and in lines for `Multiple`. Undefined for the other rules. */
  rowSpacing: number | undefined = undefined
  /** Rows and columns to add or remove, as a sum of `GridAction` values. */
  actions = 0
  /** Actions that would remove the last row or column, as a sum of `GridAction` values. They have no effect. */
  emptyActions = 0

  constructor(rows?: CMathEquationArray | CMathMatrixObj) {
    super()
    if (!rows) return
    const { length } = rows instanceof CMathMatrixObj ? rows.rows : rows.arguments
    if (length === 1) this.emptyActions = GridAction.RemoveRow
    const { baseAlignment, rowSpacingRule, rowSpacing = 0 } = rows.props
    this.baseAlignment = baseAlignment ?? MathAlignment.Centre
    this.rowSpacingRule = rowSpacingRule ?? MathSpacing.Single
    if (rowSpacingRule === MathSpacing.Exactly) this.rowSpacing = rowSpacing / twipsPerPoint
    if (rowSpacingRule === MathSpacing.Multiple) this.rowSpacing = rowSpacing / 2
  }
}

export class CMathMatrixInfo extends CMathEqArrayInfo {
  /** Alignment of the column that contains the cursor. */
  columnAlignment: MathAlignment | undefined = undefined
  columnGapRule: MathSpacing | undefined = undefined
  /** Gap between columns, in points for `Exactly` and in ems for `Multiple`. Undefined for the other rules. */
  columnGap: number | undefined = undefined
  /** Least width of a column, in points. */
  columnSpacing: number | undefined = undefined
  hidesPlaceholders: boolean | undefined = undefined

  constructor(matrix?: CMathMatrixObj) {
    super(matrix)
    if (!matrix) return
    const { props } = matrix
    if (matrix.columnCount === 1) this.emptyActions |= GridAction.RemoveColumn
    const { columnGapRule, columnGap = 0, columnSpacing = 0, hidesPlaceholders = false } = props
    this.columnAlignment = matrixColumnAlignment(props, matrix.currentCell.column)
    this.columnGapRule = columnGapRule ?? MathSpacing.Single
    if (columnGapRule === MathSpacing.Exactly) this.columnGap = columnGap / twipsPerPoint
    if (columnGapRule === MathSpacing.Multiple) this.columnGap = Math.round(columnGap * columnUnit) / 100
    this.columnSpacing = columnSpacing / twipsPerPoint
    this.hidesPlaceholders = hidesPlaceholders
  }
}

export class CMathNaryInfo extends MathInfo {
  limits: LimitLocation | undefined = undefined
  hidesLower: boolean | undefined = undefined
  hidesUpper: boolean | undefined = undefined

  constructor(operator?: CMathLargeOperator) {
    super()
    if (!operator) return
    const { limits, hidesLower = false, hidesUpper = false } = operator.props
    Object.assign(this, { limits, hidesLower, hidesUpper })
  }
}

export class CMathGroupCharInfo extends MathInfo {
  side: MathSide | undefined = undefined

  constructor(group?: CMathGroupChar) {
    super()
    if (group) this.side = group.props.side ?? MathSide.Bottom
  }
}

/** Edges and strikes of a box. Strikes are inverted: `false` means that the box is struck out. */
export class CMathBorderBoxInfo extends MathInfo {
  hidesTop: boolean | undefined = undefined
  hidesBottom: boolean | undefined = undefined
  hidesLeft: boolean | undefined = undefined
  hidesRight: boolean | undefined = undefined
  hidesStrikeAcross: boolean | undefined = undefined
  hidesStrikeDown: boolean | undefined = undefined
  hidesStrikeRising: boolean | undefined = undefined
  hidesStrikeFalling: boolean | undefined = undefined

  constructor(box?: CMathBorderBoxObj) {
    super()
    if (!box) return
    const { props } = box
    this.hidesTop = props.hidesTop ?? false
    this.hidesBottom = props.hidesBottom ?? false
    this.hidesLeft = props.hidesLeft ?? false
    this.hidesRight = props.hidesRight ?? false
    this.hidesStrikeAcross = !props.strikesAcross
    this.hidesStrikeDown = !props.strikesDown
    this.hidesStrikeRising = !props.strikesRising
    this.hidesStrikeFalling = !props.strikesFalling
  }
}

export type MathObjectInfo =
  | CMathEqArrayInfo
  | CMathMatrixInfo
  | CMathNaryInfo
  | CMathGroupCharInfo
  | CMathBorderBoxInfo

/** Returns the values that the equation menu can change for an object, or undefined if there are none. */
export function infoOf(object: CMathObject): MathObjectInfo | undefined {
  if (object instanceof CMathMatrixObj) return new CMathMatrixInfo(object)
  if (object instanceof CMathEquationArray) return new CMathEqArrayInfo(object)
  if (object instanceof CMathLargeOperator) return new CMathNaryInfo(object)
  if (object instanceof CMathGroupChar) return new CMathGroupCharInfo(object)
  return object instanceof CMathBorderBoxObj ? new CMathBorderBoxInfo(object) : undefined
}
