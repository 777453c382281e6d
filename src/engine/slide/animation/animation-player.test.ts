/*
 * Checks what a slide show paints before a press, during an effect, after it and on the way back.
 * `slideWith` builds a slide with effects, `play` starts a player on it, and `paint` turns either
 * into pixels, so that the player's picture can be compared with the slide painted without a
 * player. The clock stands still unless a test adds to `time`. Where pixels would say too little,
 * tests read the state of a drawing from the player. Tests that replace `platform.createCanvas`
 * have to put it back themselves before they go on.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { rgbColor } from '../../common/drawing/format/colors'
import { nonVisualFields, transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { CRunProps } from '../../word/text/props/run-props'
import { runFormatting } from '../../word/text/run/run-changes'
import { CTextRun } from '../../word/text/run/text-run'
import { editorWithSlides, write } from '../editor/slides.test-model'
import { pageFields } from '../model/page-props'
import type { Slide } from '../model/slide'
import { SlideAction } from '../model/slide-dfh'
import { drawSlidePage } from '../model/slide-painting'
import { addDrawing } from '../model/slide-page'
import { CAnimVariant, CColorAnimation, CCommonBehavior, CSetAnimation } from '../model/timing/behaviours'
import { changeEffects, numberOf, type TimingChange } from '../model/timing/effect-edits'
import { addPresetEffects } from '../model/timing/preset-effects'
import { withStart, type EffectStart } from '../model/timing/effect-properties'
import { presetTable } from '../model/timing/presets/preset-table'
import {
  CIterate,
  CShapeTarget,
  CTargetElement,
  CTextTarget,
  CTimeNodeProps,
  type TimeNode,
} from '../model/timing/time-node-props'
import { MasterRelation, PresetClass, TextRangeKind } from '../model/timing/timing-codes'
import { CSlideTiming } from '../model/timing/timing-tree'
import { changeProps, changeTargets } from '../model/timing/tree-walks'
import { AnimationPlayer } from './animation-player'

/**
 * The clock of the tests, in milliseconds. `platform.elapsed` reads this variable on each call, so
 * adding to it moves a running player forward without waiting.
 */
let time = 0
/**
 * The callback that was requested last and has not run yet. Undefined means that no frame is
 * pending, which is how a test sees that the player has come to rest.
 */
let frame: ((time: number) => void) | undefined

// The engine is reset before the platform functions are replaced. The clock and the pending frame
// start afresh too, so that no test inherits the time or a callback of the one before.
beforeEach(() => {
  resetEngine()
  installTestFonts()
  time = 0
  frame = undefined
  platform.elapsed = () => time
  platform.requestFrame = callback => {
    frame = callback
    return 1
  }
  // The handle is ignored, because at most one frame is kept at a time.
  platform.cancelFrame = () => (frame = undefined)
})

/**
 * Pixels per millimetre of the painted slides.
 */
const scale = 2

function paint(slide: Slide, draw: (graphics: CanvasGraphics) => void): Uint8ClampedArray {
  const { width: widthMm, height: heightMm } = slide.size
  const [width, height] = [Math.round(widthMm * scale), Math.round(heightMm * scale)]
  const context = createCanvas(width, height).getContext('2d') as unknown as CanvasRenderingContext2D
  // The millimetres are derived again from the rounded pixels, so that the scale is exactly 2 in
  // both directions. A width of 190.3 mm gives 380.6, rounded to 381 pixels, and thus 190.5 mm.
  const size = { width, height, widthMm: width / scale, heightMm: height / scale }
  draw(new CanvasGraphics(context, size, { isThumbnail: true }))
  return context.getImageData(0, 0, width, height).data
}

/**
 * Counts channel values rather than pixels, so one changed pixel can add up to 4. A difference of
 * 16 or less is ignored, which means that a result of 0 stands for pictures that look alike, not
 * for equal bytes.
 */
function differences(one: Uint8ClampedArray, other: Uint8ClampedArray): number {
  return one.reduce((count, value, i) => count + (Math.abs(value - other[i]!) > 16 ? 1 : 0), 0)
}

/**
 * Describes one effect for `slideWith`, which fills in what is left out: class 1, preset 10,
 * subtype 4, started by a click.
 */
