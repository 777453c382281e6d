/*
 * Checks when the stay of a slide and a transition end, and how they report it. Fake timers also
 * drive `performance.now()`, so long times pass at once and the ends can be compared exactly. The
 * presentation is built with real timers, and the clock is replaced only afterwards.
 */
import { createCanvas } from '@napi-rs/canvas'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { editorWithSlides } from '../editor/slides.test-model'
import { c_oZylSlideTransitionTypes as types, CZylSlideTransition } from '../model/slide-transition'
import { ShownSlide } from './slide-images'
import { SlideStay } from './slide-stay'
import { TransitionPlayer } from './transitions/transition-player'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})
afterEach(() => void vi.useRealTimers())

test('a slide is shown for its own time, not counting pauses, and for at least 100 ms', () => {
  vi.useFakeTimers()
  const start = performance.now()
  const ends: number[] = []
  const stay = new SlideStay(() => void ends.push(performance.now() - start))
  stay.start(1000)
  vi.advanceTimersByTime(400)
  stay.pause()
  vi.advanceTimersByTime(5000)
  // 400 ms were used before the pause, so 600 are left: 400 + 5000 + 600 = 6000.
  stay.play()
  vi.advanceTimersByTime(5000)
  expect(ends).toEqual([6000])
  // The same object can be started again after it has ended. A time of 0 is raised to 100 ms, so
  // nothing happens at 99.
  stay.start(0)
  vi.advanceTimersByTime(99)
  expect(ends).toHaveLength(1)
  vi.advanceTimersByTime(1)
  expect(ends).toHaveLength(2)
})

test.each([
  ['after its duration', types.Push, 300, [[300, false]]],
  ['after its duration, for a morph without a previous slide', types.Morph, 300, [[300, false]]],
  ['after a minute at most', types.Fade, 1e9, [[60_000, false]]],
])('a transition ends %s', async (_name, type, duration, expected) => {
  const { slides } = (await editorWithSlides(['A'])).presentation
  const after = new ShownSlide(slides[0]!, { isAnimated: true, changed() {}, failed() {} })
  const canvas = createCanvas(80, 60) as unknown as HTMLCanvasElement
  const player = new TransitionPlayer({ canvas, slide: { x: 0, y: 0, width: 80, height: 60 } })
  vi.useFakeTimers()
  const start = performance.now()
  const ends: (readonly [time: number, isAborted: boolean])[] = []
  const transition = new CZylSlideTransition({ type, duration })
  // Rounding down to 100 ms hides the distance between frames: an end in the frame at 320 ms
  // counts as 300.
  player.start({ transition, before: undefined, after }, isAborted => {
    // Frames are 40 ms apart in this test.
    ends.push([Math.floor((performance.now() - start) / 100) * 100, isAborted])
  })
  // Goes well beyond the limit of 60,000 ms, so that even the duration of 1e9 has ended.
  vi.advanceTimersByTime(100_000)
  expect([ends, player.IsPlaying]).toEqual([expected, false])
  // No time passes in this second run. Its only end comes from `finish(true)`, which must call the
  // callback at once and report the transition as aborted.
  player.start({ transition, before: undefined, after }, isAborted => void ends.push([0, isAborted]))
  player.finish(true)
  expect(ends.at(-1)).toEqual([0, true])
})

test('a morph that fails reports the error and still ends', async () => {
  const { slides } = (await editorWithSlides(['A'], ['B'])).presentation
  const failures: unknown[] = []
  const [before, after] = slides.map(
    slide => new ShownSlide(slide, { isAnimated: true, changed() {}, failed: cause => void failures.push(cause) }),
  )
  const canvas = createCanvas(80, 60) as unknown as HTMLCanvasElement
  const player = new TransitionPlayer({ canvas, slide: { x: 0, y: 0, width: 80, height: 60 } })
  vi.useFakeTimers()
  // Draws the picture of the previous slide in advance. The drawing that fails below belongs to
  // the other slide.
  before!.pictureFor({ x: 0, y: 0, width: 80, height: 60 })
  slides[1]!.drawings[0]!.draw = () => {
    throw new Error('Damaged')
  }
  let hasEnded = false
  const transition = new CZylSlideTransition({ type: types.Morph, duration: 300 })
  player.start({ transition, before, after: after! }, () => (hasEnded = true))
  // Leaves 100 ms beyond the duration for the last frame.
  vi.advanceTimersByTime(400)
  // The number of failures is left open, since more than one frame may report the error.
  expect([hasEnded, failures.length > 0]).toEqual([true, true])
})
