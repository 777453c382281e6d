import { CSequenceNode } from '../model/timing/time-nodes'
import type { CTimeCondition, TimeNode } from '../model/timing/time-node-props'
import { NextAction, TimeEvent } from '../model/timing/timing-codes'
import { repeatOf, RepeatUntil } from '../model/timing/effect-properties'
import { isPress, triggerOf } from '../model/timing/sequences'
import { RunningNode } from './running-node'
import { getEnd, getStart } from './triggers'

interface RunOptions {
  /** Whether each step begins by itself when the previous one is over. */
  readonly isAutomatic?: boolean
  /** Called when a node has begun. `isPassedOver` is true if the player jumps over this moment or only looks ahead. */
  readonly onBegin?: (node: RunningNode, isPassedOver: boolean) => void
  /** Called with the tree before anything begins. */
  readonly prepare?: (root: RunningNode) => void
}

/** A press on a drawing, or a step forward if `drawing` is undefined. */
interface OuterEvent {
  readonly drawing?: string
  /** The nodes that have reacted to the event. */
  readonly nodes: Set<RunningNode>
}

/**
 * Number of rounds of changes allowed at one moment. More are needed only if conditions wait for each other in a
 * circle.
 */
const mostRounds = 1000
/**
 * Number of missed passes of a repeating node that are still played one by one. If more were missed, they are skipped.
 */
const mostPasses = 100
/** Number of moments after which playing a damaged tree is given up. */
const mostMoments = 10_000

/**
 * The timing tree of a slide while it is played. It goes from one moment at which something begins or ends to the next,
 * so late frames change nothing.
 */
export class TimingRun {
  readonly root: RunningNode
  now = 0
  /** Number of steps in the main sequence that the user has taken. */
  private steps = 0
  private readonly options: RunOptions
  private readonly nodes = new Map<number, RunningNode>()
  private isPassedOver = false
  /** Time up to which the tree is being played, in ms. */
  private goal = 0

  constructor(root: TimeNode, options: RunOptions = {}) {
    this.root = new RunningNode(root)
    this.options = options
    this.root.some(node => {
      if (node.props.id !== undefined) this.nodes.set(node.props.id, node)
      return false
    })
    options.prepare?.(this.root)
    this.toStart()
  }

  private readonly find = (id: number): RunningNode | undefined => this.nodes.get(id)

  private get main(): RunningNode | undefined {
    return this.root.children.find(node => node.isMainSequence)
  }

  toStart(): void {
    this.now = this.goal = 0
    this.steps = 0
    this.root.reset()
    this.root.start(0, 0)
    this.settle(this.root)
  }

  /** Plays everything up to `time`, in ms. */
  advance(time: number): void {
    this.goal = time
    let next = this.nextMoment(this.root)
    for (let count = 0; next <= time && count < mostMoments; next = this.nextMoment(this.root), count++) {
      this.now = next
      this.settle(this.root)
    }
    this.now = Math.max(this.now, time)
  }

  /** Time at which something begins or ends next, in ms. Infinity if nothing happens without a click or a press. */
  get nextChange(): number {
    return this.nextMoment(this.root)
  }

  /** Returns the next time at which something begins or ends in this part of the tree, or Infinity. */
  private nextMoment(node: RunningNode): number {
    let next = Infinity
    if (node.isOver) return next
    const consider = (moment: number): void => {
      if (moment > this.now && moment < next) next = moment
    }
    if (node.state === 'idle' && node.parent?.state === 'active') {
      const { triggered, begin } = getStart(node, this.find)
      consider(triggered)
      consider(begin)
    } else if (node.state === 'active') {
      consider(node.begin)
      consider(this.endOfPass(node))
    }
    for (const child of node.turns) consider(this.nextMoment(child))
    return next
  }

  /** Begins and ends what is due, from `node` downwards, until nothing changes any more. */
  private settle(node: RunningNode): void {
    const begun = new Set<RunningNode>()
    for (let round = 0; round < mostRounds && this.settleOnce(node, begun); round++);
  }

