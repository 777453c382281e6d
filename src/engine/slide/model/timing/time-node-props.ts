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

/** A node of the tree of animations. What `time-nodes` and `behaviours` declare are its kinds. */
export interface TimeNode extends Variant {
  /** Behaviours have theirs in `cBhvr`. */
  cTn?: Readonly<CTimeNodeProps> | undefined
  /** Of sounds and films; behaviours have theirs in `cBhvr`. */
  tgtEl?: Readonly<CTargetElement> | undefined
  cBhvr?: Readonly<CCommonBehavior> | undefined
}
export const timeNode = new OneOf<TimeNode>()

/** Places in a text, the last of them included for paragraphs, and not for characters. */
export class CTextTarget extends record({ kind: enumeration(TextRangeKind), st: int32, end: int32 }) {}

export class CChartTarget extends record({ type: enumeration(ChartSubelementType), lvl: int32 }) {}

/** A drawing, or a part of it. */
export class CShapeTarget extends record({
  /** The id of the drawing's object. */
  spid: string,
  bg: bool,
  /** A shape inside of a drawing with many. */
  subSp: string,
  oleChartEl: nested(CChartTarget),
  txEl: nested(CTextTarget),
}) {}

/** The slide itself. */
export class CSlideTarget extends record({}) {}

/** Without any field, it is the slide as well. */
export class CTargetElement extends record({ sldTgt: nested(CSlideTarget), spTgt: nested(CShapeTarget) }) {}

/** When a node begins or ends. */
export class CTimeCondition extends record({
  evt: enumeration(TimeEvent),
  /** In ms, or "indefinite". */
  delay: string,
  /** The id of another node. */
  tn: int32,
  rtn: enumeration(RuntimeNode),
  tgtEl: nested(CTargetElement),
}) {}

/** Words or letters that are animated one after the other. */
export class CIterate extends record({
  type: enumeration(IterateType),
  backwards: bool,
  /** From one to the next, as a share of the effect: thousandths of a percent. */
  tmPct: int32,
  /** The same in ms. */
  tmAbs: string,
}) {}

/** What all nodes have. Times are in ms or "indefinite", shares in thousandths of a percent. */
export class CTimeNodeProps extends record({
  accel: int32,
  afterEffect: bool,
  autoRev: bool,
  fill: enumeration(TimeNodeFill),
  masterRel: enumeration(MasterRelation),
  nodeType: enumeration(TimeNodeType),
  presetClass: enumeration(PresetClass),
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
  /** In thousandths, or "indefinite". */
  repeatCount: string,
  repeatDur: string,
  /** "time,value" pairs between 0 and 1 with semicolons between them. */
  tmFilter: string,
  stCondLst: list(nested(CTimeCondition)),
  endCondLst: list(nested(CTimeCondition)),
  endSync: nested(CTimeCondition),
  iterate: nested(CIterate),
  childTnLst: list(timeNode),
  subTnLst: list(timeNode),
}) {}
