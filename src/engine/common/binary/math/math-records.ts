/** Record numbers of equations, for text documents and shapes alike. They must never change. */

/** Records of a math paragraph: equations, and ordinary text between them. */
export const MathParaRecord = { MathParaProps: 0, MathEquation: 1, MathTextRun: 2 } as const

/** Records of a slot, which is a place for text and objects in an equation, such as a numerator. */
export const MathContentRecord = {
  Run: 0,
  Fraction: 1,
  LowerLimit: 2,
  UpperLimit: 3,
  Nary: 4,
  Subscript: 5,
  Superscript: 6,
  SubSuperscript: 7,
  PreScript: 8,
  Radical: 9,
  Function: 10,
  BorderBox: 11,
  Box: 12,
  Delimiter: 13,
  EquationArray: 14,
  Matrix: 15,
  Phantom: 16,
  GroupCharacter: 17,
  Accent: 18,
  Bar: 19,
  /** A property of the slot itself, not a part of its content. */
  ArgumentSize: 20,
} as const

/** Records of an equation object: its properties and its arguments. */
export const MathObjectRecord = {
  Props: 0,
  MathArgBase: 1,
  MathArgSub: 2,
  MathArgSup: 3,
  MathArgNum: 4,
  MathArgDen: 5,
  MathArgLim: 6,
  MathArgDegree: 7,
  MathArgName: 8,
  NaryCtrl: 9,
} as const

/**
 * Record with the properties of MathCtrlRecord, which every object can have. Properties of a certain kind of object are
 * numbered from 1.
 */
export const mathCtrl = 0

/** Formatting of an object's own symbols, and the tracked change that added or removed the object. */
export const MathCtrlRecord = { CtrlRunProps: 0, CtrlDrawingRunProps: 1, CtrlIns: 2, CtrlDel: 3 } as const

export const MathRunRecord = {
  MathRunWordProps: 0,
  MathRunProps: 1,
  MathRunDrawingProps: 2,
  MathRunText: 3,
  MathRunInsert: 4,
  MathRunDelete: 5,
  MathBreakPage: 6,
  MathBreakLine: 7,
  MathBreakColumn: 8,
} as const

export const MathRunProperty = {
  MathRprBrk: 0,
  MathRprAln: 1,
  MathRprLit: 2,
  MathRprNor: 3,
  MathRprScr: 4,
  MathRprSty: 5,
} as const