  private settleOnce(node: RunningNode, begun: Set<RunningNode>): boolean {
    let hasChanged = false
    if (node.isOver) return hasChanged
    if (node.state === 'idle' && node.parent?.state === 'active' && node.parent.begin <= this.now) {
      const { triggered, begin } = getStart(node, this.find)
      // A node begins only once at the same moment.
      if (triggered <= this.now && begin < Infinity && !begun.has(node)) {
        begun.add(node)
        this.begin(node, triggered, begin)
        hasChanged = true
      }
    }
    for (const child of node.turns) if (this.settleOnce(child, begun)) hasChanged = true
    if (node.state === 'active' && node.begin <= this.now) {
      const end = this.endOfPass(node)
      if (end <= this.now) {
        if (node.passes + 1 < node.count && this.canRepeat(node, end)) node.repeat(end, this.missedPasses(node, end))
        else node.finish(end, false)
        hasChanged = true
      } else if (node.isMainSequence && this.options.isAutomatic && this.beginAlone(node)) hasChanged = true
    }
    return hasChanged
  }

  private begin(node: RunningNode, triggered: number, begin: number): void {
    node.start(triggered, begin)
    const { parent, index } = node
    if (parent?.node instanceof CSequenceNode) {
      parent.children[index - 1]?.some(before => {
        if (before.state !== 'idle') before.beginAftereffects('step', begin)
        return false
      })
    }
    this.options.onBegin?.(node, this.isPassedOver)
  }

  /** Whether the node begins again after `end`. Only containers do: behaviours count their passes themselves. */
  private canRepeat(node: RunningNode, end: number): boolean {
    return node.isContainer && (node.duration ?? Infinity) === Infinity && end > node.passBegin
  }

  private missedPasses({ passBegin, passes, count }: RunningNode, end: number): number {
    const missed = Math.min(Math.floor((this.goal - end) / (end - passBegin)), Math.ceil(count) - passes - 2)
    return missed > mostPasses && missed < Infinity ? missed : 0
  }

  private endOfPass(node: RunningNode): number {
    const end = getEnd(node, this.find)
    const { count, passes, passBegin } = node
    const rest = count - passes
    // The last pass can stop in the middle.
    return rest < 1 && this.canRepeat(node, end) ? passBegin + (end - passBegin) * rest : end
  }

  /** Begins the next step without a click, on slides that advance by themselves. Returns whether there was one. */
  private beginAlone({ children }: RunningNode): boolean {
    const next = children.find(child => child.state !== 'ended')
    if (next?.state !== 'idle') return false
    const begin = Math.max(0, children[next.index - 1]?.end ?? 0)
    this.begin(next, begin, begin)
    return true
  }

  // Clicks and presses

  /** Takes one step forward. Returns false if nothing waits for it. */
  next(): boolean {
    return this.offer({ nodes: new Set() })
  }

  /** Presses a drawing, given by its ID. Returns false if nothing waits for the press. */
  press(drawing: string): boolean {
    return this.offer({ drawing, nodes: new Set() })
  }

  private offer(event: OuterEvent): boolean {
    this.offerTo(this.root, event)
    if (event.nodes.size === 0) return false
    this.settle(this.root)
    return true
  }

  /** Offers an event to a node and then to everything in it. Each node reacts only once. */
  private offerTo(node: RunningNode, event: OuterEvent): void {
    const { props, state, parent } = node
    const react = (): void => void event.nodes.add(node)
    if (state === 'active' && node.node instanceof CSequenceNode) {
      if (matches(node.node.nextCondLst, event) && this.stepOn(node, node.node)) react()
    } else if (state !== 'active' && parent?.state === 'active' && matches(props.stCondLst, event)) {
      react()
      this.begin(node, this.now, this.now)
    }
    if (!event.nodes.has(node) && state === 'active' && matches(props.endCondLst, event)) {
      react()
      node.finish(this.now, true)
    }
    if (!node.isOver) for (const child of node.children) this.offerTo(child, event)
  }

  /**
   * Begins the next child. The running one is ended first, unless the sequence lets it continue. Returns false if there
   * is neither.
   */
  private stepOn(sequence: RunningNode, { concurrent, nextAc }: CSequenceNode): boolean {
    const { children } = sequence
    const last = children.findLast(child => child.state !== 'idle')
    const next = children[(last?.index ?? -1) + 1]
    const isRunning = last?.state === 'active'
    if (!next && !isRunning) {
      if (!sequence.isMainSequence) sequence.finish(this.now, true)
      return false
    }
    const stopsWithClick = last?.some(node => node.isEndless && repeatOf(node.node) === RepeatUntil.nextClick)
    if (isRunning && !concurrent) last.finish(this.now, true)
    else if (isRunning && nextAc === NextAction.seek && !stopsWithClick) this.finishNow(last)
    if (next) {
      if (sequence.isMainSequence) this.steps++
      this.begin(next, this.now, this.now)
    }
    return true
  }

