/** JSON formats for the layouts, colours and styles of diagrams. Members have the names of the elements in files. */
import { bool, enumeration, int32, list, type Kind } from '../../base/records/records'
import type { Variant } from '../../drawing/format/field-kinds'
import {
  AlgorithmType,
  AnimationLevel,
  AnimationUnit,
  AxisType,
  ChildOrder,
  ColorMethod,
  ConditionFunction,
  ConditionOperator,
  ConstraintOperator,
  ConstraintRelation,
  ConstraintType,
  ElementType,
  HierarchyBranch,
  HueDirection,
  LayoutDirection,
  ParameterId,
  ResizeHandles,
  VariableName,
} from '../../SmartArts/model/codes'
import { CSmartArtColorList, CSmartArtColorsDef, CSmartArtColorStyleLabel } from '../../SmartArts/model/colours'
import {
  CSmartArtAdjustment,
  CSmartArtAlg,
  CSmartArtCategory,
  CSmartArtChoose,
  CSmartArtConstraint,
  CSmartArtElse,
  CSmartArtForEach,
  CSmartArtIf,
  CSmartArtLayoutNode,
  CSmartArtParam,
  CSmartArtPresOf,
  CSmartArtRule,
  CSmartArtShapeReference,
  CSmartArtText,
  LayoutElementKind,
} from '../../SmartArts/model/layout-definition'
import { CSmartArtStyleDef, CSmartArtStyleLabel } from '../../SmartArts/model/styles'
import { CSmartArtVarList } from '../../SmartArts/model/variables'
import { color } from '../colors'
import { deferred, isObject, jsonObject, jsonValue, asList, oneOf } from '../json-forms'
import { shapeStyle } from '../shape-properties'

/** Creates a format that writes a value as an object: { val: … }. */
function valueRecord<Value>(kind: Kind<Value, unknown>): Kind<Value> {
  // Reading accepts the bare value as well: { val: 5 } and 5 give the same result.
  return jsonValue(
    value => ({ val: kind.toPlain(value) }),
    plain => kind.fromPlain(isObject(plain) ? plain.val : plain),
  )
}

/**
 * Creates the format of an element, whose name is written as `objType`. Many elements already have a `type` with
 * another meaning.
 */
function element<Value>(name: string, form: Kind<Value, unknown>): Kind<Value> {
  // `objType` comes last in the spread, so it wins over a member of that name from the form.
  // `Object` turns an undefined result into an empty object, and the element is then written with
  // its name alone. An element with another name is read as undefined.
  return jsonValue(
    value => ({ ...Object(form.toPlain(value)), objType: name }),
    plain => (isObject(plain) && plain.objType === name ? form.fromPlain(plain) : undefined),
  )
}

/** Creates the format of a list that is written as an element of its own. */
function listElement<Value>(name: string, form: Kind<Value, unknown>): Kind<readonly Value[]> {
  // The name appears on the list and again on each entry, as in { objType: 'ruleLst', list: [{
  // objType: 'ruleLst', … }] }. Reading checks it at both levels.
  const elementForm = element(name, form)
  return jsonValue<readonly Value[]>(
    values => ({ list: values.map(value => elementForm.toPlain(value)), objType: name }),
    plain => (isObject(plain) && plain.objType === name ? list(elementForm).fromPlain(asList(plain.list)) : undefined),
  )
}

const pointType = valueRecord(enumeration(ElementType))
/**
 * Shared by `presOf`, `forEach` and the conditions. Both members are lists whose entries are
 * objects with a `val`.
 */
const iteration = { axis: list(valueRecord(enumeration(AxisType))), ptType: list(pointType) } as const

/**
 * Serves as `varLst` in a layout and as `presLayoutVars` of a point in the data, so a change here
 * affects both. For example, `orgChart: true` is written as { val: true }.
 */
export const variables = jsonObject(CSmartArtVarList, {
  animLvl: valueRecord(enumeration(AnimationLevel)),
  animOne: valueRecord(enumeration(AnimationUnit)),
  bulletEnabled: valueRecord(bool),
  chMax: valueRecord(int32),
  chPref: valueRecord(int32),
  dir: valueRecord(enumeration(LayoutDirection)),
  hierBranch: valueRecord(enumeration(HierarchyBranch)),
  orgChart: valueRecord(bool),
  resizeHandles: valueRecord(enumeration(ResizeHandles)),
})

/**
 * Shared by constraints and rules. Note that `type` and `for` are written bare, whereas `ptType`
 * is wrapped in an object with `val`.
 */
const targets = {
  type: enumeration(ConstraintType),
  for: enumeration(ConstraintRelation),
  ptType: pointType,
} as const

