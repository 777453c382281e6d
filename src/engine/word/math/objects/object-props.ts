import { recordedFields, type Place } from '../../../common/base/records/recorded-fields'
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
import { LimitLocation } from '../math-kinds'
import type { CMathObject } from './math-object'

// What is special about each kind of objects, with recorded setters. The numbers of all values are those of files. What is unset
// stays so in files; each field says what it means then. Signs are code points.

/** An object whose kind has such a record. */
export type MathObjectWith<Props> = CMathObject & { props: Readonly<Props> }

/** Where the record lives in objects of its kind. */
function placeOfProps<Props extends FieldRecord>(): Place<MathObjectWith<Props>, Props> {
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
  /** Unset: with a bar. */
  kind: enumeration(FractionKind),
}) {}

export const fractionFields = recordedFields(CMathFractionProps, placeOfProps<CMathFractionProps>(), {
  kind: MathObjectDFH.FractionKind,
})

export const ScriptKind = { Sub: 0, Super: 1 } as const
export type ScriptKind = (typeof ScriptKind)[keyof typeof ScriptKind]

export class CMathScriptsProps extends record({
  /** Unset: a subscript. */
  kind: enumeration(ScriptKind),
}) {}

export const scriptFields = recordedFields(CMathScriptsProps, placeOfProps<CMathScriptsProps>(), {
  kind: MathObjectDFH.ScriptKind,
})

/** Where both scripts stand: behind the base or before it. */
export const SubSupKind = { Post: 0, Pre: -1 } as const
export type SubSupKind = (typeof SubSupKind)[keyof typeof SubSupKind]

export class CMathSubSupProps extends record({
  /** Unset: behind the base. */
  kind: enumeration(SubSupKind, sbyte),
}) {}

export const subSupFields = recordedFields(CMathSubSupProps, placeOfProps<CMathSubSupProps>(), {
  kind: MathObjectDFH.SubSupKind,
})

/** `Start` is left or top, `End` is right or bottom. */
export const MathAlignment = { Centre: 0, Start: 1, End: 2 } as const
export type MathAlignment = (typeof MathAlignment)[keyof typeof MathAlignment]

/** `Exactly` has a value in twentieths of a point, `Multiple` one in half lines or in interface units of columns. */
export const MathSpacing = { Single: 0, OneAndHalf: 1, Double: 2, Exactly: 3, Multiple: 4 } as const
export type MathSpacing = (typeof MathSpacing)[keyof typeof MathSpacing]

/** Neighbouring columns of a matrix that are aligned alike. */
export class CMathMatrixColumnProps extends record({
  /** Unset: one. */
  count: int32,
  /** Unset: centred. */
  alignment: enumeration(MathAlignment),
}) {}

export class CMathMatrixProps extends record({
  /** The row that stands on the baseline: the first, the last, or unset the middle of all. */
  baseAlignment: enumeration(MathAlignment),
  /** How many rows a new matrix has, or a damaged one whose columns are missing. Else its cells tell. */
  rowCount: int32,
  columnGap: int32,
  columnGapRule: enumeration(MathSpacing),
  /** How wide a column is at least, in twentieths of a point. */
  columnSpacing: int32,
  columns: list(nested(CMathMatrixColumnProps)),
  /** Empty cells show no sign. */
  hidesPlaceholders: bool,
  rowSpacing: int32,
  rowSpacingRule: enumeration(MathSpacing),
}) {}

export const matrixFields = recordedFields(CMathMatrixProps, placeOfProps<CMathMatrixProps>(), {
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
  /** As for a matrix. */
  baseAlignment: enumeration(MathAlignment),
  /** How many rows a new array has. Later its slots tell. */
  rowCount: int32,
  /** This and the next one change nothing, and are kept. */
  maxDistance: bool,
  objectDistance: bool,
  rowSpacing: int32,
  rowSpacingRule: enumeration(MathSpacing),
}) {}

export const equationArrayFields = recordedFields(CMathEquationArrayProps, placeOfProps<CMathEquationArrayProps>(), {
  baseAlignment: MathObjectDFH.ArrayBase,
  maxDistance: MathObjectDFH.ArrayMaxDistance,
  objectDistance: MathObjectDFH.ArrayObjectDistance,
  rowSpacing: MathObjectDFH.ArrayRowSpacing,
  rowSpacingRule: MathObjectDFH.ArrayRowRule,
})

export const LimitKind = { Lower: 0, Upper: 1 } as const
export type LimitKind = (typeof LimitKind)[keyof typeof LimitKind]

export class CMathLimitProps extends record({
  /** Unset: below the base. */
  kind: enumeration(LimitKind),
}) {}

export const limitFields = recordedFields(CMathLimitProps, placeOfProps<CMathLimitProps>(), {
  kind: MathObjectDFH.LimitKind,
})

/** There is nothing to choose. */
export class CMathFunctionProps extends record({}) {}

export class CMathNaryProps extends record({
  /** Unset: an integral. */
  sign: int32,
  /** The sign is at least as high as what follows it. */
  grows: bool,
  /** Unset: as the document has it. In lines of text and in fractions, limits always stand beside the sign. */
  limits: enumeration(LimitLocation),
  hidesLower: bool,
  hidesUpper: bool,
}) {}

