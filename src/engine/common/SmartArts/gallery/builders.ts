/** Short helper functions for writing the layout definitions of the gallery. */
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

/**
 * An axis, a kind of point and an optional count. "ch node" means all children that are nodes, "followSib sibTrans 1"
 * the next transition.
 */
type PointSelection = `${Axis} ${Points}` | `${Axis} ${Points} ${number}`

function iteration(selection: PointSelection): { axis: AxisType[]; ptType: ElementType[]; cnt: number[] } {
  const [axis = 'self', points = 'all', count = '0'] = selection.split(' ')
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

/**
 * Nodes that a value applies to or comes from: "" for the node itself, "ch name" or "des name" for children or
 * descendants of that name.
 */
type Target = '' | `ch ${string}` | `des ${string}`

function target(text: Target): { readonly relation: ConstraintRelation; readonly name: string | undefined } {
  const [relation = '', name] = text.split(' ')
  return {
    relation:
      relation === 'ch' ? ConstraintRelation.ch : relation === 'des' ? ConstraintRelation.des : ConstraintRelation.self,
    name,
  }
}

/**
 * Returns a constraint that makes one length a multiple of another. With `share('h', 'ch node', 'w', 'ch node', 0.6)`,
 * the height of "node" children is 0.6 times their width.
 */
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

/** Returns a constraint that gives all texts of these nodes the same font size, at most `most` points. */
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

/** Returns a constraint that limits the font size of `of` to `fact` times the font size of `than`. */
export function smallerLetters(of: Target, than: Target, fact = 1): CSmartArtConstraint {
  return Object.assign(share('primFontSz', of, 'primFontSz', than, fact), { op: ConstraintOperator.lte })
}

interface NodeParts {
  readonly alg: CSmartArtAlg
  readonly label?: string
  readonly shape?: string
  /** Rotation in degrees. */
  readonly rot?: number
  readonly presOf?: PointSelection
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

/** Repeats the layout nodes for the transition between a point and its parent. */
export function forEachParentLine(...list: readonly CSmartArtLayoutNode[]): CSmartArtForEach {
  return new CSmartArtForEach({ ...iteration('precedSib parTrans 1'), st: [-1], list })
}

export const forEach = (
  selection: PointSelection,
  ...list: readonly (CSmartArtLayoutNode | CSmartArtForEach | CSmartArtChoose)[]
): CSmartArtForEach => new CSmartArtForEach({ ...iteration(selection), list })

/** Adds the nodes only for points with children. */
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
