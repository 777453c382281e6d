/*
 * Plays timing trees with `TimingRun` on a clock that the tests move by hand. `rootOf` builds a
 * tree of fades, the tests then call `advance`, `next`, `back` or `press`, and `stateOf` condenses
 * the result into a short text to compare. The times given to `advance` count in milliseconds from
 * the start of the slide, not from the last call. A click or press takes effect at the time that
 * the clock has reached, so the order of the calls matters. Random and damaged trees come from
 * fixed seeds, so that a failure can be repeated.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { changeEffects, type TimingChange } from '../model/timing/effect-edits'
import { addPresetEffects } from '../model/timing/preset-effects'
import {
  RepeatUntil,
  setEffectDuration,
  withDelay,
  withRepeat,
  withStart,
  type EffectStart,
} from '../model/timing/effect-properties'
import { rebuildSequences, renumber, sequencesOf } from '../model/timing/sequences'
import { CCommonBehavior, CEffectAnimation, CSetAnimation } from '../model/timing/behaviours'
import { CParallelNode, CSequenceNode } from '../model/timing/time-nodes'
import { CTimeCondition, CTimeNodeProps, type TimeNode } from '../model/timing/time-node-props'
import { PresetClass, TimeEvent, TimeNodeType } from '../model/timing/timing-codes'
import { changeProps, childrenOf, drawingOfEffect, propsOf, withChildren } from '../model/timing/tree-walks'
import { filterTime, getProgress } from './progress'
import type { RunningNode } from './running-node'
import { TimingRun } from './timing-run'

beforeEach(() => resetEngine())

interface NamedEffect {
  readonly name: string
  readonly start?: EffectStart
  readonly delay?: number
  readonly duration?: number
  /**
   * Number of plays in thousandths: 1000 is once, 2500 is two and a half times. A `RepeatUntil`
   * value makes the effect endless.
   */
  readonly repeat?: number
  /** The drawing that starts the effect when it is pressed. */
  readonly trigger?: string
}

/** Returns a timing tree with one fade for each named drawing. */
function rootOf(...effects: readonly NamedEffect[]): TimeNode {
  // Carries the tree from one effect to the next. `change.effects` holds the effects just added,
  // so start, delay, duration and repeat are set for these alone.
  let change: TimingChange = { timing: undefined, effects: new Set() }
  for (const { name, start = 'onClick', delay = 0, duration = 500, repeat = 1000 } of effects) {
    const fade = { presetClass: PresetClass.entr, id: 10, subtype: 0 }
    change = addPresetEffects(change.timing, fade, { selected: new Set(), drawings: [name] })
    change = changeEffects(change.timing!, change.effects, effect =>
      withRepeat(setEffectDuration(withDelay(withStart(effect, start), delay), duration), repeat),
    )
  }
  const root = change.timing!.root!
  // All effects were added to the first sequence, in the order of the arguments. That is why
  // position `i` finds the trigger of an effect below.
  const all = sequencesOf(root)[0]!.effects
  // `undefined` comes first and stands for the effects without a trigger. Each trigger follows
  // once: for a, answer and more, where the last two wait for 'question', the lists are [a] and
  // [answer, more].
  const triggers = [undefined, ...new Set(effects.flatMap(({ trigger }) => trigger ?? []))]
  const lists = triggers.map(trigger => ({ trigger, effects: all.filter((_, i) => effects[i]?.trigger === trigger) }))
  return renumber([rebuildSequences(undefined, lists)]).nodes[0]!
}

/** Returns the progress of each fade that has begun, such as "a 0.5 b 1". */
function stateOf(run: TimingRun): string {
  const shown: string[] = []
  const visit = (node: RunningNode): void => {
    // The node of an effect refers to itself as its effect. The walk stops there and reads the
    // fade, which is the second child.
    if (node.effect === node) {
      const fade = node.children[1]!
      // A fade can already have a begin that lies ahead of the clock, as during its delay. It is
      // left out like an idle one.
      const progress = fade.state === 'idle' || fade.begin > run.now ? undefined : getProgress(fade, run.now)
      // Rounding hides the small errors of division, and `Number` drops zeros at the end, so that
      // 0.200 is shown as 0.2.
      if (progress !== undefined) shown.push(`${drawingOfEffect(node.node)?.spid} ${Number(progress.toFixed(3))}`)
    } else node.children.forEach(visit)
  }
  visit(run.root)
  return shown.join(' ')
}

