/*
 * Checks what a press on a slide of a show leads to, and how animation commands start media,
 * without running a show. Each test builds a small presentation, writes media, links or timing
 * into the model, and then calls the function under test directly. The player is reduced to the
 * fields that are read on the way. Outcomes are collected by callbacks in arrays, or seen in
 * whether `targetAt` returns an action.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { addToContent } from '../../word/text/containers/container-items'
import { CHyperlinkContainer } from '../../word/text/containers/hyperlink-container'
import { insertItems } from '../../word/text/containers/item-rows'
import { cursorPoint } from '../../word/text/cursor/cursor-point'
import { createTextRun } from '../../word/text/fields/field-result'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { AnimationPlayer } from '../animation/animation-player'
import { runMediaCommand } from '../animation/media-commands'
import { editorWithSlides } from '../editor/slides.test-model'
import { pageFields } from '../model/page-props'
import { SlideAction } from '../model/slide-dfh'
import { CCommandNode, CCommonBehavior } from '../model/timing/behaviours'
import { changeEffects } from '../model/timing/effect-edits'
import { addPresetEffects } from '../model/timing/preset-effects'
import { CShapeTarget, CTargetElement, CTextTarget } from '../model/timing/time-node-props'
import { PresetClass, TextRangeKind } from '../model/timing/timing-codes'
import { CVideoNode } from '../model/timing/time-nodes'
import { CSlideTiming, CTimingTree } from '../model/timing/timing-tree'
import { changeTargets } from '../model/timing/tree-walks'
import { targetAt } from './show-targets'
import type { SlideShowPlayer } from './slide-show-player'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/**
 * Turns the first drawing of a slide into a video by giving it media properties. The properties
 * are copied and set as a whole through the field, not changed in place.
 */
async function slideWithVideo() {
  const slide = (await editorWithSlides(['Film'])).presentation.slides[0]!
  const film = slide.drawings[0]!
  const media = { type: 8, fileName: 'a.mp4' }
  nonVisualFields.nvPr.set(film, film.props.nonVisual.nvPr.copy().setFromObject({ media }))
  return { slide, film }
}

test('animations can play a video from a given time, and pause or continue it, unless it is hidden', async () => {
  const { slide, film } = await slideWithVideo()
  const tgtEl = new CTargetElement({ spTgt: new CShapeTarget({ spid: film.id }) })
  const played: unknown[] = []
  // Runs one command on the film and records what reaches the play callback: the start time in ms
  // and whether it toggles.
  const run = (cmd: string): void => {
    const command = new CCommandNode({ cmd, cBhvr: new CCommonBehavior({ tgtEl }) })
    runMediaCommand(slide, command, ({ startTime }, isToggle) => played.push([startTime, isToggle]))
  }
  // `playFrom(2.5)` arrives as 2500 ms and `togglePause` as a toggle from 0. `stop` must not reach
  // the callback, so three commands leave two entries.
  for (const cmd of ['playFrom(2.5)', 'togglePause', 'stop']) run(cmd)
  // Hidden only now, so that the commands above still find a visible film. The next command would
  // otherwise add a third entry, `[1000, false]`.
  nonVisualFields.cNvPr.set(film, Object.assign(film.props.nonVisual.cNvPr.copy(), { hidden: true }))
  run('playFrom(1)')
  expect(played).toEqual([
    [2500, false],
    [0, true],
  ])
})

test('a link in a list can be pressed as soon as its line has appeared', async () => {
  const slide = (await editorWithSlides(['Title', 'One\nTwo'])).presentation.slides[0]!
  const list = slide.drawings[1] as Shape
  // The line break in 'One\nTwo' makes two paragraphs, and index 1 is 'Two'.
  const line = list.getParagraphs()[1]!
  slide.presentation!.runAction(SlideAction.Unnamed, () => {
    const link = new CHyperlinkContainer({ address: 'https://a.example' })
    addToContent(link, 0, [createTextRun('linked')])
    insertItems(line, 0, [link])
    const fade = { presetClass: PresetClass.entr, id: 10, subtype: 0 }
    const { timing, effects } = addPresetEffects(undefined, fade, { selected: new Set(), drawings: [list.id] })
    // Paragraph indexes count from 0 and include both ends, so 1 to 1 narrows the effect from the
    // whole list to 'Two'.
    const txEl = new CTextTarget({ kind: TextRangeKind.pRg, st: 1, end: 1 })
    const aimed = changeEffects(timing!, effects, effect =>
      changeTargets(effect, () => new CShapeTarget({ spid: list.id, txEl })),
    )
    pageFields.timing.set(slide, aimed.timing)
  })
  // Must come after the action above, which sets the timing that is read here.
  const playback = new AnimationPlayer(slide, slide.props.timing as CSlideTiming, () => {})
  const player = { current: { slide, playback, isAnimated: true } } as unknown as SlideShowPlayer
  // The link was inserted at index 0, so the start of the line is also the start of the link.
  const start = cursorPoint(line, { run: [...runsOf(line)][0]!, position: 0 })!
  const { transform } = list.textContent!
  // The cursor point is in the coordinates of the text, while `targetAt` expects mm on the slide.
  // The extra 1 mm moves the press off the edge of the link.
  const point = { x: transform!.mapX(start.x, start.y) + 1, y: transform!.mapY(start.x, start.y) + 1 }
  expect(targetAt(player, point)).toBeUndefined()
  // No time passes between this step and the next check, so the link must work while the line is
  // still fading in.
  playback.next()
  expect(targetAt(player, point)).toBeDefined()
})

test('a pressed video plays with the volume that its slide sets', async () => {
  const { slide, film } = await slideWithVideo()
  const spTgt = new CShapeTarget({ spid: film.id })
  const played = new CVideoNode({ mute: true, vol: 40_000, tgtEl: new CTargetElement({ spTgt }) })
  pageFields.timing.set(slide, new CSlideTiming(new CTimingTree({ tnLst: [played] })))
  // The bounds used for the press below come from the layout.
  slide.layOut()
  const raised: unknown[] = []
  // Without a playback, the checks for visibility and triggers are passed over. `raise` puts the
  // event name and its arguments into one flat list.
  const player = {
    current: { slide, isAnimated: true },
    canvas: { toScreen: (point: object) => point },
    page: { editor: { raise: (...event: unknown[]) => void raised.push(...event) } },
  } as unknown as SlideShowPlayer
  const { left, top } = film.bounds
  targetAt(player, { x: left + 5, y: top + 5 })?.()
  // A volume of 40,000 in the timing becomes 40 in the request. The last `true` means that a press
  // toggles.
  expect(raised).toEqual(['zyl_onMediaPlay', expect.objectContaining({ IsVideo: true, Mute: true, Volume: 40 }), true])
})
