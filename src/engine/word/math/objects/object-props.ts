import { recordedFields, type Accessor } from '../../../common/base/records/recorded-fields'
import {
  bool,
  enumeration,
  int32,
  list,
  nested,
  record,
  sbyte,
  type FieldRecord,
} from '../../../common/base/records/records'
import { MathObjectDFH } from '../math-dfh'
import { LimitLocation, MathAlignment, MathSpacing } from '../math-kinds'
import type { CMathObject } from './math-object'

// Properties that only one kind of object has, with recorded setters. Enumerations have the numbers that files use. An
// unset property stays unset when it is saved. Characters are code points.

/** An object whose own properties are a record of type `Props`. */
export type MathObjectWith<Props> = CMathObject & { props: Readonly<Props> }

/** Returns how recorded setters read and replace the properties of an object. */
function objectPropsAccessor<Props extends FieldRecord>(): Accessor<MathObjectWith<Props>, Props> {
  return {
    get: object => object.props,
    put(object, props) {
      object.props = props
    },
    after: object => object.onContentChanged(),
  }
}

export const FractionKind = { Bar: 0, Skewed: 1, Linear: 2, NoBar: 3 } as const
export type FractionKind = (typeof FractionKind)[keyof typeof FractionKind]

export class CMathFractionProps extends record({
  /** Undefined for a fraction with a bar. */
  kind: enumeration(FractionKind),
}) {}

export const fractionFields = recordedFields(CMathFractionProps, objectPropsAccessor<CMathFractionProps>(), {
  kind: MathObjectDFH.FractionKind,
})

export const ScriptKind = { Sub: 0, Super: 1 } as const
export type ScriptKind = (typeof ScriptKind)[keyof typeof ScriptKind]

export class CMathScriptsProps extends record({
  /** Undefined for a subscript. */
  kind: enumeration(ScriptKind),
}) {}

export const scriptFields = recordedFields(CMathScriptsProps, objectPropsAccessor<CMathScriptsProps>(), {
  kind: MathObjectDFH.ScriptKind,
})

/** Whether both scripts are after the base (`Post`) or before it (`Pre`). */
export const SubSupKind = { Post: 0, Pre: -1 } as const
export type SubSupKind = (typeof SubSupKind)[keyof typeof SubSupKind]

export class CMathSubSupProps extends record({
  /** Undefined for scripts after the base. */
  kind: enumeration(SubSupKind, sbyte),
}) {}

export const subSupFields = recordedFields(CMathSubSupProps, objectPropsAccessor<CMathSubSupProps>(), {
  kind: MathObjectDFH.SubSupKind,
})

/** One or more neighbouring columns of a matrix with the same alignment. */
export class CMathMatrixColumnProps extends record({
  /** Number of columns. Undefined for one. */
  count: int32,
  /** Undefined for centred columns. */
  alignment: enumeration(MathAlignment),
}) {}

export class CMathMatrixProps extends record({
  /**
   * Row on the baseline of the surrounding text: the first (`Start`) or the last (`End`). Undefined if the matrix is
   * centred.
   */
  baseAlignment: enumeration(MathAlignment),
  /**
   * Number of rows of a new matrix, or of a damaged one whose columns are missing. Otherwise the number follows from
   * the cells.
   */
  rowCount: int32,
  columnGap: int32,
  columnGapRule: enumeration(MathSpacing),
  /** Least width of a column, in twentieths of a point. */
  columnSpacing: int32,
  columns: list(nested(CMathMatrixColumnProps)),
  /** Whether empty cells are drawn without a placeholder. */
  hidesPlaceholders: bool,
  rowSpacing: int32,
  rowSpacingRule: enumeration(MathSpacing),
}) {}

export const matrixFields = recordedFields(CMathMatrixProps, objectPropsAccessor<CMathMatrixProps>(), {
  baseAlignment: MathObjectDFH.MatrixBase,
  columnGap: MathObjectDFH.MatrixGap,
  columnGapRule: MathObjectDFH.MatrixGapRule,
  columnSpacing: MathObjectDFH.MatrixColumnSpacing,
  columns: MathObjectDFH.MatrixColumns,
  hidesPlaceholders: MathObjectDFH.MatrixHidesPlaceholders,
  rowSpacing: MathObjectDFH.MatrixRowSpacing,
  rowSpacingRule: MathObjectDFH.MatrixRowRule,
})

