/** Codes of animations in files, with the names of the file format. */

export const TimeNodeKind = {
  par: 1,
  seq: 2,
  audio: 3,
  video: 4,
  excl: 5,
  anim: 6,
  animClr: 7,
  animEffect: 8,
  animMotion: 9,
  animRot: 10,
  animScale: 11,
  cmd: 12,
  set: 13,
} as const

/** What a node shows after its end. */
export const TimeNodeFill = { freeze: 0, hold: 1, remove: 2, transition: 3 } as const
export const MasterRelation = { lastClick: 0, nextClick: 1, sameClick: 2 } as const
export const TimeNodeRestart = { always: 0, never: 1, whenNotActive: 2 } as const
export const SyncBehavior = { canSlip: 0, locked: 1 } as const

/**
 * Stored in `nodeType`, beside the kind of the node. The code `afterEffect` is separate from the
 * yes-or-no field `afterEffect` of the same properties.
 */
export const TimeNodeType = {
  afterEffect: 0,
  afterGroup: 1,
  clickEffect: 2,
  clickPar: 3,
  interactiveSeq: 4,
  mainSeq: 5,
  tmRoot: 6,
  withEffect: 7,
  withGroup: 8,
} as const
/**
 * Union of the numbers 0 to 8, derived from the object so that a new code joins it by itself.
 */
export type TimeNodeType = (typeof TimeNodeType)[keyof typeof TimeNodeType]

/**
 * `emph` is 0, so a check for a missing class must compare with undefined, as `isEffect` does. A
 * plain truth test would leave out emphasis effects.
 */
export const PresetClass = { emph: 0, entr: 1, exit: 2, mediacall: 3, path: 4, verb: 5 } as const
export type PresetClass = (typeof PresetClass)[keyof typeof PresetClass]

export const TimeEvent = {
  begin: 0,
  end: 1,
  onBegin: 2,
  onClick: 3,
  onDblClick: 4,
  onEnd: 5,
  onMouseOut: 6,
  onMouseOver: 7,
  onNext: 8,
  onPrev: 9,
  onStopAudio: 10,
} as const
export type TimeEvent = (typeof TimeEvent)[keyof typeof TimeEvent]

/** Children that a condition refers to. */
export const RuntimeNode = { all: 0, first: 1, last: 2 } as const
export const NextAction = { none: 0, seek: 1 } as const
export const PreviousAction = { none: 0, skipTimed: 1 } as const
/** Parts of a text that are animated one after the other: the whole text, letters or words. */
export const IterateType = { el: 0, lt: 1, wd: 2 } as const

export const Accumulate = { always: 0, none: 1 } as const
/**
 * `none` is a code of its own, 2 here and 1 in `Accumulate`, and differs from a field that is
 * undefined.
 */
export const Additive = { base: 0, mult: 1, none: 2, repl: 3, sum: 4 } as const
export const BehaviorOverride = { childStyle: 0, normal: 1 } as const
export const TransformType = { img: 0, pt: 1 } as const

/**
 * Unlike in `TimeNodeType`, the numbers don't follow the alphabet. Sorting the names and counting
 * anew would change what stored codes mean.
 */
export const CalcMode = { discrete: 0, lin: 1, fmla: 2 } as const
export const AnimValueType = { num: 0, clr: 1, str: 2 } as const
export const AnimColorSpace = { rgb: 0, hsl: 1 } as const
export const AnimColorDirection = { ccw: 0, cw: 1 } as const
export const EffectTransition = { in: 0, none: 1, out: 2 } as const
export const MotionOrigin = { parent: 0, layout: 1 } as const
export const PathEditMode = { fixed: 0, relative: 1 } as const
export const CommandType = { call: 0, evt: 1, verb: 2 } as const

export const ChartSubelementType = { category: 0, gridLegend: 1, ptInCategory: 2, ptInSeries: 3, series: 4 } as const
/**
 * The kind decides how a range is counted: from 2 to 4 it spans the paragraphs 2, 3 and 4, but
 * just the characters 2 and 3.
 */
export const TextRangeKind = { charRg: 0, pRg: 1 } as const

export const ParagraphBuildType = { allAtOnce: 0, cust: 1, p: 2, whole: 3 } as const
/**
 * Equal names have other numbers elsewhere: `cw` is 6 here but 1 in `AnimColorDirection`, and
 * `whole` is 15 here but 3 in `ParagraphBuildType`.
 */
export const DiagramBuildType = {
  breadthByLvl: 0,
  breadthByNode: 1,
  ccw: 2,
  ccwIn: 3,
  ccwOut: 4,
  cust: 5,
  cw: 6,
  cwIn: 7,
  cwOut: 8,
  depthByBranch: 9,
  depthByNode: 10,
  down: 11,
  inByRing: 12,
  outByRing: 13,
  up: 14,
  whole: 15,
} as const
export const ChartBuildType = { allAtOnce: 0, category: 1, categoryEl: 2, series: 3, seriesEl: 4 } as const
export const DrawingBuildType = { bldAsOne: 0, bldSub: 1 } as const
