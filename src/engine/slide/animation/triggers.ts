/**
 * Calculates when the nodes of an animation tree begin and end. All results are times in ms, or Infinity for nodes that
 * wait for something else.
 */
import { delayOf } from '../model/timing/effect-properties'
import type { CTimeCondition } from '../model/timing/time-node-props'
import { TimeEvent, TimeNodeType } from '../model/timing/timing-codes'
import { timeOf } from '../model/timing/tree-walks'
import type { RunningNode } from './running-node'

const never = Infinity

/** Finds a node by the number that conditions use for it. */
export type FindNode = (id: number) => RunningNode | undefined

const known = (moment: number | undefined): number => (moment === undefined || Number.isNaN(moment) ? never : moment)

/**
 * Returns when a condition is met, or Infinity. Presses and steps are not considered here, because they begin their
 * node at once.
 */
function momentOf(condition: Readonly<CTimeCondition>, node: RunningNode, find: FindNode): number {
  const { evt, tn, delay } = condition
  const isEnd = evt === TimeEvent.end || evt === TimeEvent.onEnd
  const isTime = evt === undefined || evt === TimeEvent.begin || evt === TimeEvent.onBegin || isEnd
  if (!isTime) return never
  const other = tn === undefined ? undefined : find(tn)
  if (other) return known(isEnd ? other.end : other.begin) + timeOf(delay)
  if (tn !== undefined || evt === TimeEvent.onBegin || evt === TimeEvent.onEnd) return never
  return startOfTurn(node) + timeOf(delay)
}

/**
 * Returns when the node's turn comes: after the previous child in a main or interactive sequence, else with the parent.
 */
function startOfTurn({ parent, index }: RunningNode): number {
  if (!parent) return 0
  const before = parent.props.nodeType === TimeNodeType.mainSeq || isInteractive(parent) ? index - 1 : -1
  return before < 0 ? known(parent.passBegin) : known(parent.children[before]?.end)
}

export function isInteractive({ props }: RunningNode): boolean {
  return props.nodeType === TimeNodeType.interactiveSeq
}

const followers: readonly unknown[] = [TimeNodeType.withEffect, TimeNodeType.afterEffect]

/** Returns when the node's turn comes (`triggered`) and when it begins (`begin`). */
export function getStart(node: RunningNode, find: FindNode): { readonly triggered: number; readonly begin: number } {
  const { parent, props, index } = node
  const { nodeType, stCondLst = [] } = props
  const siblings = parent?.children ?? []
  const after = (triggered: number) => ({ triggered, begin: triggered + delayOf(node.node) })
  if (nodeType === TimeNodeType.clickEffect) return after(startOfTurn(node))
  if (nodeType === TimeNodeType.afterEffect && index > 0) return after(known(siblings[index - 1]?.end))
  if (nodeType === TimeNodeType.withEffect) {
    const first = siblings.slice(0, index).findLast(other => !followers.includes(other.props.nodeType))
    if (first) return after(known(first.triggered))
  }
  if (stCondLst.length === 0 || nodeType === TimeNodeType.mainSeq) return after(startOfTurn(node))
  const begin = Math.min(...stCondLst.map(condition => momentOf(condition, node, find)))
  // An effect already counts as active while it waits for its beginning.
  return { triggered: node.effect === node && begin < never ? startOfTurn(node) : begin, begin }
}

/**
 * Returns when the node ends, or Infinity as long as that depends on children that are still running or on other nodes.
 */
export function getEnd(node: RunningNode, find: FindNode): number {
  const { props, begin, children, passBegin, count } = node
  const ends = (props.endCondLst ?? [])
    .filter(({ tn }) => tn !== undefined)
    .map(condition => momentOf(condition, node, find))
  const ended = Math.min(never, ...ends)
  if (node.isMainSequence || !node.parent) return ended
  const { duration } = node
  // An "indefinite" container lasts as long as its children.
  if (duration !== undefined && (duration < never || !node.isContainer)) {
    return Math.min(ended, begin + duration * (duration === 0 ? 1 : count) + node.extraTime)
  }
  if (children.some(child => child.state !== 'ended' && !child.isEndless)) return ended
  const last = Math.max(passBegin, ...children.map(child => (child.state === 'ended' ? child.end : child.begin)))
  return Math.min(ended, last)
}
