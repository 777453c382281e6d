import type { LimitLocation } from '../math-kinds'
import { CMathBorderBoxObj } from './border-box'
import { CMathEquationArray } from './equation-array'
import { CMathGroupChar } from './group-character'
import { CMathMatrixObj } from './matrix'
import { matrixColumnAlignment } from './matrix-columns'
import type { CMathObject } from './math-object'
import { CMathLargeOperator } from './nary-operator'
import { MathAlignment, MathSide, MathSpacing } from './object-props'

// What the screens show of objects, and what they ask for: see `applyObjectInfo`. Values that are missing stay as they are.

/** A base with a way to ask for a single change. */
abstract class MathInfo {
  /** A value of the same kind that changes nothing else. */
  withOnly(changes: Partial<this>): this {
    const Info = this.constructor as new () => this
    return Object.assign(new Info(), changes)
  }
}

export const twipsPerPoint = 20
/** Of the gaps between columns, as the screens show them. */
export const columnUnit = 21.163

export class CMathEqArrayInfo extends MathInfo {
  baseAlignment: MathAlignment | undefined = undefined
  rowSpacingRule: MathSpacing | undefined = undefined
  /** In points, or in lines; only for the rules that take a value. */
  rowSpacing: number | undefined = undefined
  actions = 0

  constructor(rows?: CMathEquationArray | CMathMatrixObj) {
    super()
    if (!rows) return
    const { baseAlignment, rowSpacingRule, rowSpacing = 0 } = rows.props
    this.baseAlignment = baseAlignment ?? MathAlignment.Centre
    this.rowSpacingRule = rowSpacingRule ?? MathSpacing.Single
    if (rowSpacingRule === MathSpacing.Exactly) this.rowSpacing = rowSpacing / twipsPerPoint
    if (rowSpacingRule === MathSpacing.Multiple) this.rowSpacing = rowSpacing / 2
  }
}

export class CMathMatrixInfo extends CMathEqArrayInfo {
  /** Of the column with the cursor. */
  columnAlignment: MathAlignment | undefined = undefined
  columnGapRule: MathSpacing | undefined = undefined
  /** In points, or a multiple. */
  columnGap: number | undefined = undefined
  /** How wide a column is at least, in points. */
  columnSpacing: number | undefined = undefined
  hidesPlaceholders: boolean | undefined = undefined

  constructor(matrix?: CMathMatrixObj) {
    super(matrix)
    if (!matrix) return
    const { props } = matrix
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

/** The strikes arrive the other way round: what is false there strikes the box out. */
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

/** What the screens can change of the object; undefined when there is nothing. */
export function infoOf(object: CMathObject): MathObjectInfo | undefined {
  if (object instanceof CMathMatrixObj) return new CMathMatrixInfo(object)
  if (object instanceof CMathEquationArray) return new CMathEqArrayInfo(object)
  if (object instanceof CMathLargeOperator) return new CMathNaryInfo(object)
  if (object instanceof CMathGroupChar) return new CMathGroupCharInfo(object)
  return object instanceof CMathBorderBoxObj ? new CMathBorderBoxInfo(object) : undefined
}