export class CMathEquationArrayProps extends record({
  /**
   * Row on the baseline of the surrounding text: the first (`Start`) or the last (`End`). Undefined if the array is
   * centred.
   */
  baseAlignment: enumeration(MathAlignment),
  /** Number of rows of a new array. Later the number follows from its slots. */
  rowCount: int32,
  /** Has no effect, but is kept for files. */
  maxDistance: bool,
  /** Has no effect, but is kept for files. */
  objectDistance: bool,
  rowSpacing: int32,
  rowSpacingRule: enumeration(MathSpacing),
}) {}

export const equationArrayFields = recordedFields(
  CMathEquationArrayProps,
  objectPropsAccessor<CMathEquationArrayProps>(),
  {
    baseAlignment: MathObjectDFH.ArrayBase,
    maxDistance: MathObjectDFH.ArrayMaxDistance,
    objectDistance: MathObjectDFH.ArrayObjectDistance,
    rowSpacing: MathObjectDFH.ArrayRowSpacing,
    rowSpacingRule: MathObjectDFH.ArrayRowRule,
  },
)

export const LimitKind = { Lower: 0, Upper: 1 } as const
export type LimitKind = (typeof LimitKind)[keyof typeof LimitKind]

export class CMathLimitProps extends record({
  /** Undefined for a limit below the base. */
  kind: enumeration(LimitKind),
}) {}

export const limitFields = recordedFields(CMathLimitProps, objectPropsAccessor<CMathLimitProps>(), {
  kind: MathObjectDFH.LimitKind,
})

/** Functions have no properties. */
export class CMathFunctionProps extends record({}) {}

export class CMathNaryProps extends record({
  /** Code point of the operator. Undefined for an integral. */
  sign: int32,
  /** Whether the operator is at least as high as its operand. */
  grows: bool,
  /**
   * Position of the limits. Undefined for the setting of the document. In lines of text and in fractions, limits are
   * always beside the operator.
   */
  limits: enumeration(LimitLocation),
  hidesLower: bool,
  hidesUpper: bool,
}) {}

export const naryFields = recordedFields(CMathNaryProps, objectPropsAccessor<CMathNaryProps>(), {
  sign: MathObjectDFH.NarySign,
  grows: MathObjectDFH.NaryGrows,
  limits: MathObjectDFH.NaryLimits,
  hidesLower: MathObjectDFH.NaryHidesLower,
  hidesUpper: MathObjectDFH.NaryHidesUpper,
})

export const RadicalKind = { WithoutDegree: 0, WithDegree: 1 } as const
export type RadicalKind = (typeof RadicalKind)[keyof typeof RadicalKind]

export class CMathRootProps extends record({
  /** Undefined for a root without a degree. */
  kind: enumeration(RadicalKind),
}) {}

export const radicalFields = recordedFields(CMathRootProps, objectPropsAccessor<CMathRootProps>(), {
  kind: MathObjectDFH.RadicalKind,
})

/** Code point for a side of a delimiter that has no bracket. */
export const noSign = -1

/**
 * Height of brackets. `Centred` ones reach as far above the mathematical axis, the height of the minus sign, as below
 * it. `Match` ones are as high as their content.
 */
export const DelimiterShape = { Centred: 0, Match: 1 } as const
export type DelimiterShape = (typeof DelimiterShape)[keyof typeof DelimiterShape]

export class CMathFenceProps extends record({
  /** Number of slots of a new delimiter. Later the number follows from its content. */
  slotCount: int32,
  /** Code point of the opening bracket, or `noSign`. Undefined for "(". */
  begin: int32,
  /** Code point of the closing bracket, or `noSign`. Undefined for ")". */
  end: int32,
  /** Code point of the character between two slots. Undefined for a vertical bar. */
  separator: int32,
  /** Undefined for centred brackets. */
  shape: enumeration(DelimiterShape),
  /** Whether the brackets grow with their content. Undefined means that they do. */
  grows: bool,
}) {}

export const delimiterFields = recordedFields(CMathFenceProps, objectPropsAccessor<CMathFenceProps>(), {
  begin: MathObjectDFH.DelimiterBegin,
  end: MathObjectDFH.DelimiterEnd,
  separator: MathObjectDFH.DelimiterSeparator,
  shape: MathObjectDFH.DelimiterShape,
  grows: MathObjectDFH.DelimiterGrows,
})

