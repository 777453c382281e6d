/** The kinds of objects in equations. The numbers stand in streams and never change. */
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

/** How displayed equations are aligned. The lines of a centred group begin together, the widest one in the middle. */
export const MathJustification = { CentredGroup: 0, Centre: 1, Left: 2, Right: 3 } as const
export type MathJustification = (typeof MathJustification)[keyof typeof MathJustification]

/** Where the limits of sums, integrals and their like stand. */
export const LimitLocation = { UnderOver: 0, Beside: 1 } as const
export type LimitLocation = (typeof LimitLocation)[keyof typeof LimitLocation]

/** Where lines end at an operator; "repeat" would show it at both places. */
export const OperatorBreak = { Before: 0, After: 1, Repeat: 2 } as const
export type OperatorBreak = (typeof OperatorBreak)[keyof typeof OperatorBreak]

/** What is to happen to rows and columns of a matrix, as bits. */
export const GridAction = {
  /** With the next ones: before the current row or column, not behind it. */
  RowBefore: 16,
  ColumnBefore: 32,
  AddRow: 128,
  RemoveRow: 256,
  AddColumn: 512,
  RemoveColumn: 1024,
} as const

/** Equations are written in it, whatever font serves the name. */
export const mathFontName = 'Cambria Math'
