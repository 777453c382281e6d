import { groupBy } from '../../base/groups'
import { hasSameItems } from '../../base/same-items'
import { ConstraintOperator, AlgorithmType } from '../model/codes'
import { isFontSize, nodesFor } from './constraints'
import type { CSmartArtPresNode } from './presentation-tree'

/** Shapes whose texts have the same font size. */
export interface FontGroup {
  readonly members: readonly CSmartArtPresNode[]
  /** Largest font size that the layout allows, in points. */
  readonly most: number
  /** Groups that limit the font size of this one: it is at most theirs times `factor`. */
  readonly limits: readonly { readonly group: FontGroup; readonly factor: number }[]
}

/** Largest font size in any diagram, in points. */
const largest = 65

/** Groups the texts for which the layout demands the same font size. Each remaining text forms a group of its own. */
export function fontGroupsOf(root: CSmartArtPresNode): readonly FontGroup[] {
  const texts = root.subtree.filter(({ type }) => type === AlgorithmType.tx)
  const leaders = new Map(texts.map(node => [node, node]))
  const leaderOf = (node: CSmartArtPresNode): CSmartArtPresNode => {
    let leader = node
    while (leaders.get(leader) !== leader) leader = leaders.get(leader) ?? leader
    return leader
  }
  const most = new Map<CSmartArtPresNode, number>()
  const limits: { readonly node: CSmartArtPresNode; readonly reference: CSmartArtPresNode; readonly factor: number }[] =
    []
  for (const node of root.subtree) {
    for (const constraint of node.constraints) {
      const { type, refType, op, fact = 1, val } = constraint
      if (!isFontSize(type)) continue
      const isText = (found: CSmartArtPresNode): boolean => leaders.has(found)
      const constrainedNodes = nodesFor(node, constraint.for, constraint.forName, constraint.ptType).filter(isText)
      const references = isFontSize(refType)
        ? nodesFor(node, constraint.refFor, constraint.refForName, constraint.refPtType).filter(isText)
        : []
      // Such a constraint relates the paragraphs of a text to each other.
      if (hasSameItems(constrainedNodes, references)) continue
      const [reference] = references
      if (!refType && val !== undefined && op !== ConstraintOperator.equ) {
        for (const text of constrainedNodes) most.set(text, Math.min(most.get(text) ?? largest, val))
      }
      if (reference && (op === ConstraintOperator.lte || fact !== 1)) {
        for (const text of constrainedNodes) limits.push({ node: text, reference, factor: fact })
      } else if (op === ConstraintOperator.equ) {
        const [first, ...others] = [...references, ...constrainedNodes]
        for (const text of others) if (first) leaders.set(leaderOf(text), leaderOf(first))
      }
    }
  }
  const groups = new Map<CSmartArtPresNode, FontGroup & { readonly limits: FontGroup['limits'][number][] }>()
  for (const [leader, members] of groupBy(texts, leaderOf)) {
    groups.set(leader, { members, most: Math.min(...members.map(text => most.get(text) ?? largest)), limits: [] })
  }
  for (const { node, reference, factor } of limits) {
    const [group, other] = [groups.get(leaderOf(node)), groups.get(leaderOf(reference))]
    if (group && other && group !== other) group.limits.push({ group: other, factor })
  }
  return [...groups.values()]
}
