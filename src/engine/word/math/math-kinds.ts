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

/** Name of the font for equations, whichever font is actually used for it. */
export const mathFontName = 'Cambria Math'
