/** Kinds of objects in equations. The numbers are used in binary streams and must never change. */
export const MathKind = {
  Fraction: 0,
  Script: 1,
  SubSup: 2,
  Matrix: 3,
  EquationArray: 4,
  Limit: 5,
  Function: 6,
  NaryOperator: 7,
  Radical: 8,
  Delimiter: 9,
  GroupCharacter: 10,
  Accent: 11,
  BorderBox: 12,
  Bar: 13,
  Box: 14,
  Phantom: 15,
} as const
export type MathKind = (typeof MathKind)[keyof typeof MathKind]

/**
 * Alignment of displayed equations. The lines of a centred group start at the same position, and the widest one is
 * centred.
 */
export const MathJustification = { CentredGroup: 0, Centre: 1, Left: 2, Right: 3 } as const
export type MathJustification = (typeof MathJustification)[keyof typeof MathJustification]

/** Position of the limits of sums, integrals and similar operators. */
export const LimitLocation = { UnderOver: 0, Beside: 1 } as const
export type LimitLocation = (typeof LimitLocation)[keyof typeof LimitLocation]

/**
 * Whether lines break before or after an operator. `Repeat` would show it on both lines, but is treated like `Before`.
 */
export const OperatorBreak = { Before: 0, After: 1, Repeat: 2 } as const
export type OperatorBreak = (typeof OperatorBreak)[keyof typeof OperatorBreak]

/** Alignment in either direction: `Start` is left or top, `End` is right or bottom. */
export const MathAlignment = { Centre: 0, Start: 1, End: 2 } as const
export type MathAlignment = (typeof MathAlignment)[keyof typeof MathAlignment]

/**
 * Rule for the distance between rows or columns. `Exactly` has a value in twentieths of a point, `Multiple` one in half
 * lines (rows) or in units of 0.21163 em (columns).
 */
export const MathSpacing = { Single: 0, OneAndHalf: 1, Double: 2, Exactly: 3, Multiple: 4 } as const
export type MathSpacing = (typeof MathSpacing)[keyof typeof MathSpacing]

/** Distances for the rules without a value: in lines between rows, and in ems between columns. */
export const spacingFactors = {
  [MathSpacing.Single]: 1,
  [MathSpacing.OneAndHalf]: 1.5,
  [MathSpacing.Double]: 2,
} as const

/** Flags for changes to the rows and columns of a matrix. */
export const GridAction = {
  /** Adds a row above the current one, not below it. Combined with `AddRow`. */
  RowBefore: 16,
  /** Adds a column before the current one, not after it. Combined with `AddColumn`. */
  ColumnBefore: 32,
  AddRow: 128,
  RemoveRow: 256,
  AddColumn: 512,
  RemoveColumn: 1024,
} as const

/** Flags for changes to the argument with the cursor. */
export const ArgumentAction = {
  Larger: 1,
  Smaller: 2,
  /** Begins a new line with the operator at the cursor. */
  BreakBefore: 4,
  /** Removes the line break before the operator at the cursor. */
  JoinBefore: 8,
} as const

/** Name of the font for equations, whichever font is actually used for it. */
export const mathFontName = 'Cambria Math'
