import {
  ConstraintOperator,
  ConstraintRelation,
  ConstraintType as Type,
  ElementType,
  ParameterId,
} from '../model/codes'
import type { CSmartArtConstraint } from '../model/layout-definition'
import type { CSmartArtPresNode } from './presentation-tree'

const { self, ch, des } = ConstraintRelation

/** Values that only come together with an offset. */
const offsets: ReadonlyMap<Type, Type> = new Map<Type, Type>([
  [Type.l, Type.lOff],
  [Type.t, Type.tOff],
  [Type.r, Type.rOff],
  [Type.b, Type.bOff],
  [Type.ctrX, Type.ctrXOff],
  [Type.ctrY, Type.ctrYOff],
  [Type.w, Type.wOff],
  [Type.h, Type.hOff],
])

const fonts: ReadonlySet<Type> = new Set([Type.primFontSz, Type.secFontSz])

export function isFontSize(type: Type | undefined): boolean {
  return type !== undefined && fonts.has(type)
}

/** With its offset. Undefined when nobody has given any. */
export function getTypeValue({ values }: CSmartArtPresNode, type: Type): number | undefined {
  const value = values.get(type)
  const offset = values.get(offsets.get(type) ?? Type.none)
  return value === undefined && offset === undefined ? undefined : (value ?? 0) + (offset ?? 0)
}

/** Widths and heights that nobody has given are those of the node above; distances are 0 then. */
export function lengthOf(node: CSmartArtPresNode, type: Type): number {
  const own = getTypeValue(node, type)
  if (own !== undefined) return own
  return (type === Type.w || type === Type.h) && node.parent ? innerLength(node.parent, type) : 0
}

/** What a node has for those inside of it: an area with proportions of its own is smaller than the node. */
export function innerLength(node: CSmartArtPresNode, type: Type): number {
  const length = lengthOf(node, type)
  const ratio = node.parameter(ParameterId.ar)
  if (typeof ratio !== 'number' || ratio <= 0) return length
  if (type === Type.w) return Math.min(length, lengthOf(node, Type.h) * ratio)
  return type === Type.h ? Math.min(length, lengthOf(node, Type.w) / ratio) : length
}

/** The nodes that a constraint means, seen from the one that has it. */
export function nodesFor(
  node: CSmartArtPresNode,
  relation: ConstraintRelation = self,
  name = '',
  pointType: ElementType = ElementType.all,
): readonly CSmartArtPresNode[] {
  const candidates = relation === ch ? node.children : relation === des ? node.subtree.slice(1) : [node]
  return candidates.filter(
    candidate =>
      (name === '' || relation === self || candidate.name === name) &&
      candidate.filterByPointType(relation === self ? ElementType.all : pointType),
  )
}

/** From the root down, each list in its order; all of them twice, so that later ones count for earlier ones too. */
export function applyConstraints(root: CSmartArtPresNode): void {
  const nodes = root.subtree
  for (let round = 0; round < 2; round++) {
    for (const node of nodes) for (const constraint of node.constraints) recordConstraint(node, constraint)
  }
}

/** Gives the value to all nodes that the constraint is for. Sizes of letters are no values before there is text. */
function recordConstraint(node: CSmartArtPresNode, constraint: Readonly<CSmartArtConstraint>): void {
  const { type = Type.none, op = ConstraintOperator.none, refType = Type.none } = constraint
  const { for: relation, forName, ptType } = constraint
  if (isFontSize(type) || isFontSize(refType)) return
  const value = getConstraintValue(node, constraint)
  if (value === undefined || !Number.isFinite(value)) return
  for (const target of nodesFor(node, relation, forName, ptType)) {
    const before = target.values.get(type)
    if (before !== undefined && op === ConstraintOperator.gte && before >= value) continue
    if (before !== undefined && op === ConstraintOperator.lte && before <= value) continue
    target.values.set(type, value)
    const isRatio = (type === Type.h && refType === Type.w) || (type === Type.w && refType === Type.h)
    if (isRatio && isSameTarget(constraint)) target.hasAspectRatio = true
  }
}

function isSameTarget(constraint: Readonly<CSmartArtConstraint>): boolean {
  const { for: relation, refFor, forName, refForName, ptType, refPtType } = constraint
  return relation === refFor && forName === refForName && (relation === undefined || ptType === refPtType)
}

function getConstraintValue(
  node: CSmartArtPresNode,
  {
    for: relation = self,
    refType = Type.none,
    refFor,
    refForName,
    refPtType,
    fact = 1,
    val = 0,
  }: Readonly<CSmartArtConstraint>,
): number | undefined {
  if (refType === Type.none) return val
  const [reference] = nodesFor(node, refFor, refForName, refPtType)
  if (!reference) return undefined
  return fact * (reference === node && relation !== self ? innerLength(node, refType) : lengthOf(reference, refType))
}