export const naryFields = recordedFields(CMathNaryProps, placeOfProps<CMathNaryProps>(), {
  sign: MathObjectDFH.NarySign,
  grows: MathObjectDFH.NaryGrows,
  limits: MathObjectDFH.NaryLimits,
  hidesLower: MathObjectDFH.NaryHidesLower,
  hidesUpper: MathObjectDFH.NaryHidesUpper,
})

export const RadicalKind = { WithoutDegree: 0, WithDegree: 1 } as const
export type RadicalKind = (typeof RadicalKind)[keyof typeof RadicalKind]

export class CMathRootProps extends record({
  /** Unset: without a degree. */
  kind: enumeration(RadicalKind),
}) {}

export const radicalFields = recordedFields(CMathRootProps, placeOfProps<CMathRootProps>(), {
  kind: MathObjectDFH.RadicalKind,
})

/** On the side of a delimiter that has no bracket. */
export const noSign = -1

/** `Centred` brackets reach as far above the axis as below it, `Match` have the height of what they hold. */
export const DelimiterShape = { Centred: 0, Match: 1 } as const
export type DelimiterShape = (typeof DelimiterShape)[keyof typeof DelimiterShape]

export class CMathFenceProps extends record({
  /** How many slots a new one has. Later they tell themselves. */
  slotCount: int32,
  /** Unset: "(". This and the next can be `noSign`. */
  begin: int32,
  /** Unset: ")". */
  end: int32,
  /** Between two slots. Unset: a vertical bar. */
  separator: int32,
  /** Unset: centred. */
  shape: enumeration(DelimiterShape),
  /** Unset: the brackets grow with what they hold. */
  grows: bool,
}) {}

export const delimiterFields = recordedFields(CMathFenceProps, placeOfProps<CMathFenceProps>(), {
  begin: MathObjectDFH.DelimiterBegin,
  end: MathObjectDFH.DelimiterEnd,
  separator: MathObjectDFH.DelimiterSeparator,
  shape: MathObjectDFH.DelimiterShape,
  grows: MathObjectDFH.DelimiterGrows,
})

export const MathSide = { Top: 0, Bottom: 1 } as const
export type MathSide = (typeof MathSide)[keyof typeof MathSide]

export class CMathGroupCharProps extends record({
  /** Unset: a brace below. */
  sign: int32,
  /** Where the sign stands. Unset: at the bottom. */
  side: enumeration(MathSide),
  /** What stands on the baseline: the upper part of both, or the lower one. Unset: the upper. */
  base: enumeration(MathSide),
}) {}

export const groupCharFields = recordedFields(CMathGroupCharProps, placeOfProps<CMathGroupCharProps>(), {
  sign: MathObjectDFH.GroupSign,
  side: MathObjectDFH.GroupSide,
  base: MathObjectDFH.GroupBase,
})

export class CMathAccentProps extends record({
  /** Unset: a hat. */
  sign: int32,
}) {}

export const accentFields = recordedFields(CMathAccentProps, placeOfProps<CMathAccentProps>(), {
  sign: MathObjectDFH.AccentSign,
})

export class CMathBorderBoxProps extends record({
  hidesTop: bool,
  hidesBottom: bool,
  hidesLeft: bool,
  hidesRight: bool,
  strikesAcross: bool,
  strikesDown: bool,
  /** From the bottom left to the top right. */
  strikesRising: bool,
  strikesFalling: bool,
}) {}

export const borderBoxFields = recordedFields(CMathBorderBoxProps, placeOfProps<CMathBorderBoxProps>(), {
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
  /** Unset: at the bottom. */
  side: enumeration(MathSide),
}) {}

export const barFields = recordedFields(CMathBarProps, placeOfProps<CMathBarProps>(), { side: MathObjectDFH.BarSide })

export class CMathBoxProps extends record({
  /** A line ends before the box, as before a run. */
  brk: int32,
  aln: bool,
  /** The box holds a differential, which keeps room from what it follows. */
  isDifferential: bool,
  /** Lines don't part it. */
  noBreak: bool,
  /** It keeps room from its neighbours as an operator does. */
  isOperator: bool,
}) {}

export const boxFields = recordedFields(CMathBoxProps, placeOfProps<CMathBoxProps>(), {
  brk: MathObjectDFH.BoxBreak,
  aln: MathObjectDFH.BoxAlignment,
  isDifferential: MathObjectDFH.BoxDifferential,
  noBreak: MathObjectDFH.BoxNoBreak,
  isOperator: MathObjectDFH.BoxOperator,
})

export class CMathPhantomProps extends record({
  /** Unset: what it holds is drawn. */
  shows: bool,
  /** Its neighbours see what it holds. */
  isTransparent: bool,
  zeroAscent: bool,
  zeroDescent: bool,
  zeroWidth: bool,
}) {}

export const phantomFields = recordedFields(CMathPhantomProps, placeOfProps<CMathPhantomProps>(), {
  shows: MathObjectDFH.PhantomShows,
  isTransparent: MathObjectDFH.PhantomTransparent,
  zeroAscent: MathObjectDFH.PhantomZeroAscent,
  zeroDescent: MathObjectDFH.PhantomZeroDescent,
  zeroWidth: MathObjectDFH.PhantomZeroWidth,
})