interface EffectOptions {
  readonly presetClass?: number
  readonly id?: number
  readonly start?: EffectStart
  readonly subtype?: number
  /** First and last line of the list, if the effect only applies to a part of it. */
  readonly text?: readonly [first: number, end: number]
  readonly iterate?: CIterate
  /** Whether the effect applies to the whole list. */
  readonly whole?: boolean
}

const wholeOf = ({ id: spid }: GraphicObjectBase): CShapeTarget => new CShapeTarget({ spid })

/**
 * Creates a slide with a title, a list of three lines and a star. Effects apply to the star, or to the list if they
 * have a `text`, `iterate` or `whole`.
 */
async function slideWith(...effects: readonly EffectOptions[]) {
  const { presentation } = await editorWithSlides(['Title', 'One\nTwo words\nThree'])
  const slide = presentation.slides[0]!
  const star = createShape('star5', { x: 20, y: 100, width: 60, height: 40 }, { theme: slide.theme })
  // The title has index 0 and the list index 1. The star is added after them and gets index 2, so
  // `without(2)` hides the star and `without(1)` the list.
  const list = slide.drawings[1]!
  presentation.runAction(SlideAction.Unnamed, () => {
    addDrawing(slide, star)
    let change: TimingChange = { timing: undefined, effects: new Set() }
    for (const { presetClass = 1, id = 10, subtype = 4, start = 'onClick', text, iterate, whole } of effects) {
      const drawing = text || iterate || whole ? list : star
      const addition = { selected: new Set<number>(), drawings: [drawing.id] }
      // The timing made so far goes in, and comes back with one more effect. `change.effects` then
      // selects what the next call edits, so earlier effects keep their own targets and starts.
      change = addPresetEffects(change.timing, { presetClass, id, subtype }, addition)
      change = changeEffects(change.timing!, change.effects, effect => {
        const [st, end] = text ?? []
        const txEl = text && new CTextTarget({ kind: TextRangeKind.pRg, st, end })
        // Without `text`, `txEl` is undefined and the target is the whole drawing. With `[1, 1]`,
        // it is only the second line, as lines count from 0 and the end is included.
        const aimed = changeTargets(effect, () => new CShapeTarget({ spid: drawing.id, txEl }))
        return changeProps(withStart(aimed, start), props => (props.iterate = iterate))
      })
    }
    pageFields.timing.set(slide, change.timing)
  })
  // Painted after the timing was set, but without a player, so it shows each drawing in its normal
  // place. This is the picture to expect when entrances have ended.
  const still = paint(slide, graphics => drawSlidePage(graphics, slide, { isForShow: true }))
  const without = (index: number): Uint8ClampedArray => {
    // Takes the drawing out of the array just for one painting, and puts it back at the same index
    // so that the stacking order is kept. It paints on each call, so it includes changes that a
    // test made after `slideWith`.
    const [hidden] = slide.drawings.splice(index, 1)
    const painted = paint(slide, graphics => drawSlidePage(graphics, slide, { isForShow: true }))
    slide.drawings.splice(index, 0, hidden!)
    return painted
  }
  return { slide, star, list, still, without }
}

/** Adds a behaviour that is played after the first effect of the slide. */
function follow(slide: Slide, behaviour: TimeNode): void {
  const { timing } = slide.props
  if (!(timing instanceof CSlideTiming)) throw new Error('There are no effects')
  // Only the first effect is selected. Its list of subordinate nodes is replaced, not extended, so
  // a second call would drop the behaviour of the first one.
  const changed = changeEffects(timing, new Set([numberOf(timing.effects[0]!)]), effect =>
    changeProps(effect, props => (props.subTnLst = [behaviour])),
  )
  slide.presentation!.runAction(SlideAction.Unnamed, () => pageFields.timing.set(slide, changed.timing))
}

/**
 * Starts a player at the beginning of the slide, before any press. `shown` paints the state at the
 * current `time`, and `changes` tells how often the player has reported a change so far.
 */
