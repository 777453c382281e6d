import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import { runMediaCommand } from '../animation/media-commands'
import { editorWithSlides } from '../editor/slides.test-model'
import { pageFields } from '../model/page-props'
import { CCommandNode, CCommonBehavior } from '../model/timing/behaviours'
import { CShapeTarget, CTargetElement } from '../model/timing/time-node-props'
import { CVideoNode } from '../model/timing/time-nodes'
import { CSlideTiming, CTimingTree } from '../model/timing/timing-tree'
import { targetAt } from './show-targets'
import type { SlideShowPlayer } from './slide-show-player'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

async function slideWithVideo() {
  const slide = (await editorWithSlides(['Film'])).presentation.slides[0]!
  const film = slide.drawings[0]!
  const media = { type: 8, fileName: 'a.mp4' }
  nonVisualFields.nvPr.set(film, film.props.nonVisual.nvPr.copy().setFromObject({ media }))
  return { slide, film }
}

test('animations can play a video from a given time, and pause or continue it', async () => {
  const { slide, film } = await slideWithVideo()
  const tgtEl = new CTargetElement({ spTgt: new CShapeTarget({ spid: film.id }) })
  const played: unknown[] = []
  for (const cmd of ['playFrom(2.5)', 'togglePause', 'stop']) {
    const command = new CCommandNode({ cmd, cBhvr: new CCommonBehavior({ tgtEl }) })
    runMediaCommand(slide, command, ({ startTime }, isToggle) => played.push([startTime, isToggle]))
  }
  expect(played).toEqual([
    [2500, false],
    [0, true],
  ])
})

test('a pressed video plays with the volume that its slide sets', async () => {
  const { slide, film } = await slideWithVideo()
  const spTgt = new CShapeTarget({ spid: film.id })
  const played = new CVideoNode({ mute: true, vol: 40_000, tgtEl: new CTargetElement({ spTgt }) })
  pageFields.timing.set(slide, new CSlideTiming(new CTimingTree({ tnLst: [played] })))
  slide.layOut()
  const raised: unknown[] = []
  const player = {
    ...{ current: { slide, isAnimated: true }, canvas: { toScreen: (place: object) => place } },
    page: { editor: { raise: (...event: unknown[]) => void raised.push(...event) } },
  } as unknown as SlideShowPlayer
  const { left, top } = film.bounds
  targetAt(player, { x: left + 5, y: top + 5 })?.()
  expect(raised).toEqual(['zyl_onMediaPlay', expect.objectContaining({ IsVideo: true, Mute: true, Volume: 40 }), true])
})