test('a click starts the effects that belong to it, each after its delay', () => {
  const run = new TimingRun(
    rootOf(
      { name: 'a', delay: 200 },
      { name: 'b', start: 'withPrevious' },
      { name: 'c', start: 'afterPrevious', delay: 100 },
      { name: 'd' },
    ),
  )
  const at = (time: number): string => {
    run.advance(time)
    return stateOf(run)
  }
  // Nothing moves before the click at 5000. Then b begins at once and a at 5200, so at 5250 they
  // have played 50 and 250 of 500 ms.
  expect([at(5000), run.next(), at(5100), at(5250)]).toEqual(['', true, 'b 0.2', 'a 0.1 b 0.5'])
  // The next group begins after its own delay when both effects are over.
  expect([at(5750), at(5850), run.isFinished]).toEqual(['a 1 b 1', 'a 1 b 1 c 0.1', false])
  // The next click does not wait for the end of running effects.
  expect([run.next(), at(5900), run.isFinished]).toEqual([true, 'a 1 b 1 c 1 d 0.1', false])
  // With no effect left to start, a click still counts if it ends a running one. The click after
  // that has nothing to do and returns false.
  expect([run.next(), stateOf(run), run.isFinished, run.next()]).toEqual([true, 'a 1 b 1 c 1 d 1', true, false])
})

test('effects without a click start with the slide, and going back replays all steps but the last', () => {
  const run = new TimingRun(rootOf({ name: 'a', start: 'afterPrevious' }, { name: 'b' }, { name: 'c' }))
  run.advance(250)
  const first = stateOf(run)
  expect(first).toBe('a 0.5')
  run.toEnd()
  expect([stateOf(run), run.isFinished]).toEqual(['a 1 b 1 c 1', true])
  run.toStart()
  run.advance(250)
  // The two clicks start b and c. Going back once takes away the click of c and shows b at its
  // end. Going back again leads to the start of the slide, before which there is no step.
  for (let i = 0; i < 2; i++) run.next()
  expect([run.back(), stateOf(run), run.back(), run.back()]).toEqual([true, 'a 1 b 1', true, false])
  // a plays again from its beginning, so it is halfway after 250 ms, as in the first run.
  run.advance(250)
  expect(stateOf(run)).toBe(first)
})

test('looking ahead shows the next effect, even after a long delay, and changes nothing', () => {
  const run = new TimingRun(rootOf({ name: 'a', delay: 5000 }, { name: 'b', start: 'afterPrevious', delay: 9000 }))
  const seen: string[] = []
  // The callback runs while the run is 250 ms into the next effect, so `stateOf` must be called
  // inside it. Afterwards the run is back at its own time.
  const look = () => run.lookAhead(250, () => seen.push(stateOf(run)))
  look()
  expect([stateOf(run), run.next()]).toEqual(['', true])
  look()
  run.advance(5500)
  look()
  // The second look happens while a waits for its delay, and the third one when b would begin 9
  // seconds later. Both skip the wait, and the clock stays at 5500.
  expect([seen, stateOf(run), run.now]).toEqual([['a 0.5', 'a 0.5', 'a 1 b 0.5'], 'a 1', 5500])
})

test('a press on a drawing starts its sequence, and starts it again after its end', () => {
  const run = new TimingRun(
    rootOf({ name: 'a' }, { name: 'answer', trigger: 'question' }, { name: 'more', trigger: 'question' }),
  )
  // No sequence waits for a press on 'a', so this press is not used and returns false.
  expect([run.press('a'), run.press('question')]).toEqual([false, true])
  run.advance(250)
  expect(stateOf(run)).toBe('answer 0.5')
  run.advance(1000)
  // The second press starts the next effect of the same sequence, and the click starts a in the
  // main sequence. Both begin at 1000 and run side by side.
  expect([run.press('question'), run.next()]).toEqual([true, true])
  run.advance(1250)
  expect(stateOf(run)).toBe('a 0.5 answer 1 more 0.5')
  run.advance(3000)
  expect(run.isFinished).toBe(true)
  // The sequence is over, so this press begins it anew: answer plays from 3000, and 'more' is no
  // longer shown.
  expect(run.press('question')).toBe(true)
  run.advance(3250)
  expect(stateOf(run)).toBe('a 1 answer 0.5')
  // A slide that is shown again by going back does not show effects that a press starts.
  run.toStart()
  run.toEnd({ withPresses: false })
  expect([stateOf(run), run.press('question')]).toEqual(['a 1', true])
  run.toStart()
  run.toEnd()
  expect(stateOf(run)).toBe('a 1 answer 1 more 1')
})

