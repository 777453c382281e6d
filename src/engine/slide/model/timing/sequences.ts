/**
 * Sequences of effects in an animation tree.
 * The main sequence has the effects that run one after the other. An interactive sequence has those that start when a
 * drawing is pressed.
 * A sequence contains click groups. A click group contains groups of effects that begin together.
 */
import { delayOf, lengthOf, startOf, withStart, type EffectStart } from './effect-properties'
import { CParallelNode, CSequenceNode } from './time-nodes'
import { CShapeTarget, CTargetElement, CTimeCondition, CTimeNodeProps, type TimeNode } from './time-node-props'
import { NextAction, RuntimeNode, TimeEvent, TimeNodeFill, TimeNodeRestart, TimeNodeType } from './timing-codes'
import { changeProps, childrenOf, isContainer, isEffect, propsOf, withChildren } from './tree-walks'
import { extraTimeOf } from './words-one-by-one'

/** Effects of one sequence in their order. */
export interface SequenceList {
  /** Id of the drawing whose press starts the sequence, or undefined for the main sequence. */
  readonly trigger?: string | undefined
  readonly effects: readonly TimeNode[]
}

const atOnce = '0'

function conditionOn(evt: TimeEvent | undefined, delay: string, drawing?: string): CTimeCondition {
  const spTgt = drawing === undefined ? undefined : new CShapeTarget({ spid: drawing })
  return new CTimeCondition({ evt, delay, tgtEl: evt === undefined ? undefined : new CTargetElement({ spTgt }) })
}

const presses: ReadonlySet<TimeEvent | undefined> = new Set([
  TimeEvent.onClick,
  TimeEvent.onDblClick,
  TimeEvent.onMouseOver,
])

/**
 * Whether an event counts as a press on its drawing. Double clicks and pointing at the drawing count too, because
 * fingers can only press.
 */
export const isPress = (event: TimeEvent | undefined): boolean => presses.has(event)

/** Returns the id of the drawing whose press starts the sequence, or undefined for all other nodes. */
export function triggerOf(node: TimeNode): string | undefined {
  const { nodeType, stCondLst } = propsOf(node)
  if (!(node instanceof CSequenceNode) || nodeType === TimeNodeType.mainSeq) return undefined
  return stCondLst?.find(({ evt }) => isPress(evt))?.tgtEl?.spTgt?.spid
}

export function isMainSequence(node: TimeNode): boolean {
  return node instanceof CSequenceNode && propsOf(node).nodeType === TimeNodeType.mainSeq
}

export function createRoot(): CParallelNode {
  const { always } = TimeNodeRestart
  const { tmRoot: nodeType } = TimeNodeType
  return new CParallelNode({ cTn: new CTimeNodeProps({ dur: 'indefinite', restart: always, nodeType }) })
}

/** Returns the main sequence of `root`, or a new one. */
export function getMainSequence(root: TimeNode | undefined): CSequenceNode {
  const found = childrenOf(root).find(isMainSequence)
  if (found instanceof CSequenceNode) return found
  return new CSequenceNode({
    concurrent: true,
    nextAc: NextAction.seek,
    cTn: new CTimeNodeProps({ dur: 'indefinite', nodeType: TimeNodeType.mainSeq }),
    prevCondLst: [conditionOn(TimeEvent.onPrev, atOnce)],
    nextCondLst: [conditionOn(TimeEvent.onNext, atOnce)],
  })
}

/** Returns the sequence that starts with a press on `drawing`, or a new one. */
export function getInteractiveSequence(root: TimeNode | undefined, drawing: string): CSequenceNode {
  const found = childrenOf(root).find(node => triggerOf(node) === drawing)
  if (found instanceof CSequenceNode) return found
  const onClick = [conditionOn(TimeEvent.onClick, atOnce, drawing)]
  return new CSequenceNode({
    concurrent: true,
    nextAc: NextAction.seek,
    cTn: new CTimeNodeProps({
      fill: TimeNodeFill.hold,
      restart: TimeNodeRestart.whenNotActive,
      nodeType: TimeNodeType.interactiveSeq,
      evtFilter: 'cancelBubble',
      stCondLst: onClick,
      endSync: new CTimeCondition({ evt: TimeEvent.end, delay: atOnce, rtn: RuntimeNode.all }),
    }),
    nextCondLst: onClick,
  })
}

/** Returns the node itself if it is an effect, or else the effects inside it in tree order. */
export function effectsIn(node: TimeNode): readonly TimeNode[] {
  return isEffect(node) ? [node] : childrenOf(node).flatMap(effectsIn)
}

/**
 * Returns all effects by sequence, with the main sequence first.
 * If the file doesn't say how an effect starts, that is derived from its position.
 */
export function sequencesOf(root: TimeNode | undefined): SequenceList[] {
  const sequences = childrenOf(root).filter(node => isMainSequence(node) || triggerOf(node) !== undefined)
  const lists = sequences.map(sequence => ({
    trigger: triggerOf(sequence),
    effects: childrenOf(sequence).flatMap(click =>
      childrenOf(click).flatMap((group, groupIndex) =>
        effectsIn(group).map((effect, index) => {
          const byPlace: EffectStart = index > 0 ? 'withPrevious' : groupIndex > 0 ? 'afterPrevious' : 'onClick'
          return withStart(effect, startOf(effect) ?? byPlace)
        }),
      ),
    ),
  }))
  return lists.sort((one, other) => Number(one.trigger !== undefined) - Number(other.trigger !== undefined))
}

