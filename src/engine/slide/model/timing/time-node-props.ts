import { OneOf, type Variant } from '../../../common/drawing/format/field-kinds'
import { bool, enumeration, int32, list, nested, record, string } from '../../../common/base/records/records'
import type { CCommonBehavior } from './behaviours'
import {
  ChartSubelementType,
  IterateType,
  MasterRelation,
  PresetClass,
  RuntimeNode,
  SyncBehavior,
  TextRangeKind,
  TimeEvent,
  TimeNodeFill,
  TimeNodeRestart,
  TimeNodeType,
} from './timing-codes'

/** Node of an animation tree. Its kinds are declared in `time-nodes` and `behaviours`. */
export interface TimeNode extends Variant {
  /** Common properties. Behaviours have theirs in `cBhvr`. */
  cTn?: Readonly<CTimeNodeProps> | undefined
  /** Target of a sound or video. Behaviours have theirs in `cBhvr`. */
  tgtEl?: Readonly<CTargetElement> | undefined
  cBhvr?: Readonly<CCommonBehavior> | undefined
}
export const timeNode = new OneOf<TimeNode>()

/** Range of a text. `end` is included for paragraphs, but not for characters. */
export class CTextTarget extends record({ kind: enumeration(TextRangeKind), st: int32, end: int32 }) {}

export class CChartTarget extends record({ type: enumeration(ChartSubelementType), lvl: int32 }) {}

/** Drawing, or a part of it, that is animated or starts an animation. */
export class CShapeTarget extends record({
  /** Id of the drawing. */
  spid: string,
  bg: bool,
  /** Shape inside a drawing that has several. */
  subSp: string,
  oleChartEl: nested(CChartTarget),
  txEl: nested(CTextTarget),
}) {}

/** The slide itself as a target. */
export class CSlideTarget extends record({}) {}

/** Target of an animation. An empty one means the slide, like `sldTgt`. */
export class CTargetElement extends record({ sldTgt: nested(CSlideTarget), spTgt: nested(CShapeTarget) }) {}

/** Condition for the begin or end of a node. */
export class CTimeCondition extends record({
  evt: enumeration(TimeEvent),
  /** Delay in ms, or "indefinite". */
  delay: string,
  /** Id of another node that the condition refers to. */
  tn: int32,
  rtn: enumeration(RuntimeNode),
  tgtEl: nested(CTargetElement),
}) {}

/** Animation of a text word by word or letter by letter. */
export class CIterate extends record({
  type: enumeration(IterateType),
  backwards: bool,
  /** Time from one word or letter to the next, in thousandths of a percent of the effect's duration. */
  tmPct: int32,
  /** Time from one word or letter to the next, in ms. */
  tmAbs: string,
}) {}

/** Properties that all nodes have. Times are in ms or "indefinite", fractions in thousandths of a percent. */
export class CTimeNodeProps extends record({
  accel: int32,
  afterEffect: bool,
  autoRev: bool,
  fill: enumeration(TimeNodeFill),
  masterRel: enumeration(MasterRelation),
  nodeType: enumeration(TimeNodeType),
  presetClass: enumeration(PresetClass),
  /** Only stored for other programs. Shows never start an effect again because of it. */
  restart: enumeration(TimeNodeRestart),
  syncBehavior: enumeration(SyncBehavior),
  display: bool,
  nodePh: bool,
  bldLvl: int32,
  decel: int32,
  grpId: int32,
  id: int32,
  presetID: int32,
  presetSubtype: int32,
  spd: int32,
  dur: string,
  evtFilter: string,
  /** Number of passes in thousandths, or "indefinite". */
  repeatCount: string,
  repeatDur: string,
  /** Pairs "time,value" with numbers from 0 to 1, separated by semicolons. */
  tmFilter: string,
  stCondLst: list(nested(CTimeCondition)),
  endCondLst: list(nested(CTimeCondition)),
  endSync: nested(CTimeCondition),
  iterate: nested(CIterate),
  childTnLst: list(timeNode),
  subTnLst: list(timeNode),
}) {}
