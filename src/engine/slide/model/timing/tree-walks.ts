/** Reads and changes animation nodes of any kind. */
import { hasSameItems } from '../../../common/base/same-items'
import { CSequenceNode } from './time-nodes'
import {
  CShapeTarget,
  type CTargetElement,
  type CTimeCondition,
  CTimeNodeProps,
  type TimeNode,
} from './time-node-props'
import { TimeNodeKind } from './timing-codes'

const noNodes: readonly TimeNode[] = []
const noProps: Readonly<CTimeNodeProps> = new CTimeNodeProps().share()

export function propsOf(node: TimeNode | undefined): Readonly<CTimeNodeProps> {
  return node?.cTn ?? node?.cBhvr?.cTn ?? noProps
}

export function childrenOf(node: TimeNode | undefined): readonly TimeNode[] {
  return propsOf(node).childTnLst ?? noNodes
}

export function isContainer({ type }: TimeNode): boolean {
  return type === TimeNodeKind.par || type === TimeNodeKind.seq || type === TimeNodeKind.excl
}

/** Whether the node is an effect, which users add, move and remove as a whole. */
export function isEffect(node: TimeNode): boolean {
  return propsOf(node).presetClass !== undefined && isContainer(node)
}

/** Returns a copy of the node with changed properties. */
export function changeProps<Node extends TimeNode>(node: Node, change: (props: CTimeNodeProps) => void): Node {
  const props = propsOf(node).copy()
  change(props)
  const changed = node.copy()
  if (node.cBhvr) {
    const behaviour = node.cBhvr.copy()
    behaviour.cTn = props
    changed.cBhvr = behaviour
  } else changed.cTn = props
  return changed
}

export function withChildren<Node extends TimeNode>(node: Node, children: readonly TimeNode[]): Node {
  const before = propsOf(node).childTnLst
  if (before === undefined ? children.length === 0 : hasSameItems(before, children)) return node
  return changeProps(node, props => (props.childTnLst = children))
}

/** Returns the target of a behaviour, sound or video, or undefined for the slide and for containers. */
export function targetOf(node: TimeNode): Readonly<CShapeTarget> | undefined {
  return (node.tgtEl ?? node.cBhvr?.tgtEl)?.spTgt
}

/** Returns the ids of the drawings that the node animates or that start it. Its children are not included. */
export function targetsOf(node: TimeNode): readonly string[] {
  const starts = propsOf(node).stCondLst?.map(({ tgtEl }) => tgtEl?.spTgt) ?? []
  return [targetOf(node), ...starts].flatMap(target => target?.spid ?? [])
}

/** Returns the first drawing that an effect animates, or undefined if there is none. */
export function drawingOfEffect(effect: TimeNode): Readonly<CShapeTarget> | undefined {
  const target = targetOf(effect)
  if (target) return target
  for (const child of childrenOf(effect)) {
    const found = drawingOfEffect(child)
    if (found) return found
  }
  return undefined
}

type ChangeTarget = (target: Readonly<CShapeTarget>) => CShapeTarget

function changeElement(
  element: Readonly<CTargetElement> | undefined,
  change: ChangeTarget,
): Readonly<CTargetElement> | undefined {
  if (!element?.spTgt) return element
  const changed = element.copy()
  changed.spTgt = change(element.spTgt)
  return changed
}

function changeCondition(condition: Readonly<CTimeCondition>, change: ChangeTarget): Readonly<CTimeCondition> {
  if (!condition.tgtEl) return condition
  const changed = condition.copy()
  changed.tgtEl = changeElement(condition.tgtEl, change)
  return changed
}

/** Returns the same tree for other drawings. `nameOf` returns the new id of a drawing. */
export function mapTargets<Node extends TimeNode>(node: Node, nameOf: (id: string) => string): Node {
  return changeTargets(node, target => {
    const changed = target.copy()
    changed.spid = nameOf(target.spid ?? '')
    return changed
  })
}

export function changeTargets<Node extends TimeNode>(node: Node, change: ChangeTarget): Node {
  const onConditions = (list: CTimeNodeProps['stCondLst']): typeof list =>
    list?.map(condition => changeCondition(condition, change))
  let changed = changeProps(node, props => {
    props.stCondLst = onConditions(props.stCondLst)
    props.endCondLst = onConditions(props.endCondLst)
    if (props.endSync) props.endSync = changeCondition(props.endSync, change)
    props.childTnLst = props.childTnLst?.map(child => changeTargets(child, change))
    props.subTnLst = props.subTnLst?.map(child => changeTargets(child, change))
  })
  if (changed.cBhvr?.tgtEl) {
    const behaviour = changed.cBhvr.copy()
    behaviour.tgtEl = changeElement(behaviour.tgtEl, change)
    changed = changed.copy()
    changed.cBhvr = behaviour
  } else if (changed.tgtEl) {
    changed = changed.copy()
    changed.tgtEl = changeElement(changed.tgtEl, change)
  }
  if (changed instanceof CSequenceNode) {
    changed = changed.copy()
    if (changed instanceof CSequenceNode) {
      changed.nextCondLst = onConditions(changed.nextCondLst)
      changed.prevCondLst = onConditions(changed.prevCondLst)
    }
  }
  return changed
}

/** Largest time in ms: the limit of 32-bit numbers, 24 days. */
const longest = 2 ** 31 - 1

/**
 * Parses a time and rounds it to whole ms. Returns Infinity for "indefinite" and 0 for text that isn't a positive
 * number.
 */
export function timeOf(text: string | undefined): number {
  if (text === 'indefinite') return Infinity
  const time = Math.round(Number(text ?? 0))
  return time > 0 ? Math.min(time, longest) : 0
}
