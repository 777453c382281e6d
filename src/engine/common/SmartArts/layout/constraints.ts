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

/** Types of positions and sizes, each with the type of the offset that is added to it. */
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

/** Whether the type is one of those that definitions use for values of their own. */
const isUserConstraintType = (type: Type): boolean => type >= Type.userA && type <= Type.userZ

export function isFontSize(type: Type | undefined): boolean {
  return type !== undefined && fonts.has(type)
}

/** Returns the node's value plus its offset, or undefined if neither is set. */
export function getTypeValue({ values }: CSmartArtPresNode, type: Type): number | undefined {
  const value = values.get(type)
  const offset = values.get(offsets.get(type) ?? Type.none)
  return value === undefined && offset === undefined ? undefined : (value ?? 0) + (offset ?? 0)
}

/** Returns a length of the node. If it isn't set, widths and heights come from the parent, and all others are 0. */
export function lengthOf(node: CSmartArtPresNode, type: Type): number {
  const ownLength = getTypeValue(node, type)
  if (ownLength !== undefined) return ownLength
  return (type === Type.w || type === Type.h) && node.parent ? innerLength(node.parent, type) : 0
}

/**
 * Returns the length that the node offers to its children. It can be smaller than the node's own if the node has a
 * fixed aspect ratio.
 */
export function innerLength(node: CSmartArtPresNode, type: Type): number {
  const length = lengthOf(node, type)
  const ratio = node.parameter(ParameterId.ar)
  if (typeof ratio !== 'number' || ratio <= 0) return length
  if (type === Type.w) return Math.min(length, lengthOf(node, Type.h) * ratio)
  return type === Type.h ? Math.min(length, lengthOf(node, Type.w) / ratio) : length
}

/**
 * Returns the largest width or height of children in an area with a fixed aspect ratio. Other lengths have no limit.
 */
function mostInside(node: CSmartArtPresNode, type: Type | undefined): number {
  const ratio = node.parameter(ParameterId.ar)
  if (typeof ratio !== 'number' || ratio <= 0) return Infinity
  if (type === Type.w) return (getTypeValue(node, Type.h) ?? Infinity) * ratio
  return type === Type.h ? (getTypeValue(node, Type.w) ?? Infinity) / ratio : Infinity
}

/** Returns the nodes that a constraint of `node` applies or refers to. */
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

/**
 * Applies all constraints from the root down. A second round lets earlier constraints use the values that later ones
 * have set.
 */
export function applyConstraints(root: CSmartArtPresNode): void {
  const nodes = root.subtree
  for (let round = 0; round < 2; round++) {
    for (const node of nodes) for (const constraint of node.constraints) recordConstraint(node, constraint)
  }
}

/**
 * Sets the value of a constraint on all nodes that it applies to. Font sizes are skipped, because there is no text yet.
 * Values that depend on a font size are kept as a multiple of it.
 */
function recordConstraint(node: CSmartArtPresNode, constraint: Readonly<CSmartArtConstraint>): void {
  const { type = Type.none, op = ConstraintOperator.none, refType = Type.none } = constraint
  const { for: relation = self, forName, ptType, fact = 1 } = constraint
  if (isFontSize(type)) return
  const targets = nodesFor(node, relation, forName, ptType)
  if (isFontSize(refType)) {
    for (const { perFontSize } of targets) perFontSize.set(type, fact)
    return
  }
  // The node may already have a value from the nodes around it.
  if (isUserConstraintType(type) && refType === Type.none && relation === self && node.values.has(type)) return
  const value = getConstraintValue(node, constraint)
  if (value === undefined || !Number.isFinite(value)) return
  for (const target of targets) {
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
    type,
    for: relation = self,
    refType = Type.none,
    refFor,
    refForName,
    refPtType,
    fact = 1,
    val = 0,
  }: Readonly<CSmartArtConstraint>,
): number | undefined {
  if (refType === Type.none) return relation === self ? val : Math.min(val, mostInside(node, type))
  const [reference] = nodesFor(node, refFor, refForName, refPtType)
  if (!reference) return undefined
  return fact * (reference === node && relation !== self ? innerLength(node, refType) : lengthOf(reference, refType))
}
