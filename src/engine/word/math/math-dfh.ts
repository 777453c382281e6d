/**
 * The numbers from 7,000 on: changes and classes of equations (see `ZylDFH`). Those from 7,200 to 7,499 belong to the kinds
 * of objects, those from 7,500 to 7,899 to the texts that equations are read from.
 */
export const MathDFH = {
  Equation: 7000,
  EquationJustification: 7001,
  Slot: 7010,
  SlotArgumentSize: 7011,
  ObjectReviewInfo: 7020,
  RunBreak: 7030,
  RunAlignment: 7031,
  RunLiteral: 7032,
  RunNormal: 7033,
  RunScript: 7034,
  RunStyle: 7035,
  /** The first of the numbers of an object's own text properties. */
  ObjectRunProps: 7100,
} as const