function play(slide: Slide) {
  const { timing } = slide.props
  if (!(timing instanceof CSlideTiming)) throw new Error('There are no effects')
  let changes = 0
  const player = new AnimationPlayer(slide, timing, () => {
    changes++
  })
  player.resume()
  const shown = () => paint(slide, graphics => player.draw(graphics))
  return { player, shown, changes: () => changes }
}

describe('animation presets', () => {
  // The presets come from the table itself, so one that is added there is tested without a change
  // here.
  const ids = (presetClass: number) => [...presetTable.get(presetClass)!.keys()]

  test.each(ids(PresetClass.entr))(
    'entrance %i begins without the drawing, and ends with the whole slide',
    async id => {
      const { slide, still, without } = await slideWith({ id })
      const { player, shown } = play(slide)
      expect(differences(shown(), without(2))).toBe(0)
      player.next()
      time += 250
      // Preset 1 is left out of the check halfway, while the others must still differ from the
      // finished slide after 250 ms. All of them have to be finished 2250 ms after the press.
      if (id !== 1) expect(differences(shown(), still)).toBeGreaterThan(0)
      time += 2000
      expect([differences(shown(), still), player.isFinished]).toEqual([0, true])
    },
  )

  test.each(ids(PresetClass.exit))('exit %i begins with the whole slide, and ends without the drawing', async id => {
    const { slide, still, without } = await slideWith({ presetClass: PresetClass.exit, id })
    const { player, shown } = play(slide)
    expect(differences(shown(), still)).toBe(0)
    player.next()
    time += 250
    // The mirror image of the entrances: halfway, something must already be missing from the whole
    // slide, except with preset 1, for which this is not checked.
    if (id !== 1) expect(differences(shown(), still)).toBeGreaterThan(0)
    time += 2000
    expect([differences(shown(), without(2)), player.isFinished]).toEqual([0, true])
  })

  test.each([
    [6, 'grows', { a: 1.5, d: 1.5 }],
    [8, 'turns once', { a: 1, b: 0 }],
    [26, 'is the same at the end', { a: 1, d: 1 }],
    [32, 'is the same at the end', { a: 1, b: 0 }],
  ])('with emphasis effect %i, the drawing %s', async (id, _name, expected) => {
    const { slide, star } = await slideWith({ presetClass: PresetClass.emph, id })
    const { player } = play(slide)
    player.next()
    time += 5000
    // Read long after the effect has ended, so the transform has to outlast it. A full turn leads
    // back to a cosine of 1 in `a` and a sine of 0 in `b`, while growing leaves 1.5 in both `a`
    // and `d`.
    const { transform } = player.stateOf(star)!
    for (const [name, value] of Object.entries(expected)) {
      expect(transform?.[name as 'a' | 'b' | 'd'], name).toBeCloseTo(value, 5)
    }
  })

  test('a path ends at its target, and colour and opacity get the chosen values', async () => {
    const right = await slideWith({ presetClass: PresetClass.path, id: 63 })
    const { player } = play(right.slide)
    player.next()
    time += 5000
    const { transform } = player.stateOf(right.star)!
    const { left, top } = right.star.bounds
    // Maps the top left corner of the drawing. At the end of this path it lies a quarter of the
    // slide width further right, at the same height.
    expect(transform!.mapX(0, 0)).toBeCloseTo(left + right.slide.size.width / 4, 3)
    expect(transform!.mapY(0, 0)).toBeCloseTo(top, 3)
    const pale = await slideWith({ presetClass: PresetClass.emph, id: 9 }, { presetClass: PresetClass.emph, id: 1 })
    const other = play(pale.slide).player
    // Plays both effects to their end without touching the clock, so the opacity of one and the
    // fill of the other must be present together.
    other.toEnd()
    const { opacity, fill } = other.stateOf(pale.star)!
    expect([opacity, fill?.toObject()]).toMatchObject([
      0.5,
      { fill: { color: { color: { R: 0xed, G: 0x7d, B: 0x31 } } } },
    ])
  })
})