test('a quick click keeps the order of earlier effects, also of those that a press has started', () => {
  const run = new TimingRun(
    rootOf({ name: 'a' }, { name: 'b', duration: 3000 }, { name: 'c' }, { name: 'answer', trigger: 'question' }),
  )
  run.press('question')
  // The click at 2100 comes while b, which began at 2000 and lasts 3 seconds, is still running.
  // Ending b early must not move its begin behind that of c.
  for (const time of [1000, 2000, 2100]) {
    run.advance(time)
    run.next()
  }
  const begins = new Map<string | undefined, number>()
  // `some` stops at the first true, so the callback returns false to reach all nodes.
  run.root.some(({ effect, begin }) => {
    if (effect) begins.set(drawingOfEffect(effect.node)?.spid, begin)
    return false
  })
  const order = [...begins.keys()].toSorted((one, other) => begins.get(one)! - begins.get(other)!)
  expect(order).toEqual(['answer', 'a', 'b', 'c'])
})

test.each(['onDblClick', 'onMouseOver'] as const)('a press starts a sequence that waits for %s', event => {
  const root = rootOf({ name: 'answer', trigger: 'question' })
  const waiting = childrenOf(root).map(sequence =>
    changeProps(sequence, props => {
      // Changes copies of the conditions, so that those of the first tree keep their event.
      // Sequences without start conditions stay without them.
      props.stCondLst = props.stCondLst?.map(condition => Object.assign(condition.copy(), { evt: TimeEvent[event] }))
    }),
  )
  const run = new TimingRun(withChildren(root, waiting))
  expect([run.next(), run.press('question')]).toEqual([false, true])
  run.advance(250)
  expect(stateOf(run)).toBe('answer 0.5')
})

describe('repetitions', () => {
  // With 500 ms for one play, 3000 ends at 1500 and 2500 in the middle of the third play, at 1250.
  // The times 100, 600 and 1100 are each 100 ms into a play, which gives 0.2.
  test.each([
    [3000, [0.2, 0.2, 0.2, 1], 1500],
    [2500, [0.2, 0.2, 0.2, 0.5], 1250],
  ])('the next effect begins when the previous one has been played %i/1000 times', (repeat, expected, end) => {
    const run = new TimingRun(rootOf({ name: 'a', repeat }, { name: 'b', start: 'afterPrevious' }))
    run.next()
    const shown = [100, 600, 1100, end].map(time => {
      run.advance(time)
      return Number(stateOf(run).split(' ')[1])
    })
    expect(shown.slice(0, 3)).toEqual(expected.slice(0, 3))
    // b begins exactly when a ends, also if that is in the middle of a play.
    expect(stateOf(run)).toContain('b 0')
  })

  test('an endless effect lets others start, and stops with the next click or never', () => {
    const endless = rootOf(
      { name: 'a', repeat: RepeatUntil.nextClick },
      { name: 'b', start: 'afterPrevious' },
      { name: 'c' },
    )
    const run = new TimingRun(endless)
    run.next()
    run.advance(10_100)
    // a never ends by itself, so b does not wait for it. After 20 plays of 500 ms, 100 ms are
    // left, which is 0.2.
    expect(stateOf(run)).toBe('a 0.2 b 1')
    run.next()
    run.advance(10_350)
    // The click at 10100 stops a at its end state and starts c, which is halfway 250 ms later.
    expect(stateOf(run)).toBe('a 1 b 1 c 0.5')
    const always = new TimingRun(rootOf({ name: 'a', repeat: RepeatUntil.endOfSlide }, { name: 'b' }))
    for (let i = 0; i < 2; i++) always.next()
    always.advance(100_100)
    // The run counts as finished although a still moves, because an effect that lasts until the
    // end of the slide would otherwise hold it up forever.
    expect([stateOf(always), always.isFinished, always.isMoving, always.next()]).toEqual([
      'a 0.2 b 1',
      true,
      true,
      false,
    ])
  })
})

