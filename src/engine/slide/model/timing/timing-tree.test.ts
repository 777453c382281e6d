/*
 * Tests edits of slide animations, from adding preset effects to grouping, durations, repeats,
 * replacement and previews. Drawings are plain names such as "a", since the tree refers to them by
 * id. `timingOf` builds a timing through the same functions that edits use, and `describeClicks`
 * turns the main sequence into a short text to compare. Edits return a new timing together with
 * the ids of the affected effects, and a following edit has to use both from the same result,
 * because nodes can be numbered anew.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import {
  delayOf,
  durationOf,
  repeatOf,
  RepeatUntil,
  setEffectDuration,
  startOf,
  withDelay,
  withRepeat,
  withStart,
  type EffectStart,
} from './effect-properties'
import { changeEffects, moveEffects, removeEffects, type TimingChange } from './effect-edits'
import { addPresetEffects } from './preset-effects'
import { buildPreviewTiming } from './preview-timing'
import { getInteractiveSequence, rebuildSequences, renumber, sequencesOf } from './sequences'
import type { TimeNode } from './time-node-props'
import { PresetClass } from './timing-codes'
import { CSlideTiming, CTimingTree } from './timing-tree'
import { changeProps, childrenOf, drawingOfEffect, propsOf } from './tree-walks'

beforeEach(() => resetEngine())

/**
 * The expected group times rest on this effect lasting 500 ms.
 */
const fade = { presetClass: PresetClass.entr, id: 10, subtype: 0 }
const nothing: ReadonlySet<number> = new Set()
/**
 * An effect without an id gives 0, which selects nothing because node ids count from 1.
 */
const only = (effect: TimeNode | undefined): ReadonlySet<number> => new Set([propsOf(effect).id ?? 0])

/** Returns a timing with a fade for each drawing name and its kind of start. */
function timingOf(...effects: readonly (readonly [drawing: string, start?: EffectStart])[]): CSlideTiming {
  // Starts without a timing, so the first effect also tests the creation of the tree. At least one
  // effect must be passed, or the result is undefined.
  let change: TimingChange = { timing: undefined, effects: nothing }
  for (const [drawing, start = 'onClick'] of effects) {
    change = addPresetEffects(change.timing, fade, { selected: nothing, drawings: [drawing] })
    // `change.effects` has the ids of the effect just added, so the starts of earlier effects stay
    // as they are.
    change = changeEffects(change.timing!, change.effects, effect => withStart(effect, start))
  }
  return change.timing!
}

/** Returns the effects by clicks and groups, with the start time of each group in ms: "0: a+b, 500: c | 0: d". */
function describeClicks(timing: CSlideTiming | undefined): string {
  const names = (group: TimeNode): string =>
    childrenOf(group)
      .map(effect => drawingOfEffect(effect)?.spid)
      .join('+')
  // The first child of the root is taken as the main sequence. Below it come clicks, then groups,
  // then effects. Interactive sequences don't show up, and a missing timing gives an empty text.
  return childrenOf(childrenOf(timing?.root)[0])
    .map(click =>
      childrenOf(click)
        .map(group => `${delayOf(group)}: ${names(group)}`)
        .join(', '),
    )
    .join(' | ')
}

test('effects are grouped by their kind of start, and later groups move when a duration changes', () => {
  const timing = timingOf(['a'], ['b', 'withPrevious'], ['c', 'afterPrevious'], ['d', 'afterPrevious'], ['e'])
  // The fades of a and b share a group, c follows at 500 and d at 500 + 500 = 1000. A new click
  // counts from 0 again.
  expect(describeClicks(timing)).toBe('0: a+b, 500: c, 1000: d | 0: e')
  const [first, second] = timing.effects
  // The delay counts too: b now ends at 300 + 2000 = 2300, where c begins, and d follows at 2300 +
  // 500 = 2800.
  const longer = changeEffects(timing, only(second), effect => withDelay(setEffectDuration(effect, 2000), 300)).timing!
  expect(describeClicks(longer)).toBe('0: a+b, 2300: c, 2800: d | 0: e')
  expect(describeClicks(removeEffects(longer, only(second)).timing)).toBe('0: a, 500: c, 1000: d | 0: e')
  const moved = moveEffects(timing, only(first), 'later')
  // Effect a still starts on a click, so it opens a second click behind b, and c and d now follow
  // a.
  expect(describeClicks(moved.timing)).toBe('0: b | 0: a, 500: c, 1000: d | 0: e')
  // Ids can change with the move, so the returned ones are looked up in the new timing.
  expect(
    [...moved.effects].map(id => drawingOfEffect(moved.timing!.effects.find(node => propsOf(node).id === id)!)?.spid),
  ).toEqual(['a'])
  // Without effects there is no timing at all, rather than an empty tree.
  expect(removeEffects(timing, new Set(timing.effects.map(effect => propsOf(effect).id!))).timing).toBeUndefined()
})