export const MathSide = { Top: 0, Bottom: 1 } as const
export type MathSide = (typeof MathSide)[keyof typeof MathSide]

export class CMathGroupCharProps extends record({
  /** Code point of the brace, arrow or similar character. Undefined for a brace below the text. */
  sign: int32,
  /** Side of the text on which the character is. Undefined for below. */
  side: enumeration(MathSide),
  /**
   * Which of the text and the character is on the baseline: the upper or the lower one. Undefined for the upper one.
   */
  base: enumeration(MathSide),
}) {}

export const groupCharFields = recordedFields(CMathGroupCharProps, objectPropsAccessor<CMathGroupCharProps>(), {
  sign: MathObjectDFH.GroupSign,
  side: MathObjectDFH.GroupSide,
  base: MathObjectDFH.GroupBase,
})

export class CMathAccentProps extends record({
  /** Code point of the accent. Undefined for a hat. */
  sign: int32,
}) {}

export const accentFields = recordedFields(CMathAccentProps, objectPropsAccessor<CMathAccentProps>(), {
  sign: MathObjectDFH.AccentSign,
})

export class CMathBorderBoxProps extends record({
  hidesTop: bool,
  hidesBottom: bool,
  hidesLeft: bool,
  hidesRight: bool,
  strikesAcross: bool,
  strikesDown: bool,
  /** Whether a line goes from the bottom left to the top right. */
  strikesRising: bool,
  /** Whether a line goes from the top left to the bottom right. */
  strikesFalling: bool,
}) {}

export const borderBoxFields = recordedFields(CMathBorderBoxProps, objectPropsAccessor<CMathBorderBoxProps>(), {
  hidesTop: MathObjectDFH.HidesTop,
  hidesBottom: MathObjectDFH.HidesBottom,
  hidesLeft: MathObjectDFH.HidesLeft,
  hidesRight: MathObjectDFH.HidesRight,
  strikesAcross: MathObjectDFH.StrikesAcross,
  strikesDown: MathObjectDFH.StrikesDown,
  strikesRising: MathObjectDFH.StrikesRising,
  strikesFalling: MathObjectDFH.StrikesFalling,
})

export class CMathBarProps extends record({
  /** Undefined for a bar below the text. */
  side: enumeration(MathSide),
}) {}

export const barFields = recordedFields(CMathBarProps, objectPropsAccessor<CMathBarProps>(), {
  side: MathObjectDFH.BarSide,
})

export class CMathBoxProps extends record({
  /**
   * Manual line break before the box. The new line is aligned with the operator that has this number, counted from 1,
   * in the first line of the equation. It has its usual alignment if the value is 0. Undefined if there is no break.
   */
  brk: int32,
  /** Whether the rows of an equation array are aligned at the box. */
  aln: bool,
  /** Whether the content is a differential, which has a gap before it. */
  isDifferential: bool,
  /** Whether lines can't break inside the box. */
  noBreak: bool,
  /** Whether the box has gaps on both sides, as an operator does. */
  isOperator: bool,
}) {}

export const boxFields = recordedFields(CMathBoxProps, objectPropsAccessor<CMathBoxProps>(), {
  brk: MathObjectDFH.BoxBreak,
  aln: MathObjectDFH.BoxAlignment,
  isDifferential: MathObjectDFH.BoxDifferential,
  noBreak: MathObjectDFH.BoxNoBreak,
  isOperator: MathObjectDFH.BoxOperator,
})

export class CMathPhantomProps extends record({
  /** Whether the content is drawn. Undefined means that it is. */
  shows: bool,
  /** Whether the gaps beside the phantom are those that its content would have. */
  isTransparent: bool,
  zeroAscent: bool,
  zeroDescent: bool,
  zeroWidth: bool,
}) {}

export const phantomFields = recordedFields(CMathPhantomProps, objectPropsAccessor<CMathPhantomProps>(), {
  shows: MathObjectDFH.PhantomShows,
  isTransparent: MathObjectDFH.PhantomTransparent,
  zeroAscent: MathObjectDFH.PhantomZeroAscent,
  zeroDescent: MathObjectDFH.PhantomZeroDescent,
  zeroWidth: MathObjectDFH.PhantomZeroWidth,
})