test('a list appears line by line, while the rest of the slide does not change', async () => {
  const { slide, still } = await slideWith({ text: [0, 0] }, { text: [1, 1] }, { text: [2, 2] })
  const { player, shown } = play(slide)
  const remaining = [differences(shown(), still)]
  while (player.next()) {
    time += 1000
    remaining.push(differences(shown(), still))
  }
  expect(remaining.length).toBe(4)
  expect(remaining.at(-1)).toBe(0)
  // Sorting in descending order must change nothing, so the difference never grows from one press
  // to the next. The set of four distinct values then proves that each press made something new
  // visible.
  expect([...remaining].sort((a, b) => b - a)).toEqual(remaining)
  expect(new Set(remaining).size).toBe(4)
  // Goes back until there is no step left. The picture must then differ from the whole slide by
  // exactly as much as at the start.
  while (player.back());
  expect(differences(shown(), still)).toBe(remaining[0])
})

test('lines that have not appeared yet show no underline or strikethrough', async () => {
  const { slide, list, without } = await slideWith({ text: [0, 2] })
  const look = new CRunProps({ Underline: true, Strikeout: true }).share()
  slide.presentation!.runAction(SlideAction.Unnamed, () => {
    for (const paragraph of list.getParagraphs!()) {
      // The formatting is set on the runs after the effects were added. As `without` paints anew,
      // the comparison is with the changed slide, in which not even a line under the hidden text
      // may remain.
      for (const run of paragraph.content) if (run instanceof CTextRun) runFormatting.set(run, look)
    }
  })
  expect(differences(play(slide).shown(), without(1))).toBe(0)
})

/** Returns the number of pixels with the given colour. */
function countColor(picture: Uint8ClampedArray, color: readonly number[]): number {
  let count = 0
  for (let i = 0; i < picture.length; i += 4) {
    // Each pixel takes four values. A colour with three channels leaves the opacity unchecked, and
    // the match is exact, so the blended edges of letters do not count. Callers therefore only ask
    // for more than 20 pixels.
    if (color.every((value, channel) => picture[i + channel] === value)) count++
  }
  return count
}

test('an effect on the colour of text changes the letters', async () => {
  for (const options of [{}, { text: [1, 1] }, { iterate: new CIterate({ type: 2, tmPct: 10_000 }) }] as const) {
    const { slide, list } = await slideWith({ presetClass: PresetClass.emph, id: 1, ...options })
    slide.presentation!.runAction(SlideAction.Unnamed, () => {
      const { timing } = slide.props
      if (!(timing instanceof CSlideTiming)) return
      const changed = changeEffects(timing, new Set(timing.effects.map(numberOf)), effect => {
        // Without options, `slideWith` aims the effect at the star, so it is moved to the list
        // here. The other two cases already apply to the list, and a new target would lose their
        // line.
        const aimed = 'text' in options || 'iterate' in options ? effect : changeTargets(effect, () => wholeOf(list))
        return changeProps(aimed, props => {
          props.childTnLst = props.childTnLst?.slice(0, 1).map(child => {
            // The node and its behaviour are copied before the attribute changes, so the timing in
            // use is not modified. Only the first child is kept, which leaves the text colour as
            // the one thing that the effect animates.
            const [changedChild, behaviour] = [child.copy(), child.cBhvr?.copy()]
            if (behaviour) behaviour.attrNameLst = ['style.color']
            changedChild.cBhvr = behaviour
            return changedChild
          })
        })
      })
      pageFields.timing.set(slide, changed.timing)
    })
    const { player, shown } = play(slide)
    const orange = [0xed, 0x7d, 0x31]
    const before = countColor(shown(), orange)
    player.toEnd()
    expect([before, countColor(shown(), orange) > 20]).toEqual([0, true])
  }
})

test('a mask covers a shape as a whole, even if lines in it have effects of their own', async () => {
  const wipe = { id: 22, subtype: 8, whole: true }
  const alone = play((await slideWith(wipe)).slide)
  const withLines = play((await slideWith(wipe, { presetClass: PresetClass.emph, id: 8, text: [1, 1] })).slide)
  // Only the first step is played. The effect on the line waits for a press of its own, so halfway
  // through the wipe both slides must look the same.
  for (const { player } of [alone, withLines]) player.next()
  time += 250
  expect(differences(withLines.shown(), alone.shown())).toBe(0)
})

