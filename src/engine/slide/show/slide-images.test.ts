/*
 * Checks the pictures that `ShownSlide` keeps, the choice of slides for a show, and the pen
 * strokes in transitions. Pictures are compared by the color of a single pixel in their middle.
 * The function that creates playbacks is shared by the whole module, so it is replaced before each
 * test and put back at the end. The first test registers its own playback, whose color tells which
 * animation state was drawn.
 */
import { createCanvas } from '@napi-rs/canvas'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { shapeFields } from '../../common/drawing/objects/drawing-props'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { editorWithSlides } from '../editor/slides.test-model'
import { Slide } from '../model/slide'
import { addDrawing } from '../model/slide-page'
import { c_oZylSlideTransitionTypes as types, CZylSlideTransition } from '../model/slide-transition'
import { CShownSlides, CShowPr, CSlideRange } from '../model/show-properties'
import { pageFields } from '../model/page-props'
import { presentationFields } from '../model/presentation-props'
import { ShownSlide } from './slide-images'
import { createSlidePlayback, registerSlidePlayback, type SlidePlayback } from './slide-playback'
import { slidesOfShow } from './show-steps'
import { TransitionPlayer } from './transitions/transition-player'

/**
 * Read while the module loads, before `beforeEach` replaces it. The import itself would later give
 * the replacement.
 */
const registered = createSlidePlayback
afterAll(() => registerSlidePlayback(registered))

beforeEach(() => {
  resetEngine()
  installTestFonts()
  registerSlidePlayback(() => undefined)
})

const rect = { x: 0, y: 0, width: 80, height: 60 }

/**
 * Asks for the picture each time, so a second call also shows whether the picture is reused.
 */
function colorOf(shown: ShownSlide): readonly number[] {
  return [...shown.pictureFor(rect).getContext('2d')!.getImageData(40, 30, 1, 1).data]
}

test('a slide picture shows the current animation state, is redrawn only after a change, and is white after an error', async () => {
  const { slides } = (await editorWithSlides(['A'])).presentation
  // `step` is the animation state shared by all playbacks of this test, and `drawn` counts how
  // often one of them has drawn.
  let [step, drawn] = [0, 0]
  let changed = (): void => {}
  registerSlidePlayback((_slide, change) => {
    changed = change
    const playback: Partial<SlidePlayback> = {
      draw(graphics) {
        drawn++
        // The blue value shows the state: 0 at the start, 100 at the end.
        graphics.setBrushColor(0, 0, 100 * step, 255)
        graphics.fillRect(0, 0, 300, 300)
        // Thrown after the fill, so the picture is white only if what was already drawn is
        // removed.
        if (step === 2) throw new Error('It is broken')
      },
      // The constructor of `ShownSlide` calls this when animations are off.
      toEnd: () => void (step = 1),
      stop() {},
    }
    return playback as SlidePlayback
  })
  const failures: unknown[] = []
  const options = { changed() {}, failed: (cause: unknown) => void failures.push(cause) }
  const shown = new ShownSlide(slides[0]!, { ...options, isAnimated: true })
  // The elements are evaluated in order, so `drawn` is read after both pictures. It is 1 because
  // the second call reuses the first picture.
  expect([colorOf(shown), colorOf(shown), drawn]).toEqual([[0, 0, 0, 255], [0, 0, 0, 255], 1])
  // Without animations, a slide is shown as it is at their end.
  expect(colorOf(new ShownSlide(slides[0]!, { ...options, isAnimated: false }))).toEqual([0, 0, 100, 255])
  step = 2
  changed()
  // A new `ShownSlide` has no picture yet, so it draws in state 2 and fails.
  expect(colorOf(new ShownSlide(slides[0]!, { ...options, isAnimated: true }))).toEqual([255, 255, 255, 255])
  expect(failures).toHaveLength(1)
})

test('a show skips hidden slides and those outside its range, unless they are requested', async () => {
  const { presentation } = await editorWithSlides(['1'], ['2'], ['3'], ['4'], ['5'])
  const { slides } = presentation
  // Returns slide numbers counted from 1. Missing slides are dropped, because indexing an array
  // may give undefined.
  const numbers = (...requestedSlides: readonly (Slide | undefined)[]) =>
    slidesOfShow(presentation, new Set(requestedSlides.filter(slide => slide !== undefined))).map(
      ({ index }) => index + 1,
    )
  pageFields.show.set(slides[2]!, false)
  expect(numbers()).toEqual([1, 2, 4, 5])
  // The range counts from 1 and includes both ends. Slides 2 to 4 without the hidden 3 leave 2 and
  // 4.
  const range = new CSlideRange({ start: 2, end: 4 })
  presentationFields.showPr.set(presentation, new CShowPr({ show: new CShownSlides({ range }) }))
  // Requesting the hidden slide 3 and slide 5, which is outside the range, adds both in their
  // usual order.
  expect([numbers(), numbers(slides[2], slides[4])]).toEqual([
    [2, 4],
    [2, 3, 4, 5],
  ])
})

test.each([
  ['push', types.Push],
  ['morph', types.Morph],
])('pen strokes disappear with their slide in a transition: %s', async (_name, type) => {
  const { presentation } = await editorWithSlides(['A'], ['B'])
  const [slide, next] = presentation.slides
  // The strokes are a page of their own. One red rectangle as large as the slide makes sure that
  // the middle pixel is covered.
  const page = runWithoutHistory(() => {
    const ink = new Slide()
    const stroke = createShape('rect', { x: 0, y: 0, ...presentation.size }, { theme: slide!.theme })
    shapeFields.fill.set(stroke, solidFillFromRgb(200, 0, 0))
    addDrawing(ink, stroke)
    return ink
  })
  const options = { isAnimated: true, changed() {}, failed() {} }
  const before = new ShownSlide(slide!, { ...options, getInk: () => page })
  const after = new ShownSlide(next!, options)
  const canvas = createCanvas(80, 60) as unknown as HTMLCanvasElement
  const player = new TransitionPlayer({ canvas, slide: rect })
  vi.useFakeTimers()
  player.start({ transition: new CZylSlideTransition({ type, duration: 1000 }), before, after }, () => {})
  // After a tenth of the duration, the old slide must still dominate the middle.
  vi.advanceTimersByTime(100)
  const [red, green] = canvas.getContext('2d')!.getImageData(40, 30, 1, 1).data
  player.finish(true)
  vi.useRealTimers()
  // Pure stroke color gives a difference of 200 and a white slide gives 0, so 150 allows for some
  // blending but not for missing strokes.
  expect(red! - green!).toBeGreaterThan(150)
  // Without a transition the strokes aren't part of the picture, so they can be erased.
  expect(colorOf(before)).toEqual([255, 255, 255, 255])
})
