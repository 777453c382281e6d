/**
 * Codes in the definitions of diagrams, with their published names. Files contain the numbers, JSON contains the names.
 */

/**
 * Kinds of data points. `pres` points describe what is shown, `parTrans` and `sibTrans` are transitions between other
 * points.
 */
export const PointType = {
  asst: 0,
  doc: 1,
  node: 2,
  parTrans: 3,
  pres: 4,
  sibTrans: 5,
} as const
export type PointType = (typeof PointType)[keyof typeof PointType]

export const ConnectionType = {
  parOf: 0,
  presOf: 1,
  presParOf: 2,
} as const
export type ConnectionType = (typeof ConnectionType)[keyof typeof ConnectionType]

/** Directions in which an iteration can go from a point, for example to its children. */
export const AxisType = {
  ancst: 0,
  ancstOrSelf: 1,
  ch: 2,
  des: 3,
  desOrSelf: 4,
  follow: 5,
  followSib: 6,
  none: 7,
  par: 8,
  preced: 9,
  precedSib: 10,
  root: 11,
  self: 12,
} as const
export type AxisType = (typeof AxisType)[keyof typeof AxisType]

/** Kinds of points that an iteration can select on an axis. */
export const ElementType = {
  all: 0,
  asst: 1,
  doc: 2,
  node: 3,
  nonAsst: 4,
  nonNorm: 5,
  norm: 6,
  parTrans: 7,
  pres: 8,
  sibTrans: 9,
} as const
export type ElementType = (typeof ElementType)[keyof typeof ElementType]

export const ConditionFunction = {
  cnt: 0,
  depth: 1,
  maxDepth: 2,
  pos: 3,
  posEven: 4,
  posOdd: 5,
  revPos: 6,
  var: 7,
} as const
export type ConditionFunction = (typeof ConditionFunction)[keyof typeof ConditionFunction]

export const ConditionOperator = {
  equ: 0,
  gt: 1,
  gte: 2,
  lt: 3,
  lte: 4,
  neq: 5,
} as const
export type ConditionOperator = (typeof ConditionOperator)[keyof typeof ConditionOperator]

export const VariableName = {
  animLvl: 0,
  animOne: 1,
  bulEnabled: 2,
  chMax: 3,
  chPref: 4,
  dir: 5,
  hierBranch: 6,
  none: 7,
  orgChart: 8,
  resizeHandles: 9,
} as const
export type VariableName = (typeof VariableName)[keyof typeof VariableName]

export const AnimationLevel = {
  ctr: 0,
  lvl: 1,
  none: 2,
} as const
export type AnimationLevel = (typeof AnimationLevel)[keyof typeof AnimationLevel]

export const AnimationUnit = {
  branch: 0,
  none: 1,
  one: 2,
} as const
export type AnimationUnit = (typeof AnimationUnit)[keyof typeof AnimationUnit]

export const LayoutDirection = {
  norm: 0,
  rev: 1,
} as const
export type LayoutDirection = (typeof LayoutDirection)[keyof typeof LayoutDirection]

export const HierarchyBranch = {
  hang: 0,
  init: 1,
  l: 2,
  r: 3,
  std: 4,
} as const
export type HierarchyBranch = (typeof HierarchyBranch)[keyof typeof HierarchyBranch]

export const ResizeHandles = {
  exact: 0,
  rel: 1,
} as const
export type ResizeHandles = (typeof ResizeHandles)[keyof typeof ResizeHandles]

/** Stacking order of a layout node's children: `b` puts the last one in front, `t` the first one. */
export const ChildOrder = {
  b: 0,
  t: 1,
} as const
export type ChildOrder = (typeof ChildOrder)[keyof typeof ChildOrder]

export const AlgorithmType = {
  composite: 0,
  conn: 1,
  cycle: 2,
  hierChild: 3,
  hierRoot: 4,
  lin: 5,
  pyra: 6,
  snake: 7,
  sp: 8,
  tx: 9,
} as const
export type AlgorithmType = (typeof AlgorithmType)[keyof typeof AlgorithmType]