test('words and letters appear one after the other', async () => {
  for (const type of [1, 2] as const) {
    const { slide, still, without } = await slideWith({ iterate: new CIterate({ type, tmPct: 10_000 }) })
    const { player, shown } = play(slide)
    expect(differences(shown(), without(1))).toBe(0)
    player.next()
    // The first words or letters are visible, but the last ones are not.
    time += 500
    const half = shown()
    // After 500 ms the picture must differ both from the full slide and from the slide without the
    // list. This rules out a list that appears at once, and one that has not begun.
    expect([differences(half, still) > 0, differences(half, without(1)) > 0, player.isFinished]).toEqual([
      true,
      true,
      false,
    ])
    time += 5000
    expect(differences(shown(), still)).toBe(0)
  }
})

test('an effect that follows another one waits for its last word or letter', async () => {
  for (const type of [1, 2] as const) {
    const { slide } = await slideWith({ iterate: new CIterate({ type, tmPct: 10_000 }) }, { start: 'afterPrevious' })
    const { player } = play(slide)
    player.next()
    time += 20_000
    expect(player.isFinished).toBe(true)
    // Goes down from the root through the first step to its groups, and takes the effect in each
    // of them.
    const [first, second] = player.run.root.children[0]!.children[0]!.children.map(group => group.children[0]!)
    // The same preset on a whole drawing is at half opacity after 250 ms, so it takes 500 ms. An
    // end beyond 500 therefore includes the delay of the later words or letters, and the next
    // effect must begin exactly there.
    expect([first!.end > 500, second!.begin]).toEqual([true, first!.end])
  }
})

test('a chart that is shown as a whole does not appear again for each of its series', async () => {
  const { slide } = await slideWith()
  const chart = createPicture('', 60, 40)
  const addition = { selected: new Set<number>(), drawings: [chart.id] }
  slide.presentation!.runAction(SlideAction.Unnamed, () => {
    addDrawing(slide, chart)
    const fade = { presetClass: PresetClass.entr, id: 10, subtype: 0 }
    const { timing } = addPresetEffects(addPresetEffects(undefined, fade, addition).timing, fade, addition)
    // Both fades get the same group, which makes the second one a part of the same build rather
    // than a new appearance.
    const inOneGroup = changeEffects(timing!, new Set(timing!.effects.map(numberOf)), effect =>
      changeProps(effect, props => (props.grpId = 0)),
    )
    pageFields.timing.set(slide, inOneGroup.timing)
  })
  const { player } = play(slide)
  // The first press leads to an opacity of 0.5 after 250 ms, and to 1 after another 500 ms. The
  // second press comes then, and 250 ms later the opacity must still be 1. It would be 0.5 again
  // if the drawing faded in twice.
  const opacities = [250, 500, 250].map(passed => {
    if (passed === 250) player.next()
    time += passed
    return player.stateOf(chart)!.opacity
  })
  expect(opacities).toEqual([expect.closeTo(0.5), 1, 1])
})

test('a drawing that appears and disappears several times is visible when it should be', async () => {
  const exit = { presetClass: PresetClass.exit }
  const { slide, star } = await slideWith({}, exit, {}, exit)
  const { player } = play(slide)
  const seen = [player.stateOf(star)!.isVisible]
  const during: number[] = []
  // Each step is read twice: at 250 ms for the opacity halfway, and at 500 ms for the visibility
  // at its end.
  while (player.next()) {
    time += 250
    during.push(player.stateOf(star)!.opacity)
    time += 250
    seen.push(player.stateOf(star)!.isVisible)
  }
  expect(seen).toEqual([false, true, false, true, false])
  expect(during).toEqual([0.5, 0.5, 0.5, 0.5].map(value => expect.closeTo(value)))
  // Back from the next slide, and through all steps.
  const { player: again } = play(slide)
  again.toEnd({ withPresses: false })
  // Reads the state before each step back. Four steps have five states, so the last call of `back`
  // happens at the start, where its result does not matter.
  const seenAgain = seen.map(() => {
    const { isVisible } = again.stateOf(star)!
    again.back()
    return isVisible
  })
  expect(seenAgain).toEqual(seen.toReversed())
})