test('effects start without clicks on a slide that advances by itself, and only clicks can be taken back', () => {
  const run = new TimingRun(rootOf({ name: 'a' }, { name: 'b' }), { isAutomatic: true })
  run.advance(750)
  // b follows a at 500 without a click. As nobody has clicked, there is no step to take back.
  expect([stateOf(run), run.back()]).toEqual(['a 1 b 0.5', false])
  run.toStart()
  // a has begun by itself with the slide, so the first click already goes on to b.
  run.next()
  expect([stateOf(run), run.back(), run.back()]).toEqual(['a 1 b 0', true, false])
})

test('going back passes over the steps before, but plays the start of the slide', () => {
  const played: string[] = []
  const run = new TimingRun(rootOf({ name: 'a', start: 'withPrevious' }, { name: 'b' }, { name: 'c' }), {
    onBegin: ({ node, effect }, isPassedOver) => {
      // The callback is also called for nodes inside an effect. The comparison lets through the
      // node of the effect itself, so that a name appears once.
      if (effect?.node === node && !isPassedOver) played.push(drawingOfEffect(node)?.spid ?? '')
    },
  })
  const playedBy = (step: () => void): string => {
    // Empties the array instead of replacing it, because `onBegin` adds to this same one. This
    // also drops what began when the run was created.
    played.length = 0
    step()
    return played.join(' ')
  }
  // The first step back replays a and the click of b without playing them, so nothing is noted.
  // The second one arrives at the start of the slide, where a really plays.
  expect([() => run.next(), () => run.next(), () => run.back(), () => run.back()].map(playedBy)).toEqual([
    'b',
    'c',
    '',
    'a',
  ])
})

test('large and small clock steps have the same result, and going back through all steps leads to the start', () => {
  const random = new Random(5)
  for (let round = 0; round < 60; round++) {
    const effects = Array.from({ length: 1 + random.below(8) }, (_, i) => ({
      name: `e${i}`,
      start: random.pick('onClick', 'withPrevious', 'afterPrevious'),
      delay: random.pick(0, 0, 130, 700),
      duration: random.pick(100, 500, 900),
      repeat: random.pick(1000, 1000, 2000, 1500, RepeatUntil.nextClick, RepeatUntil.endOfSlide),
    }))
    const root = rootOf(...effects)
    const [one, other] = [new TimingRun(root), new TimingRun(root)]
    for (let step = 1; step <= 4; step++) {
      const end = step * 1777
      // One run jumps to the end of the step at once, while the other gets there in many small
      // steps.
      one.advance(end)
      for (let time = other.now; time < end; time += 1 + random.below(40)) other.advance(time)
      // The loop stops short of `end`. Both clocks must stand at the same time before the click,
      // or the effects after it would begin at different times.
      other.advance(end)
      expect(stateOf(other)).toBe(stateOf(one))
      expect(other.next()).toBe(one.next())
    }
    const first = stateOf(new TimingRun(root))
    while (one.next());
    // Without a click to take back, the run stays at the time it has reached, and a comparison
    // with the start would mean nothing.
    if (!one.back()) continue
    while (one.back());
    expect(stateOf(one)).toBe(first)
  }
})

test('an effect that repeats 1000 times comes to an end', () => {
  // 1000 plays of 10 ms take 10 seconds, far less than the time the clock is moved by.
  const root = rootOf({ name: 'a', repeat: 1_000_000, duration: 10 }, { name: 'b', start: 'withPrevious' })
  const run = new TimingRun(root)
  run.next()
  run.advance(1e6)
  expect(run.isFinished).toBe(true)
  expect(propsOf(root).id).toBe(1)
})

test('an endless effect keeps its rhythm, even after ten hours', () => {
  const run = new TimingRun(rootOf({ name: 'a', duration: 10, repeat: RepeatUntil.endOfSlide }))
  run.next()
  // One jump passes 3,600,000 plays of 10 ms and ends 5 ms into the next. Errors that add up from
  // play to play would show here.
  run.advance(36_000_005)
  expect(stateOf(run)).toBe('a 0.5')
})

