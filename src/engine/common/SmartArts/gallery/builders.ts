/** Layout definitions are written in short here. */
import {
  AlgorithmType,
  AxisType,
  ConditionFunction,
  ConditionOperator,
  ConstraintOperator,
  ConstraintRelation,
  ConstraintType,
  ElementType,
  ParameterId,
} from '../model/codes'
import {
  CSmartArtAlg,
  CSmartArtChoose,
  CSmartArtConstraint,
  CSmartArtElse,
  CSmartArtForEach,
  CSmartArtIf,
  CSmartArtLayoutNode,
  CSmartArtParam,
  CSmartArtPresOf,
  CSmartArtShapeReference,
} from '../model/layout-definition'

type Axis = keyof typeof AxisType
type Points = keyof typeof ElementType
type Length = keyof typeof ConstraintType

/** "ch node": the children that are nodes; "followSib sibTrans 1": one of the transitions behind. */
type Way = `${Axis} ${Points}` | `${Axis} ${Points} ${number}`

function iteration(way: Way): { axis: AxisType[]; ptType: ElementType[]; cnt: number[] } {
  const [axis = 'self', points = 'all', count = '0'] = way.split(' ')
  return { axis: [AxisType[axis as Axis]], ptType: [ElementType[points as Points]], cnt: [Number(count)] }
}

export const algorithm = (
  type: keyof typeof AlgorithmType,
  parameters: { readonly [Name in keyof typeof ParameterId]?: string } = {},
): CSmartArtAlg =>
  new CSmartArtAlg({
    type: AlgorithmType[type],
    param: Object.entries(parameters).map(
      ([name, val]) => new CSmartArtParam({ type: ParameterId[name as keyof typeof ParameterId], val }),
    ),
  })

/** Whom a value is for or comes from: "" the node itself, "ch name" or "des name" nodes below it. */
type Target = '' | `ch ${string}` | `des ${string}`

function target(text: Target): { readonly relation: ConstraintRelation; readonly name: string | undefined } {
  const [relation = '', name] = text.split(' ')
  return {
    relation:
      relation === 'ch' ? ConstraintRelation.ch : relation === 'des' ? ConstraintRelation.des : ConstraintRelation.self,
    name,
  }
}

/** `h of "ch node" is 0.6 × w of "ch node"`: `share('h', 'ch node', 'w', 'ch node', 0.6)`. */
export function share(type: Length, of: Target, refType: Length, from: Target = '', fact = 1): CSmartArtConstraint {
  const [to, reference] = [target(of), target(from)]
  return new CSmartArtConstraint({
    type: ConstraintType[type],
    for: to.relation,
    forName: to.name,
    refType: ConstraintType[refType],
    refFor: reference.relation,
    refForName: reference.name,
    fact,
  })
}

/** All texts of those nodes have letters of the same size, at most so many points. */
export function sameLetters(of: Target, most = 65): CSmartArtConstraint {
  const { relation, name } = target(of)
  return new CSmartArtConstraint({
    type: ConstraintType.primFontSz,
    for: relation,
    forName: name,
    op: ConstraintOperator.equ,
    val: most,
  })
}

/** The letters of the first are never larger than those of the second. */
export function smallerLetters(of: Target, than: Target, fact = 1): CSmartArtConstraint {
  return Object.assign(share('primFontSz', of, 'primFontSz', than, fact), { op: ConstraintOperator.lte })
}

interface NodeParts {
  readonly alg: CSmartArtAlg
  readonly label?: string
  readonly shape?: string
  /** In degrees. */
  readonly rot?: number
  readonly presOf?: Way
  readonly constraints?: readonly CSmartArtConstraint[]
  readonly list?: readonly (CSmartArtLayoutNode | CSmartArtForEach | CSmartArtChoose)[]
  readonly isPicturePlace?: boolean
}

export function layoutNode(name: string, parts: NodeParts): CSmartArtLayoutNode {
  const { alg, label, shape, rot, presOf, constraints, list, isPicturePlace } = parts
  return new CSmartArtLayoutNode({
    name,
    styleLbl: label,
    alg,
    shape: new CSmartArtShapeReference({ type: shape, rot, blipPhldr: isPicturePlace }),
    presOf: new CSmartArtPresOf(presOf ? iteration(presOf) : {}),
    constrLst: constraints,
    list,
  })
}

/** The transition between a node and the one above it. */
export function forEachParentLine(...list: readonly CSmartArtLayoutNode[]): CSmartArtForEach {
  return new CSmartArtForEach({ ...iteration('precedSib parTrans 1'), st: [-1], list })
}

export const forEach = (
  way: Way,
  ...list: readonly (CSmartArtLayoutNode | CSmartArtForEach | CSmartArtChoose)[]
): CSmartArtForEach => new CSmartArtForEach({ ...iteration(way), list })

/** Nodes that are only there for points with children. */
export const whereChildren = (...list: readonly (CSmartArtLayoutNode | CSmartArtForEach)[]): CSmartArtChoose =>
  new CSmartArtChoose({
    if: [
      new CSmartArtIf({
        ...iteration('ch node'),
        func: ConditionFunction.cnt,
        op: ConditionOperator.gte,
        val: '1',
        list,
      }),
    ],
    else: new CSmartArtElse(),
  })