/** Nodes that a constraint applies to, relative to the layout node that contains it. */
export const ConstraintRelation = {
  ch: 0,
  des: 1,
  self: 2,
} as const
export type ConstraintRelation = (typeof ConstraintRelation)[keyof typeof ConstraintRelation]

export const ConstraintOperator = {
  equ: 0,
  gte: 1,
  lte: 2,
  none: 3,
} as const
export type ConstraintOperator = (typeof ConstraintOperator)[keyof typeof ConstraintOperator]

/** Values that constraints can set. Lengths are in mm, font sizes and margins in points. */
export const ConstraintType = {
  alignOff: 0,
  b: 1,
  bMarg: 2,
  bOff: 3,
  begMarg: 4,
  begPad: 5,
  bendDist: 6,
  connDist: 7,
  ctrX: 8,
  ctrXOff: 9,
  ctrY: 10,
  ctrYOff: 11,
  diam: 12,
  endMarg: 13,
  endPad: 14,
  h: 15,
  hArH: 16,
  hOff: 17,
  l: 18,
  lMarg: 19,
  lOff: 20,
  none: 21,
  primFontSz: 22,
  pyraAcctRatio: 23,
  r: 24,
  rMarg: 25,
  rOff: 26,
  secFontSz: 27,
  secSibSp: 28,
  sibSp: 29,
  sp: 30,
  stemThick: 31,
  t: 32,
  tMarg: 33,
  tOff: 34,
  userA: 35,
  userB: 36,
  userC: 37,
  userD: 38,
  userE: 39,
  userF: 40,
  userG: 41,
  userH: 42,
  userI: 43,
  userJ: 44,
  userK: 45,
  userL: 46,
  userM: 47,
  userN: 48,
  userO: 49,
  userP: 50,
  userQ: 51,
  userR: 52,
  userS: 53,
  userT: 54,
  userU: 55,
  userV: 56,
  userW: 57,
  userX: 58,
  userY: 59,
  userZ: 60,
  w: 61,
  wArH: 62,
  wOff: 63,
} as const
export type ConstraintType = (typeof ConstraintType)[keyof typeof ConstraintType]

export const ColorMethod = {
  cycle: 0,
  repeat: 1,
  span: 2,
} as const
export type ColorMethod = (typeof ColorMethod)[keyof typeof ColorMethod]

export const HueDirection = {
  ccw: 0,
  cw: 1,
} as const
export type HueDirection = (typeof HueDirection)[keyof typeof HueDirection]

/** Parameters of the layout algorithms, in the published order. */
export const ParameterId = {
  horzAlign: 0,
  vertAlign: 1,
  chDir: 2,
  chAlign: 3,
  secChAlign: 4,
  linDir: 5,
  secLinDir: 6,
  stElem: 7,
  bendPt: 8,
  connRout: 9,
  begSty: 10,
  endSty: 11,
  dim: 12,
  rotPath: 13,
  ctrShpMap: 14,
  nodeHorzAlign: 15,
  nodeVertAlign: 16,
  fallback: 17,
  txDir: 18,
  pyraAcctPos: 19,
  pyraAcctTxMar: 20,
  txBlDir: 21,
  txAnchorHorz: 22,
  txAnchorVert: 23,
  txAnchorHorzCh: 24,
  txAnchorVertCh: 25,
  parTxLTRAlign: 26,
  parTxRTLAlign: 27,
  shpTxLTRAlignCh: 28,
  shpTxRTLAlignCh: 29,
  autoTxRot: 30,
  grDir: 31,
  flowDir: 32,
  contDir: 33,
  bkpt: 34,
  off: 35,
  hierAlign: 36,
  bkPtFixedVal: 37,
  stBulletLvl: 38,
  stAng: 39,
  spanAng: 40,
  ar: 41,
  lnSpPar: 42,
  lnSpAfParP: 43,
  lnSpCh: 44,
  lnSpAfChP: 45,
  rtShortDist: 46,
  alignTx: 47,
  pyraLvlNode: 48,
  pyraAcctBkgdNode: 49,
  pyraAcctTxNode: 50,
  srcNode: 51,
  dstNode: 52,
  begPts: 53,
  endPts: 54,
} as const
export type ParameterId = (typeof ParameterId)[keyof typeof ParameterId]
