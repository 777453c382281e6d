/**
 * Classes of layout definitions. A layout is a small program: its nodes, iterations and conditions create shapes from
 * the points of the data.
 */
import { bool, double, enumeration, int32, list, nested, record, string } from '../../base/records/records'
import { OneOf, variant, type Variant } from '../../drawing/format/field-kinds'
import {
  AlgorithmType,
  AxisType,
  ChildOrder,
  ConditionFunction,
  ConditionOperator,
  ConstraintOperator,
  ConstraintRelation,
  ConstraintType,
  ElementType,
  ParameterId,
  VariableName,
} from './codes'
import { CSmartArtData } from './data-model'
import { CSmartArtVarList } from './variables'

/** Kinds of elements in a container. The numbers are the record types in files. */
export const LayoutElementKind = {
  alg: 177,
  choose: 178,
  constrLst: 179,
  forEach: 180,
  layoutNode: 181,
  presOf: 182,
  ruleLst: 183,
  shape: 184,
  varLst: 185,
} as const

/**
 * Fields that select points along one or more axes. Items with the same index in these lists belong to the same axis.
 */
const iterationRows = {
  axis: list(enumeration(AxisType)),
  ptType: list(enumeration(ElementType)),
  /** Number of the first point, from 1, or from the end if negative. */
  st: list(int32),
  /** Number of points to select, or 0 for all. */
  cnt: list(int32),
  step: list(int32),
  hideLastTrans: list(bool),
} as const

export class CSmartArtIterationAttrs extends record(iterationRows) {}

export class CSmartArtPresOf extends record({ name: string, ...iterationRows }) {}

export class CSmartArtParam extends record({ type: enumeration(ParameterId), val: string }) {}

export class CSmartArtAlg extends record({
  type: enumeration(AlgorithmType),
  rev: int32,
  param: list(nested(CSmartArtParam)),
}) {}

export class CSmartArtAdjustment extends record({ idx: int32, val: double }) {}

/** Outline of the shapes that a layout node creates. */
export class CSmartArtShapeReference extends record({
  /** Name of a preset, or "conn" for a connector. The shape is invisible if this is unset or "none". */
  type: string,
  /** Rotation in degrees. */
  rot: double,
  zOrderOff: int32,
  hideGeom: bool,
  lkTxEntry: bool,
  blipPhldr: bool,
  adjLst: list(nested(CSmartArtAdjustment)),
}) {}

export class CSmartArtConstraint extends record({
  type: enumeration(ConstraintType),
  /** Nodes that the constraint applies to. Unset means the layout node itself. */
  for: enumeration(ConstraintRelation),
  forName: string,
  ptType: enumeration(ElementType),
  refType: enumeration(ConstraintType),
  refFor: enumeration(ConstraintRelation),
  refForName: string,
  refPtType: enumeration(ElementType),
  op: enumeration(ConstraintOperator),
  fact: double,
  val: double,
}) {}

export class CSmartArtRule extends record({
  type: enumeration(ConstraintType),
  for: enumeration(ConstraintRelation),
  forName: string,
  ptType: enumeration(ElementType),
  val: double,
  fact: double,
  max: double,
}) {}

/** Field type for an iteration, a choice or a layout node. */
export const layoutElement: OneOf<Variant> = new OneOf<Variant>()

const containerRows = {
  alg: nested(CSmartArtAlg),
  shape: nested(CSmartArtShapeReference),
  presOf: nested(CSmartArtPresOf),
  constrLst: list(nested(CSmartArtConstraint)),
  ruleLst: list(nested(CSmartArtRule)),
  varLst: nested(CSmartArtVarList),
  list: list(layoutElement),
} as const

export class CSmartArtLayoutNode extends variant(LayoutElementKind.layoutNode, {
  name: string,
  /** Name of the style label that determines the colours and style of the shapes. */
  styleLbl: string,
  chOrder: enumeration(ChildOrder),
  moveWith: string,
  ...containerRows,
}) {}

export class CSmartArtForEach extends variant(LayoutElementKind.forEach, {
  name: string,
  /** Name of another iteration whose content is repeated here. */
  ref: string,
  ...iterationRows,
  ...containerRows,
}) {}

export class CSmartArtIf extends record({
  name: string,
  ref: string,
  ...iterationRows,
  func: enumeration(ConditionFunction),
  arg: enumeration(VariableName),
  op: enumeration(ConditionOperator),
  val: string,
  ...containerRows,
}) {}

export class CSmartArtElse extends record({ name: string, ...containerRows }) {}

export class CSmartArtChoose extends variant(LayoutElementKind.choose, {
  name: string,
  if: list(nested(CSmartArtIf)),
  else: nested(CSmartArtElse),
}) {}

layoutElement.register(CSmartArtLayoutNode, CSmartArtForEach, CSmartArtChoose)

/** Any element that contains layout elements. */
export type CSmartArtContainer = CSmartArtLayoutNode | CSmartArtForEach | CSmartArtIf | CSmartArtElse

/** A name or a description in one language. */
export class CSmartArtText extends record({ lang: string, val: string }) {}
export class CSmartArtCategory extends record({ type: string, pri: int32 }) {}

export class CSmartArtLayoutDef extends record({
  uniqueId: string,
  minVer: string,
  defStyle: string,
  title: nested(CSmartArtText),
  desc: nested(CSmartArtText),
  catLst: list(nested(CSmartArtCategory)),
  sampData: nested(CSmartArtData),
  styleData: nested(CSmartArtData),
  clrData: nested(CSmartArtData),
  layoutNode: nested(CSmartArtLayoutNode),
}) {}