function group(delay: string, children: readonly TimeNode[]): CParallelNode {
  const stCondLst = [new CTimeCondition({ delay })]
  return new CParallelNode({ cTn: new CTimeNodeProps({ fill: TimeNodeFill.hold, stCondLst, childTnLst: children }) })
}

/** Effects that begin at the same time. */
interface Together {
  /** Time from the click to the start, in ms. */
  readonly begin: number
  readonly effects: TimeNode[]
}

function clickGroup({ delay, parts }: { readonly delay: string; readonly parts: readonly Together[] }): TimeNode {
  return group(
    delay,
    parts.map(({ begin, effects }) => group(String(begin), effects)),
  )
}

function clickGroupsOf({ trigger, effects }: SequenceList): TimeNode[] {
  const clicks: { readonly delay: string; readonly parts: Together[] }[] = []
  for (const effect of effects) {
    const start = startOf(effect)
    const last = clicks.at(-1)
    const before = last?.parts.at(-1)
    if (!last || !before || start === 'onClick') {
      const isStarted = clicks.length === 0 && trigger !== undefined
      clicks.push({ delay: isStarted ? atOnce : 'indefinite', parts: [{ begin: 0, effects: [effect] }] })
    } else if (start === 'withPrevious') before.effects.push(effect)
    else {
      // An effect without an end doesn't delay the next one.
      const lengths = before.effects
        .map(effect => delayOf(effect) + lengthOf(effect) + extraTimeOf(effect))
        .filter(Number.isFinite)
      last.parts.push({ begin: before.begin + Math.max(0, ...lengths), effects: [effect] })
    }
  }
  return clicks.map(clickGroup)
}

/** Returns a root with these sequences. Sounds, videos and other nodes that aren't sequences are kept. */
export function rebuildSequences(root: TimeNode | undefined, lists: readonly SequenceList[]): TimeNode {
  const others = childrenOf(root).filter(node => !isMainSequence(node) && triggerOf(node) === undefined)
  const sequences = lists
    .filter(({ effects }) => effects.length > 0)
    .map(sequence => {
      const { trigger } = sequence
      const node = trigger === undefined ? getMainSequence(root) : getInteractiveSequence(root, trigger)
      return withChildren(node, clickGroupsOf(sequence))
    })
  return withChildren(root ?? createRoot(), [...sequences, ...others])
}

/**
 * Removes empty containers and numbers the nodes from 1. `ids` maps the old numbers to the new ones. The first effect
 * begins with the slide, unless it waits for a click.
 */
export function renumber(nodes: readonly TimeNode[]): {
  readonly nodes: readonly TimeNode[]
  readonly ids: ReadonlyMap<number, number>
} {
  const ids = new Map<number, number>()
  let last = 0
  const number = (node: TimeNode): TimeNode => {
    const id = ++last
    const before = propsOf(node).id
    if (before !== undefined && !ids.has(before)) ids.set(before, id)
    return changeProps(node, props => {
      props.id = id
      props.childTnLst = props.childTnLst?.map(number)
      props.subTnLst = props.subTnLst?.map(number)
    })
  }
  const numbered = nodes.map(dropEmpty).map(number)
  const rename = (condition: Readonly<CTimeCondition>): Readonly<CTimeCondition>[] => {
    if (condition.tn === undefined) return [condition]
    const tn = ids.get(condition.tn)
    if (tn === undefined) return []
    const renamed = condition.copy()
    renamed.tn = tn
    return [renamed]
  }
  const renamed = numbered.map(node => changeConditions(node, list => list?.flatMap(rename)))
  return { nodes: renamed.map(startWithoutClick), ids }
}

function dropEmpty(node: TimeNode): TimeNode {
  const children = childrenOf(node)
    .map(dropEmpty)
    .filter(child => !isContainer(child) || childrenOf(child).length > 0)
  return withChildren(node, children)
}

type Conditions = CTimeNodeProps['stCondLst']

function changeConditions(node: TimeNode, change: (list: Conditions) => Conditions): TimeNode {
  const changed = changeProps(node, props => {
    props.stCondLst = change(props.stCondLst)
    props.endCondLst = change(props.endCondLst)
    props.endSync = change(props.endSync && [props.endSync])?.[0]
    props.childTnLst = props.childTnLst?.map(child => changeConditions(child, change))
    props.subTnLst = props.subTnLst?.map(child => changeConditions(child, change))
  })
  if (!(changed instanceof CSequenceNode)) return changed
  const sequence = changed.copy()
  sequence.nextCondLst = change(sequence.nextCondLst)
  sequence.prevCondLst = change(sequence.prevCondLst)
  return sequence
}

/** Makes the first effect begin with the slide, unless it waits for a click. */
function startWithoutClick(root: TimeNode): TimeNode {
  const main = childrenOf(root).find(isMainSequence)
  const click = childrenOf(main)[0]
  const effect = childrenOf(childrenOf(click)[0])[0]
  if (!main || !click || !effect || !isEffect(effect)) return root
  const start = startOf(effect)
  const conditions = propsOf(click).stCondLst ?? []
  if (start === undefined || start === 'onClick' || conditions.length >= 2) return root
  const begin = new CTimeCondition({ evt: TimeEvent.begin, delay: atOnce, tn: propsOf(main).id })
  const started = changeProps(click, props => (props.stCondLst = [...conditions, begin]))
  const replace = (node: TimeNode, old: TimeNode, by: TimeNode): TimeNode =>
    withChildren(
      node,
      childrenOf(node).map(child => (child === old ? by : child)),
    )
  return replace(root, main, replace(main, click, started))
}