/**
 * The contents that layout nodes, loops and both branches of a choice have in common. Elements
 * nest through `list`, whose form is defined further down and itself uses `container`. Hence
 * `deferred`: naming `elements` directly here would access a constant before it is initialised.
 */
const container = {
  alg: element(
    'alg',
    jsonObject(CSmartArtAlg, {
      type: enumeration(AlgorithmType),
      param: list(jsonObject(CSmartArtParam, { type: enumeration(ParameterId) })),
    }),
  ),
  shape: element(
    'sshape',
    jsonObject(CSmartArtShapeReference, { adjLst: list(jsonObject(CSmartArtAdjustment, { idx: 'idx' })) }),
  ),
  presOf: element('presOf', jsonObject(CSmartArtPresOf, iteration)),
  constrLst: listElement(
    'constrLst',
    jsonObject(CSmartArtConstraint, {
      ...targets,
      refType: enumeration(ConstraintType),
      refFor: enumeration(ConstraintRelation),
      refPtType: pointType,
      op: enumeration(ConstraintOperator),
    }),
  ),
  ruleLst: listElement('ruleLst', jsonObject(CSmartArtRule, targets)),
  varLst: element('varLst', variables),
  list: list(deferred<Variant>(() => elements)),
} as const

/**
 * Contains its own `objType`, so the same form works for the root of a layout definition and for
 * nodes nested in `elements`.
 */
export const layoutNode = element(
  'layoutNode',
  jsonObject(CSmartArtLayoutNode, { chOrder: enumeration(ChildOrder), ...container }),
)
/**
 * Conditions and the `else` branch get no `objType`, because the member of `choose` that holds
 * them already tells them apart.
 */
const condition = jsonObject(CSmartArtIf, {
  ...iteration,
  func: enumeration(ConditionFunction),
  arg: enumeration(VariableName),
  op: enumeration(ConditionOperator),
  ...container,
})

/**
 * The keys are the names found in `objType`. Each is paired with the kind of the element in the
 * model and the form of its content. A new kind of nested element has to be added here to be
 * written and read within `list`.
 */
const elements: Kind<Variant> = oneOf<Variant>(
  {
    layoutNode: [LayoutElementKind.layoutNode, layoutNode],
    forEach: [LayoutElementKind.forEach, jsonObject(CSmartArtForEach, { ...iteration, ...container })],
    choose: [
      LayoutElementKind.choose,
      jsonObject(CSmartArtChoose, { if: list(condition), else: jsonObject(CSmartArtElse, container) }),
    ],
  },
  'objType',
)

const text = jsonObject(CSmartArtText, { lang: 'lang' })
/**
 * Spread into the forms of colours, styles and layouts, so that all three have the same title,
 * description and categories.
 */
export const definitionHead = {
  title: text,
  desc: text,
  catLst: list(jsonObject(CSmartArtCategory, { type: 'type' })),
} as const

/** Creates the format for one of the six colour lists of a label. Its name is written as `type`. */
const colorList = (name: string): Kind<CSmartArtColorList> => {
  const form = jsonObject(CSmartArtColorList, {
    list: list(color),
    meth: enumeration(ColorMethod),
    hueDir: enumeration(HueDirection),
  })
  // A list is read only if its `type` matches the member it is in: one with the type `fillClrLst`
  // is ignored under `linClrLst`.
  return jsonValue<CSmartArtColorList>(
    value => ({ ...form.toPlain(value), type: name }),
    plain => (isObject(plain) && plain.type === name ? form.fromPlain(plain) : undefined),
  )
}

/**
 * The name of each list occurs twice, as the member and as the `type` inside it: { fillClrLst: {
 * type: 'fillClrLst', list: […] } }. The argument of `colorList` must therefore equal the key.
 */
export const colorsDef = jsonObject(CSmartArtColorsDef, {
  ...definitionHead,
  styleLbl: list(
    jsonObject(CSmartArtColorStyleLabel, {
      effectClrLst: colorList('effectClrLst'),
      fillClrLst: colorList('fillClrLst'),
      linClrLst: colorList('linClrLst'),
      txEffectClrLst: colorList('txEffectClrLst'),
      txFillClrLst: colorList('txFillClrLst'),
      txLinClrLst: colorList('txLinClrLst'),
    }),
  ),
})

/**
 * The `style` of a label has the same form as the `style` of a point in the data.
 */
export const styleDef = jsonObject(CSmartArtStyleDef, {
  ...definitionHead,
  styleLbl: list(jsonObject(CSmartArtStyleLabel, { style: shapeStyle })),
})
