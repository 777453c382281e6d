import { repeatOf } from '../model/timing/effect-properties'
import { CSequenceNode } from '../model/timing/time-nodes'
import type { CTimeNodeProps, TimeNode } from '../model/timing/time-node-props'
import { TimeNodeFill, TimeNodeType } from '../model/timing/timing-codes'
import { childrenOf, isContainer, isEffect, propsOf, timeOf } from '../model/timing/tree-walks'

const once = 1000

/** What becomes of a node while its slide is played. Moments are in ms of the player's time. */
export class RunningNode {
  readonly node: TimeNode
  readonly props: Readonly<CTimeNodeProps>
  readonly parent: RunningNode | undefined
  /** Its place among its parent's children. */
  readonly index: number
  readonly children: readonly RunningNode[]
  /** The effect that it belongs to, or is. */
  readonly effect: RunningNode | undefined

  state: 'idle' | 'active' | 'ended' = 'idle'
  /** When its turn came. Its own delay follows: meanwhile it counts as active. */
  triggered = NaN
  begin = NaN
  end = NaN
  /** When the current pass began, and how many there were before. */
  passBegin = NaN
  passes = 0
  /** Nothing in it will ever happen by itself again. */
  isOver = false
  /** How much longer it takes because its words or letters come one by one. */
  extraTime = 0

  constructor(node: TimeNode, parent?: RunningNode, index = 0) {
    this.node = node
    this.props = propsOf(node)
    this.parent = parent
    this.index = index
    this.effect = isEffect(node) ? this : parent?.effect
    this.children = childrenOf(node).map((child, place) => new RunningNode(child, this, place))
  }

  get isContainer(): boolean {
    return isContainer(this.node)
  }

  /** Those that can begin or end now: in a sequence, whoever comes later waits. */
  get turns(): readonly RunningNode[] {
    const { children } = this
    if (!(this.node instanceof CSequenceNode)) return children
    const next = children.findIndex(({ state }) => state === 'idle')
    const first = children.findIndex(({ isOver }) => !isOver)
    return first < 0 ? [] : children.slice(first, next < 0 ? children.length : next + 1)
  }

  /** The one that it belongs to, or is. */
  get sequence(): RunningNode | undefined {
    return this.parent?.parent ? this.parent.sequence : this
  }

  get isMainSequence(): boolean {
    return this.props.nodeType === TimeNodeType.mainSeq
  }

  /** One pass, in ms; Infinity without an end, undefined where the children say it. */
  get duration(): number | undefined {
    const { dur } = this.props
    return dur === undefined ? (this.isContainer ? undefined : 0) : timeOf(dur)
  }

  /** How often it runs, perhaps not to the end in the last pass. Infinity without an end. */
  get count(): number {
    const count = repeatOf(this.node)
    return count < 0 ? Infinity : count / once
  }

  /** Nobody waits for it. */
  get isEndless(): boolean {
    return this.state === 'active' && (this.count === Infinity || this.duration === Infinity) && !this.isSequenceLike
  }

  private get isSequenceLike(): boolean {
    return this.isMainSequence || this.parent === undefined
  }

  /** Its effect takes everything back after its end. */
  get isRewound(): boolean {
    return this.state === 'ended' && this.effect?.props.fill === TimeNodeFill.remove
  }

  start(triggered: number, begin: number): void {
    this.state = 'active'
    this.isOver = false
    this.triggered = triggered
    this.begin = this.passBegin = begin
    this.end = NaN
    this.passes = 0
    for (const child of this.children) child.reset()
  }

  /** The next pass: all that is in it begins anew. `missed`: so many are left out. */
  repeat(at: number, missed = 0): void {
    this.passes += 1 + missed
    this.passBegin = at + missed * (at - this.passBegin)
    for (const child of this.children) child.reset()
  }

  reset(): void {
    this.state = 'idle'
    this.isOver = false
    this.triggered = this.begin = this.end = this.passBegin = NaN
    this.passes = 0
    for (const child of this.children) child.reset()
  }

  /** What has no end goes on, unless somebody ends it by force. */
  finish(at: number, isForced: boolean): void {
    if (this.state === 'active') {
      this.state = 'ended'
      this.end = Math.max(at, this.begin)
    }
    for (const child of this.children) if (isForced || !child.isEndless) child.finish(at, isForced)
    this.isOver = this.state === 'ended' && this.children.every(child => child.isOver || child.state === 'idle')
  }

  /** Moves all that has happened so much earlier. */
  shift(time: number): void {
    this.triggered -= time
    this.begin -= time
    this.end -= time
    this.passBegin -= time
    for (const child of this.children) child.shift(time)
  }

  some(test: (node: RunningNode) => boolean): boolean {
    return test(this) || this.children.some(child => child.some(test))
  }
}
