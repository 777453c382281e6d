import { repeatOf } from '../model/timing/effect-properties'
import { CSequenceNode } from '../model/timing/time-nodes'
import type { CTimeNodeProps, TimeNode } from '../model/timing/time-node-props'
import { MasterRelation, TimeNodeFill, TimeNodeType } from '../model/timing/timing-codes'
import { childrenOf, isContainer, isEffect, propsOf, timeOf } from '../model/timing/tree-walks'

const once = 1000

/** A node of the timing tree while its slide is played. All times are in ms since the player's start. */
export class RunningNode {
  readonly node: TimeNode
  readonly props: Readonly<CTimeNodeProps>
  readonly parent: RunningNode | undefined
  /** Position among the children of the parent. */
  readonly index: number
  readonly children: readonly RunningNode[]
  /**
   * Behaviours that hide or dim the drawing after the effect. They belong to no effect, take no time, and nothing waits
   * for them.
   */
  readonly aftereffects: readonly RunningNode[]
  /** Children and aftereffects. */
  private readonly parts: readonly RunningNode[]
  /** The effect that contains this node, or the node itself if it is an effect. */
  readonly effect: RunningNode | undefined

  state: 'idle' | 'active' | 'ended' = 'idle'
  /** Time at which the node's turn came. Its own delay follows, during which it already counts as active. */
  triggered = NaN
  begin = NaN
  end = NaN
  /** Time at which the current pass began. */
  passBegin = NaN
  /** Number of passes before the current one. */
  passes = 0
  /** Whether nothing in this node will happen again by itself. */
  isOver = false
  /** Additional duration, in ms, of an effect that moves words or letters one after another. */
  extraTime = 0

  constructor(node: TimeNode, parent?: RunningNode, index = 0) {
    this.node = node
    this.props = propsOf(node)
    this.parent = parent
    this.index = index
    this.effect = isEffect(node) ? this : parent?.effect
    this.children = childrenOf(node).map((child, position) => new RunningNode(child, this, position))
    const followers = isEffect(node) ? (this.props.subTnLst ?? []) : []
    this.aftereffects = followers.filter(({ cBhvr }) => cBhvr).map(follower => new RunningNode(follower))
    this.parts = [...this.children, ...this.aftereffects]
  }

  get isContainer(): boolean {
    return isContainer(this.node)
  }

  /** Children that can begin or end now. In a sequence, the later ones wait for their turn. */
  get turns(): readonly RunningNode[] {
    const { children } = this
    if (!(this.node instanceof CSequenceNode)) return children
    const next = children.findIndex(({ state }) => state === 'idle')
    const first = children.findIndex(({ isOver }) => !isOver)
    return first < 0 ? [] : children.slice(first, next < 0 ? children.length : next + 1)
  }

  /** The sequence that contains this node, or the node itself if it is a sequence. */
  get sequence(): RunningNode | undefined {
    return this.parent?.parent ? this.parent.sequence : this
  }

  get isMainSequence(): boolean {
    return this.props.nodeType === TimeNodeType.mainSeq
  }

  /** Duration of one pass, in ms. Infinity without an end, undefined if the children determine it. */
  get duration(): number | undefined {
    const { dur } = this.props
    return dur === undefined ? (this.isContainer ? undefined : 0) : timeOf(dur)
  }

  /** Number of passes, such as 2.5 if the last one stops in the middle. Infinity without an end. */
  get count(): number {
    const count = repeatOf(this.node)
    return count < 0 ? Infinity : count / once
  }

  /**
   * Whether the node runs without an end, so that nothing waits for it. Always false for the root and the main
   * sequence.
   */
  get isEndless(): boolean {
    return this.state === 'active' && (this.count === Infinity || this.duration === Infinity) && !this.isSequenceLike
  }

  private get isSequenceLike(): boolean {
    return this.isMainSequence || this.parent === undefined
  }

  /** Whether the node has ended and its effect undoes all changes after its end. */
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
    for (const part of this.parts) part.reset()
  }

  /** Begins the next pass and resets everything in it. `missed` is the number of passes that are skipped. */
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
    for (const part of this.parts) part.reset()
  }

  /** Ends the node and everything in it. Endless children continue unless `isForced` is true. */
  finish(at: number, isForced: boolean): void {
    if (this.state === 'active') {
      this.state = 'ended'
      this.end = Math.max(at, this.begin)
      this.beginAftereffects('effect', this.end)
    }
    for (const child of this.children) if (isForced || !child.isEndless) child.finish(at, isForced)
    this.isOver = this.state === 'ended' && this.children.every(child => child.isOver || child.state === 'idle')
  }

  /** Hides or dims the drawing, if this is due when the effect has ended or when the next step begins. */
  beginAftereffects(due: 'effect' | 'step', at: number): void {
    for (const node of this.aftereffects) {
      const isDue = (node.props.masterRel === MasterRelation.nextClick) === (due === 'step')
      if (!isDue || node.state !== 'idle') continue
      node.start(at, at)
      node.finish(at, true)
    }
  }

  /** Subtracts `time` ms from all times of the node and of everything in it. */
  shift(time: number): void {
    this.triggered -= time
    this.begin -= time
    this.end -= time
    this.passBegin -= time
    for (const part of this.parts) part.shift(time)
  }

  some(test: (node: RunningNode) => boolean): boolean {
    return test(this) || this.parts.some(part => part.some(test))
  }
}