  /** Plays a part of the tree to its end without taking any time. */
  private finishNow(node: RunningNode): void {
    const { now, goal, isPassedOver } = this
    this.isPassedOver = true
    this.goal = Infinity
    try {
      let moment = now
      for (let count = 0; node.state === 'active' && moment < Infinity; moment = this.nextMoment(node), count++) {
        this.now = moment
        this.settle(node)
        if (count > mostMoments) node.finish(moment, true)
      }
      const passed = this.now - now
      // Earlier steps stay earlier: of two opposite effects, the one that began later decides what is visible.
      const others = this.root.children.flatMap(sequence => (sequence === node ? [] : sequence.children))
      for (const step of others) if (step.isOver && step !== node) step.shift(passed)
      node.shift(passed)
    } finally {
      Object.assign(this, { now, goal, isPassedOver })
    }
  }

  /**
   * Calls `see` while the tree is in the state `time` ms from now, then restores it. If nothing continues by itself,
   * the next step is taken first. A delay in which nothing moves is skipped.
   */
  lookAhead(time: number, see: () => void): void {
    const { now, goal, steps, isPassedOver } = this
    const states = new Map<RunningNode, object>()
    this.root.some(node => {
      states.set(node, Object.assign({}, node))
      return false
    })
    this.isPassedOver = true
    try {
      if (this.nextChange === Infinity) this.next()
      const { nextChange, isMoving } = this
      this.advance((isMoving || nextChange === Infinity ? now : nextChange) + time)
      see()
    } finally {
      for (const [node, state] of states) Object.assign(node, state)
      Object.assign(this, { now, goal, steps, isPassedOver })
    }
  }

  /**
   * Goes to the state after the last step. With `withPresses`, effects that are started by presses are over too, else
   * they still wait.
   */
  toEnd({ withPresses = true } = {}): void {
    // The number of steps is limited because something that begins again with each step would never end.
    for (let remaining = this.nodes.size; remaining > 0 && this.next(); remaining--);
    for (const node of this.root.children) {
      const drawing = triggerOf(node.node)
      if (drawing === undefined) this.finishNow(node)
      else if (withPresses) {
        // One more press would begin the sequence again.
        const isWaiting = (): boolean => node.children.some(({ state }) => state === 'idle')
        for (let i = 0; i <= node.children.length && isWaiting() && this.press(drawing); i++) this.finishNow(node)
      }
    }
    this.settle(this.root)
  }

  /**
   * Goes one step back by passing over everything up to there, or by playing the slide from its start. Returns false if
   * there is no step to take back.
   */
  back(): boolean {
    if (this.steps === 0) return false
    const steps = this.steps - 1
    this.isPassedOver = steps > 0
    try {
      this.toStart()
      for (let i = 0; i < steps; i++) this.next()
      if (steps > 0) for (const click of this.main?.children ?? []) if (click.state === 'active') this.finishNow(click)
    } finally {
      this.isPassedOver = false
    }
    return true
  }

  /** Whether no step is left and nothing is running except endless effects. */
  get isFinished(): boolean {
    const isWaiting = this.main?.children.some(({ state }) => state === 'idle') === true
    return !isWaiting && !this.isRunning(this.root)
  }

  private isRunning(node: RunningNode): boolean {
    if (node.isEndless) return false
    if (node.state === 'active' && !node.isContainer) return true
    if (node.state === 'idle') return node.parent?.state === 'active' && getStart(node, this.find).begin < Infinity
    return node.children.some(child => this.isRunning(child))
  }

  /** Whether something will look different in the next frame. */
  get isMoving(): boolean {
    return this.root.some(
      node => !node.isContainer && node.state === 'active' && node.begin <= this.now && node.duration !== Infinity,
    )
  }
}

/**
 * Whether one of the conditions waits for the event. A press matches only conditions for its drawing, and a step only
 * those without a drawing. A slide as the target counts as no drawing.
 */
function matches(conditions: readonly Readonly<CTimeCondition>[] | undefined, { drawing }: OuterEvent): boolean {
  return (
    conditions?.some(({ evt, tgtEl }) => {
      const target = tgtEl?.spTgt?.spid
      const isStep = evt === TimeEvent.onNext || evt === TimeEvent.onClick
      return drawing === undefined ? isStep && target === undefined : isPress(evt) && target === drawing
    }) === true
  )
}