test('a first effect that needs no click starts with the slide, and node ids count from 1', () => {
  const timing = timingOf(['a', 'afterPrevious'], ['b'])
  const [main] = childrenOf(timing.root)
  const [first, second] = childrenOf(main).map(click => propsOf(click).stCondLst!.map(({ tn, delay }) => [tn, delay]))
  // The first condition waits for a click. The second refers to the main sequence with no delay,
  // so the click block begins together with it.
  expect(first).toEqual([
    [undefined, 'indefinite'],
    [propsOf(main).id, '0'],
  ])
  expect(second).toEqual([[undefined, 'indefinite']])
  const ids: (number | undefined)[] = []
  // Visits a parent before its children, the order in which ids are expected: the root has 1, its
  // first child 2.
  const visit = (node: TimeNode): void => {
    ids.push(propsOf(node).id)
    childrenOf(node).forEach(visit)
  }
  visit(timing.root!)
  expect(ids).toEqual(ids.map((_, index) => index + 1))
  // Numbering the nodes again changes nothing.
  expect(renumber([timing.root!]).nodes[0]!.isEqual(timing.root!)).toBe(true)
})

test('an interactive sequence keeps its trigger and begins with the press', () => {
  const effects = timingOf(['a'], ['b']).effects
  const root = rebuildSequences(undefined, [{ trigger: 'question', effects }])
  expect(sequencesOf(root).map(({ trigger }) => trigger)).toEqual(['question'])
  // The blocks have a delay of 0 instead of the "indefinite" with which blocks of the main
  // sequence wait for a click.
  expect(childrenOf(getInteractiveSequence(root, 'question')).map(delayOf)).toEqual([0, 0])
  const timing = new CSlideTiming(new CTimingTree({ tnLst: renumber([root]).nodes }))
  // Without its trigger nothing could start the sequence, so both effects go with it.
  expect(timing.without(id => id === 'question')).toBeUndefined()
  expect(timing.without(id => id === 'a')?.effects.length).toBe(1)
  // The same instance must come back if nothing is removed, because `handedOver` compares by
  // identity to detect this.
  expect(timing.without(id => id === 'c')).toBe(timing)
})

describe('durations', () => {
  test.each([
    [1000, 1000, 2],
    [5, 10, 1],
  ])('setting a duration of %i ms results in %i ms', (milliseconds, expected, blink) => {
    const exit = addPresetEffects(
      undefined,
      { ...fade, presetClass: PresetClass.exit },
      { selected: nothing, drawings: ['a'] },
    )
    const changed = setEffectDuration(exit.timing!.effects[0]!, milliseconds)
    // A precision of -1 accepts differences below 5 ms. The exact times are checked on the
    // children below.
    expect(durationOf(changed)).toBeCloseTo(expected, -1)
    // Both children are changed: the second gets 2 ms for 1000, but not less than 1 ms. The 5 ms
    // asked for are raised to 10.
    expect(childrenOf(changed).map(durationOf)).toEqual([expected, blink])
  })

  test.each([
    ['a turn', PresetClass.emph, 8],
    ['an appearance without movement', PresetClass.entr, 1],
  ])('%s can last until the next click, and then get a limited duration again', (_, presetClass, id) => {
    const preset = { presetClass, id, subtype: 0 }
    const [effect] = addPresetEffects(undefined, preset, { selected: nothing, drawings: ['a'] }).timing!.effects
    const endless = setEffectDuration(effect!, RepeatUntil.nextClick)
    const again = setEffectDuration(endless, 2000)
    // A limited duration also ends the endless repeat: 1000 thousandths are one pass.
    expect([endless, again].map(repeatOf)).toEqual([RepeatUntil.nextClick, 1000])
    expect(durationOf(again)).toBe(2000)
  })

  test('an endless effect without any duration gets one, and then runs once', () => {
    const preset = { presetClass: PresetClass.emph, id: 8, subtype: 0 }
    const [effect] = addPresetEffects(undefined, preset, { selected: nothing, drawings: ['a'] }).timing!.effects
    // Makes the children endless as well, so that no finite time is left from which the new
    // duration could be scaled.
    const stored = changeProps(withRepeat(effect!, RepeatUntil.nextClick), props => {
      props.childTnLst = props.childTnLst?.map(child => changeProps(child, inner => (inner.dur = 'indefinite')))
    })
    const again = setEffectDuration(stored, 2000)
    expect([durationOf(again), repeatOf(again)]).toEqual([2000, 1000])
  })

  test('an endless effect can get a duration after another option was chosen', () => {
    const preset = { presetClass: PresetClass.emph, id: 8, subtype: 0 }
    const { timing, effects } = addPresetEffects(undefined, preset, { selected: nothing, drawings: ['a'] })
    const endless = changeEffects(timing!, effects, effect => setEffectDuration(effect, RepeatUntil.nextClick))
    const turned = addPresetEffects(
      endless.timing,
      { ...preset, option: 90 },
      { selected: endless.effects, drawings: ['a'], replaces: true },
    )
    const [effect] = turned.timing!.effects
    // The new option keeps the endless repeat, which ends when a duration is set.
    expect([effect!, setEffectDuration(effect!, 500)].map(repeatOf)).toEqual([RepeatUntil.nextClick, 1000])
  })

  test('a new repeat count replaces the previous one', () => {
    const [effect] = timingOf(['a']).effects
    for (const count of [1000, 2500, RepeatUntil.nextClick, RepeatUntil.endOfSlide]) {
      // Each count is set over an endless repeat, so anything left of that one would show in the
      // result.
      expect(repeatOf(withRepeat(withRepeat(effect!, RepeatUntil.nextClick), count))).toBe(count)
    }
  })
})