test.each([
  ['after its effect', MasterRelation.sameClick, [false, false, false]],
  ['with the next step', MasterRelation.nextClick, [false, true, false]],
])('a drawing can be hidden %s', async (_name, masterRel, expected) => {
  const { slide, star } = await slideWith({}, { text: [0, 0] })
  const hide = new CSetAnimation({
    cBhvr: new CCommonBehavior({
      cTn: new CTimeNodeProps({ dur: '1', masterRel, afterEffect: true }),
      tgtEl: new CTargetElement({ spTgt: wholeOf(star) }),
      attrNameLst: ['style.visibility'],
    }),
    to: new CAnimVariant({ strVal: 'hidden' }),
  })
  follow(slide, hide)
  const { player } = play(slide)
  const seen = [player.stateOf(star)!.isVisible]
  while (player.next()) {
    time += 250
    // During the first step the star is visible with either relation, as it has only begun to
    // appear. During the second it is already gone: hidden at the end of the first step, or
    // together with the start of the second.
    expect(player.stateOf(star)!.isVisible).toBe(seen.length === 1)
    time += 1000
    seen.push(player.stateOf(star)!.isVisible)
  }
  expect(seen).toEqual(expected)
  // Leads back to the state after the first step, where the star is visible only if hiding it
  // belongs to the next click.
  player.back()
  expect(player.stateOf(star)!.isVisible).toBe(expected[1])
})

test('a line of a list can be dimmed when the next one appears', async () => {
  const { slide, list } = await slideWith({ text: [0, 0] }, { text: [1, 1] })
  // The dimming is attached to the first effect and aims at the same line, but its relation delays
  // it until the next click.
  const txEl = new CTextTarget({ kind: TextRangeKind.pRg, st: 0, end: 0 })
  const dim = new CColorAnimation({
    cBhvr: new CCommonBehavior({
      cTn: new CTimeNodeProps({ dur: '1', masterRel: MasterRelation.nextClick, afterEffect: true }),
      tgtEl: new CTargetElement({ spTgt: new CShapeTarget({ spid: list.id, txEl }) }),
      attrNameLst: ['ppt_c'],
    }),
    to: rgbColor(200, 0, 0),
  })
  follow(slide, dim)
  const { player, shown } = play(slide)
  const red = [shown()]
  while (player.next()) {
    time += 1000
    red.push(shown())
  }
  // The pictures show the start, the first line, and both lines. Red letters may only be found in
  // the last one, when the second line has appeared.
  expect(red.map(picture => countColor(picture, [200, 0, 0]) > 20)).toEqual([false, false, true])
})

test('a hidden drawing stays hidden during its effects', async () => {
  const { slide, list } = await slideWith({ text: [0, 0] })
  slide.presentation!.runAction(SlideAction.Unnamed, () => {
    nonVisualFields.cNvPr.set(list, Object.assign(list.props.nonVisual.cNvPr.copy(), { hidden: true }))
  })
  // The picture from `slideWith` was painted before the list was hidden, so the one to compare
  // with is made again here.
  const still = paint(slide, graphics => drawSlidePage(graphics, slide, { isForShow: true }))
  const { player, shown } = play(slide)
  player.toEnd()
  expect(differences(shown(), still)).toBe(0)
})

test('frames are only requested while something moves', async () => {
  const { slide, star } = await slideWith({}, { start: 'afterPrevious' })
  const { player, changes } = play(slide)
  const runFrame = (): boolean => {
    const run = frame
    // Cleared before the callback runs, so that a request made inside it is kept for the next
    // call. The result tells whether a frame was pending at all.
    frame = undefined
    time += 100
    run?.(time)
    return run !== undefined
  }
  // Starting the player may take a few frames, but with nothing in motion they must run out within
  // five.
  for (let i = 0; i < 5 && runFrame(); i++);
  expect(frame).toBeUndefined()
  player.next()
  const before = changes()
  let count = 0
  while (runFrame()) count++
  // Two effects of 500 ms, one after the other, take 1000 ms, or 10 frames of 100 ms. Up to 13 are
  // accepted, which leaves room for frames at the start and the end.
  expect(count).toBeGreaterThan(9)
  expect(count).toBeLessThan(14)
  expect(changes() - before).toBeGreaterThanOrEqual(10)
  player.pause()
  player.back()
  time += 5000
  // After the step back on a paused player, the passing time must neither show the star nor
  // request a frame.
  expect([player.stateOf(star)!.isVisible, frame]).toEqual([false, undefined])
})