/** Returns a random tree with contradictory times and conditions, as a damaged file can contain. */
function damagedNode(random: Random, ids: { last: number }, depth = 0): TimeNode {
  // Delays may be no number, and `tn` may name a node that doesn't exist, or the node itself or
  // one above it, so that conditions can wait for each other in a circle.
  const condition = (): CTimeCondition =>
    new CTimeCondition({
      evt: random.pick(undefined, TimeEvent.begin, TimeEvent.onEnd, TimeEvent.onClick, TimeEvent.onNext),
      delay: random.pick('0', '100', '0.0001', 'indefinite', 'x'),
      tn: random.pick(undefined, random.below(20)),
    })
  // Nodes at depth 4 get no children, which ends the recursion. Children are built before their
  // parent takes its id, so they have the lower numbers.
  const childTnLst = Array.from({ length: depth < 4 ? random.below(5) : 0 }, () => damagedNode(random, ids, depth + 1))
  // The arguments of `pick` are evaluated even if they are not chosen, and so use up random
  // numbers. Adding or moving one gives other trees for the same seed.
  const cTn = new CTimeNodeProps({
    id: ids.last++,
    dur: random.pick(undefined, '500', '0', '0.0001', '1e300', 'indefinite'),
    repeatCount: random.pick(undefined, '2500', '1e12', 'indefinite'),
    nodeType: random.pick(undefined, ...Object.values(TimeNodeType)),
    stCondLst: random.pick(undefined, [condition()]),
    endCondLst: random.pick(undefined, [condition()]),
    childTnLst,
  })
  if (childTnLst.length === 0) return new CSetAnimation({ cBhvr: new CCommonBehavior({ cTn }) })
  return random.below(2) ? new CParallelNode({ cTn }) : new CSequenceNode({ cTn, nextCondLst: [condition()] })
}

test('playing a damaged timing tree comes to an end', () => {
  const random = new Random(7)
  for (let round = 0; round < 150; round++) {
    // The root around the damaged node has no end of its own, so the run can't finish early
    // because of it.
    const cTn = new CTimeNodeProps({ dur: 'indefinite', childTnLst: [damagedNode(random, { last: 1 })] })
    const run = new TimingRun(new CParallelNode({ cTn }), { isAutomatic: random.below(2) === 0 })
    run.next()
    run.advance(5000)
    run.back()
    run.toEnd()
    // Reaching this line shows that none of the calls loops forever. Durations such as 1e300 or
    // 'indefinite' must not carry the clock to infinity either.
    expect(Number.isFinite(run.now)).toBe(true)
  }
})

// A filter is a list of points, with the value between two of them in proportion: 0.25 is halfway
// from 0,0 to 0.5,1 and gives 0.5. A point that can't be read, or a progress behind the last
// point, gives undefined. A single point leaves the progress as it is.
test.each([
  ['0,0;0.5,1;1,0', 0.5, 1],
  ['0,0;0.5,1;1,0', 0.25, 0.5],
  ['0,0;x,1', 0.5, undefined],
  ['0.5,1', 0.2, 0.2],
  ['0,0;0.5,1', 0.8, undefined],
])('the time filter %s turns a progress of %d into %s', (filter, progress, expected) => {
  expect(filterTime(filter, progress)).toBe(expected)
})

test('after its end, an effect stays where its time filter ends', () => {
  const fade = new CEffectAnimation({
    cBhvr: new CCommonBehavior({ cTn: new CTimeNodeProps({ dur: '500', tmFilter: '0,0;0.5,1;1,0' }) }),
  })
  const run = new TimingRun(new CParallelNode({ cTn: new CTimeNodeProps({ childTnLst: [fade] }) }))
  const progress = [250, 500, 1000].map(time => {
    run.advance(time)
    return getProgress(run.root.children[0]!, time)
  })
  // At 250 ms the progress of 0.5 is turned into 1, and at the end 1 is turned into 0. The effect
  // then stays at this filtered 0, not at 1.
  expect(progress).toEqual([1, 0, 0])
})