test('replacing selected effects keeps their places and leaves one effect for each drawing', () => {
  const timing = timingOf(['a'], ['b', 'withPrevious'], ['a', 'afterPrevious'])
  const all = new Set(timing.effects.map(effect => propsOf(effect).id!))
  const spin = { presetClass: PresetClass.emph, id: 8, subtype: 0 }
  const replaced = addPresetEffects(timing, spin, { selected: all, drawings: ['a'], replaces: true })
  // Three effects become two: the second one of a is dropped, while b keeps its place although
  // `drawings` names just a.
  expect(describeClicks(replaced.timing)).toBe('0: a+b')
  expect([replaced.effects.size, replaced.timing!.effects.every(effect => propsOf(effect).presetID === 8)]).toEqual([
    2,
    true,
  ])
  const turned = addPresetEffects(
    replaced.timing,
    { ...spin, option: 90 },
    { selected: replaced.effects, drawings: [], replaces: true },
  )
  // Angles are stored in 60000ths of a degree, so 90 becomes 5400000. With an empty `drawings`,
  // the selection alone decides what changes.
  expect(turned.timing!.effects.map(effect => childrenOf(effect)[0]?.toObject())).toMatchObject([
    { by: 90 * 60_000 },
    { by: 90 * 60_000 },
  ])
  const none = { presetClass: PresetClass.entr, id: -1, subtype: 0 }
  // The id -1 stands for no effect and removes those of the given drawings. An unknown id, as
  // below, changes nothing.
  expect(addPresetEffects(timing, none, { selected: nothing, drawings: ['a', 'b'] }).timing).toBeUndefined()
  const unknown = addPresetEffects(timing, { ...fade, id: 7777 }, { selected: nothing, drawings: ['a'] })
  expect([unknown.timing, unknown.effects.size]).toEqual([timing, 0])
})

test('a preview plays the chosen effects one after the other and ends', () => {
  const timing = timingOf(['a'], ['b'], ['c'])
  const all = new Set(timing.effects.map(effect => propsOf(effect).id!))
  const endless = changeEffects(timing, only(timing.effects[0]), effect =>
    withRepeat(effect, RepeatUntil.nextClick),
  ).timing!
  const preview = buildPreviewTiming(endless, all)!
  expect(preview.timing.effects.map(startOf)).toEqual(['withPrevious', 'afterPrevious', 'afterPrevious'])
  const ends = propsOf(preview.timing.effects[0]).endCondLst
  // No click comes to stop the endless first effect, so its end is tied to the node of the second.
  expect(ends?.[0]?.tn).toBe(propsOf(preview.timing.effects[1]).id)
  expect([...preview.sources.values()]).toEqual(expect.arrayContaining([...all]))
  const alone = buildPreviewTiming(endless, only(endless.effects[0]))!
  // With no following effect to end it, the endless effect is cut to one pass.
  expect(repeatOf(alone.timing.effects[0]!)).toBe(1000)
  expect(buildPreviewTiming(timing, nothing)).toBeUndefined()
})