test('if there is no memory for pictures, everything that does not move is still drawn', async () => {
  const { slide, still } = await slideWith({}, { text: [0, 0] })
  const { player, shown } = play(slide)
  player.toEnd()
  const { createCanvas: create } = platform
  // Canvases can still be created, but give no context, as happens when memory runs out. `paint`
  // is not affected, because it calls the imported `createCanvas` directly for the page.
  platform.createCanvas = () => Object.assign(create(1, 1), { getContext: () => null })
  const painted = shown()
  platform.createCanvas = create
  expect(differences(painted, still)).toBe(0)
})

test('preparing a step creates all of its pictures and changes nothing else', async () => {
  const letters = new CIterate({ type: 2, tmPct: 10_000 })
  const effects = [{ id: 2 }, { iterate: letters }, { presetClass: PresetClass.emph, id: 1 }, { id: 21 }]
  const { slide } = await slideWith(...effects)
  const [prepared, other] = [play(slide), play(slide)]
  const media: unknown[] = []
  prepared.player.playMedia = played => media.push(played)
  const { createCanvas: create } = platform
  let count = 0
  // One more round than there are effects, so that preparing is also tested when no step is left.
  for (const _ of [...effects, 'the last step']) {
    expect(differences(prepared.shown(), other.shown())).toBe(0)
    // The work is done while iterating, so the loop has to run to the end although it needs none
    // of the values. A second pass must then find nothing left to prepare.
    for (const _look of prepared.player.prepare());
    expect([...prepared.player.prepare()]).toEqual([])
    expect(differences(prepared.shown(), other.shown())).toBe(0)
    expect(prepared.player.next()).toBe(other.player.next())
    time += 350
    count = 0
    // Counts the canvases created while the step is in motion, 350 ms after it began. The function
    // is put back before the other player paints, since that one was not prepared and may create
    // its own.
    platform.createCanvas = (...size) => {
      count++
      return create(...size)
    }
    const shown = prepared.shown()
    platform.createCanvas = create
    expect(count).toBe(0)
    expect(differences(shown, other.shown())).toBe(0)
    time += 5000
  }
  expect([prepared.player.isFinished, media]).toEqual([true, []])
})

test('effects that have ended keep no memory for their masks', async () => {
  const wipes = [{ id: 22, whole: true }, { id: 22 }]
  const { slide } = await slideWith(...wipes)
  const { createCanvas: create } = platform
  const canvases: HTMLCanvasElement[] = []
  // `push` returns the new length, so the index before it is that of the canvas just added. The
  // player gets the very object that is recorded, and its width can be read later.
  platform.createCanvas = (...size) => canvases[canvases.push(create(...size)) - 1]!
  const { player, shown } = play(slide)
  const counts: number[] = []
  for (let step = 0; step <= wipes.length; step++) {
    shown()
    for (const _look of player.prepare());
    // A canvas that was shrunk to a width of 1 or less counts as released, although the array
    // still holds it.
    counts.push(canvases.filter(({ width }) => width > 1).length)
    player.next()
    time += 5000
  }
  platform.createCanvas = create
  // There are canvases for the title with the background and for each drawing. The mask of the next step needs another
  // one.
  expect(counts).toEqual([3, 4, 3])
})

test('changes of the slide are shown immediately, also in drawings that move', async () => {
  const { slide, star, list } = await slideWith({}, { text: [0, 0] })
  const { player, shown } = play(slide)
  player.toEnd()
  const before = shown()
  slide.presentation!.runAction(SlideAction.Unnamed, () => {
    transformFields.offX.set(star, 150)
    write(list, 'More')
  })
  // Tells the player about the edit before the next painting. All effects have ended by now, so
  // its picture must equal the slide painted afresh.
  player.renew()
  const still = paint(slide, graphics => drawSlidePage(graphics, slide, { isForShow: true }))
  // The second value makes sure that the edit is visible at all. Otherwise the first comparison
  // would also succeed with an outdated picture.
  expect([differences(shown(), still), differences(before, still) > 0]).toEqual([0, true])
})
