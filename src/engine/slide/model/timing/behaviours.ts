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

/** What all behaviours have: they change attributes of a target. */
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

/** A value of an animation: one of the fields is set. */
export class CAnimVariant extends record({
  boolVal: bool,
  intVal: int32,
  fltVal: double,
  strVal: string,
  clrVal: drawingColor,
}) {}

/** The value at a time. */
export class CTimeAnimateValue extends record({
  /** In thousandths of a percent, or "indefinite". */
  tm: string,
  /** Of the interpolated value, which it calls "$". */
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

/** `by` is either three parts of red, green and blue, or of hue, saturation and luminance. */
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

/** A drawing comes or goes behind a moving mask. */
export class CEffectAnimation extends variant(TimeNodeKind.animEffect, {
  filter: string,
  prLst: string,
  transition: enumeration(EffectTransition),
  cBhvr,
  progress: nested(CAnimVariant),
}) {}

/** Points are in percent of the slide, `path` in shares of it. */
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
  /** In 1/60,000°. */
  rAng: int32,
  cBhvr,
}) {}

/** Angles are in 1/60,000°. */
export class CRotationAnimation extends variant(TimeNodeKind.animRot, { by: int32, from: int32, to: int32, cBhvr }) {}

/** In thousandths of a percent of the drawing's size. */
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

/** Plays or stops a sound or a film. */
export class CCommandNode extends variant(TimeNodeKind.cmd, {
  /** The kind of command. */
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
