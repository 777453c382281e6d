import { drawingColor } from '../../../common/drawing/format/colors'
import { variant } from '../../../common/drawing/format/field-kinds'
import { bool, double, enumeration, int32, list, nested, record, string } from '../../../common/base/records/records'
import { CTargetElement, CTimeNodeProps, timeNode } from './time-node-props'
import {
  Accumulate,
  Additive,
  AnimColorDirection,
  AnimColorSpace,
  AnimValueType,
  BehaviorOverride,
  CalcMode,
  CommandType,
  EffectTransition,
  MotionOrigin,
  PathEditMode,
  TimeNodeKind,
  TransformType,
} from './timing-codes'

/** Fields that all behaviours have. A behaviour changes attributes of a target. */
export class CCommonBehavior extends record({
  accumulate: enumeration(Accumulate),
  additive: enumeration(Additive),
  by: string,
  from: string,
  override: enumeration(BehaviorOverride),
  rctx: string,
  to: string,
  xfrmType: enumeration(TransformType),
  cTn: nested(CTimeNodeProps),
  tgtEl: nested(CTargetElement),
  attrNameLst: list(string),
}) {}

/** Value in an animation. Only one of the fields is set. */
export class CAnimVariant extends record({
  boolVal: bool,
  intVal: int32,
  fltVal: double,
  strVal: string,
  clrVal: drawingColor,
}) {}

/** Value of an attribute at one moment of an animation. */
export class CTimeAnimateValue extends record({
  /** Moment in thousandths of a percent of the duration, or "indefinite". */
  tm: string,
  /** Formula for the interpolated value, which it calls "$". */
  fmla: string,
  val: nested(CAnimVariant),
}) {}

const cBhvr = nested(CCommonBehavior)

export class CPropertyAnimation extends variant(TimeNodeKind.anim, {
  by: string,
  calcmode: enumeration(CalcMode),
  from: string,
  to: string,
  valueType: enumeration(AnimValueType),
  cBhvr,
  tavLst: list(nested(CTimeAnimateValue)),
}) {}

/** Animation of a colour. A relative change has either red, green and blue parts, or hue, saturation and luminance. */
export class CColorAnimation extends variant(TimeNodeKind.animClr, {
  clrSpc: enumeration(AnimColorSpace),
  dir: enumeration(AnimColorDirection),
  byR: int32,
  byG: int32,
  byB: int32,
  byH: int32,
  byS: int32,
  byL: int32,
  cBhvr,
  from: drawingColor,
  to: drawingColor,
}) {}

/** Animation that shows or hides a drawing behind a moving mask. */
export class CEffectAnimation extends variant(TimeNodeKind.animEffect, {
  filter: string,
  prLst: string,
  transition: enumeration(EffectTransition),
  cBhvr,
  progress: nested(CAnimVariant),
}) {}

/** Animation that moves a drawing. Points are in percent of the slide size, `path` is in fractions of it. */
export class CMotionAnimation extends variant(TimeNodeKind.animMotion, {
  origin: enumeration(MotionOrigin),
  pathEditMode: enumeration(PathEditMode),
  path: string,
  ptsTypes: string,
  byX: int32,
  byY: int32,
  fromX: int32,
  fromY: int32,
  toX: int32,
  toY: int32,
  rCtrX: int32,
  rCtrY: int32,
  /** Angle in 1/60,000°. */
  rAng: int32,
  cBhvr,
}) {}

/** Animation that rotates a drawing. Angles are in 1/60,000°. */
export class CRotationAnimation extends variant(TimeNodeKind.animRot, { by: int32, from: int32, to: int32, cBhvr }) {}

/** Animation of a drawing's size. Factors are in thousandths of a percent. */
export class CScaleAnimation extends variant(TimeNodeKind.animScale, {
  byX: int32,
  byY: int32,
  fromX: int32,
  fromY: int32,
  toX: int32,
  toY: int32,
  zoomContents: bool,
  cBhvr,
}) {}

/** Command that plays or stops a sound or video. */
export class CCommandNode extends variant(TimeNodeKind.cmd, {
  cmdType: enumeration(CommandType),
  cmd: string,
  cBhvr,
}) {}

export class CSetAnimation extends variant(TimeNodeKind.set, { cBhvr, to: nested(CAnimVariant) }) {}

timeNode.register(
  CPropertyAnimation,
  CColorAnimation,
  CEffectAnimation,
  CMotionAnimation,
  CRotationAnimation,
  CScaleAnimation,
  CCommandNode,
  CSetAnimation,
)
