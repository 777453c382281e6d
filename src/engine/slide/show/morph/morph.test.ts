/*
 * Checks the morph transition at three levels: which drawings are paired, how a frame between two
 * others is computed, and what whole frames look like. `place` puts shapes on the slides of a test
 * editor. For the last level, `paint` turns a drawing function into pixels and `difference`
 * reduces two such results to one number, so that morph frames can be compared with the ordinary
 * slide pictures.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { objectRegistry } from '../../../common/base/object-registry'
import { resetEngine } from '../../../common/base/reset-engine'
import { solidFillFromRgb } from '../../../common/drawing/format/fills'
import { nonVisualFields, shapeFields, transformFields } from '../../../common/drawing/objects/drawing-props'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import type { Point } from '../../../common/graphics/matrix-2d'
import { editorWithSlides, write } from '../../editor/slides.test-model'
import type { Slide } from '../../model/slide'
import { addDrawing } from '../../model/slide-page'
import { transitionOptions } from '../../model/slide-transition'
import { ShownSlide } from '../slide-images'
import { MorphTransition } from './morph-transition'
import { pairDrawings } from './object-matching'
import { frameBetween, type Frame } from './object-state'

// The object registry is shared by all tests, so each one starts from a reset engine.
beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/**
 * Without a name, the preset serves as one, so two unnamed rectangles have the same name. The
 * height is always 30.
 */
type Look = readonly [preset: string, x: number, y: number, width: number, name?: string]

interface PlacedLook {
  readonly color?: readonly [red: number, green: number, blue: number]
  readonly text?: string
  readonly turn?: number
}

function place(slide: Slide, [preset, x, y, width, name = preset]: Look, options: PlacedLook = {}): Shape {
  const { color = [0, 0, 0], text = '', turn = 0 } = options
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const shape = createShape(preset, { x, y, width, height: 30 }, { theme: slide.theme })
      addDrawing(slide, shape)
      // The name is changed on a copy, which is then set through the field.
      const common = shape.props.nonVisual.cNvPr.copy()
      common.name = name
      nonVisualFields.cNvPr.set(shape, common)
      shapeFields.fill.set(shape, solidFillFromRgb(...color))
      transformFields.rot.set(shape, turn)
      if (text !== '') write(shape, text)
      return shape
    }),
  )
}

// The expected text has one character for each drawing of the second slide: the index of its
// partner on the first, or '-' for none. '-0-' means that only the second of three drawings has a
// partner, the first one of the old slide.
test.each<[string, Look[], Look[], string]>([
  [
    'the nearest one of several',
    [['rect', 0, 0, 30]],
    [
      ['rect', 90, 0, 30],
      ['rect', 20, 0, 30],
      ['rect', 60, 0, 30],
    ],
    '-0-',
  ],
  [
    'the same name before the nearest place',
    [['rect', 0, 0, 30, 'a']],
    [
      ['rect', 1, 0, 30, 'b'],
      ['rect', 90, 0, 30, 'a'],
    ],
    '-0',
  ],
  [
    'different shapes only with the same "!!" name',
    [['rect', 0, 0, 30, '!!a']],
    [
      ['rect', 0, 0, 30],
      ['ellipse', 90, 0, 30, '!!a'],
    ],
    '-0',
  ],
  ['never two different "!!" names', [['rect', 0, 0, 30, '!!a']], [['rect', 0, 0, 30, '!!b']], '-'],
  [
    'a drawing that loses its partner gets the one that is left',
    [
      ['rect', 50, 0, 30],
      ['rect', 92, 0, 30],
    ],
    [
      ['rect', 0, 0, 30],
      ['rect', 90, 0, 30],
    ],
    '01',
  ],
])('a morph pairs the drawings of both slides: %s', async (_name, before, after, expected) => {
  const { slides } = (await editorWithSlides([], [])).presentation
  const [from, to] = [before, after].map((looks, i) => looks.map(look => place(slides[i]!, look)))
  // `MorphTransition` also lays out its slides before it pairs their drawings.
  for (const slide of slides) slide.layOut()
  const pairs = pairDrawings(from!, to!)
  // In the last case, the old rectangle at 50 is nearer to the new one at 90 than to that at 0,
  // but the old one at 92 is nearer still. So 50 goes with 0 and 92 with 90, which gives '01'. A
  // drawing without partner yields -1 from `indexOf`.
  expect(
    to!
      .map(shape => from!.indexOf(pairs.get(shape) as Shape))
      .join('')
      .replaceAll('-1', '-'),
  ).toBe(expected)
})

test('a word keeps its place on a shape that turns', () => {
  const flat = { width: 10, height: 10, isMirrored: false }
  const word = (angle: number, middle: Point): Frame => ({
    ...flat,
    angle,
    middle,
    carrier: { ...flat, angle, middle: { x: 100, y: 100 } },
  })
  // The word is 20 from the middle of its carrier, first to the right and then below. On a
  // straight line it would be at (110, 110) halfway, only about 14 away. Turning with the carrier
  // keeps the 20.
  const { middle, angle } = frameBetween(word(0, { x: 120, y: 100 }), word(Math.PI / 2, { x: 100, y: 120 }), 0.5)
  expect([Math.hypot(middle.x - 100, middle.y - 100), angle]).toEqual([expect.closeTo(20), Math.PI / 4])
})

/**
 * The offset from the corner makes the test notice a drawing that ignores the place of `rect`. The
 * canvas of 520 by 390 has room for its far corner at (512, 384).
 */
const rect = { x: 4, y: 3, width: 508, height: 381 }

function paint(draw: (context: CanvasRenderingContext2D) => void): Uint8ClampedArray {
  const context = createCanvas(520, 390).getContext('2d') as unknown as CanvasRenderingContext2D
  draw(context)
  return context.getImageData(rect.x, rect.y, rect.width, rect.height).data
}

/**
 * Mean difference per channel value, from 0 to 255, with alpha included.
 */
const difference = (one: Uint8ClampedArray, other: Uint8ClampedArray): number =>
  one.reduce((sum, value, i) => sum + Math.abs(value - other[i]!), 0) / one.length

test.each(['byObject', 'byWord', 'byCharacter'] as const)(
  'a morph begins with one slide and ends with the next: %s',
  async option => {
    const { slides } = (await editorWithSlides(['Gardens', 'One two'], ['Gardens', 'two three'])).presentation
    // Both rectangles are named 'rect', so they are partners although place, size, colour and turn
    // differ.
    place(slides[0]!, ['rect', 20, 100, 40], { color: [255, 0, 0], text: 'Same' })
    place(slides[1]!, ['rect', 160, 140, 60], { color: [0, 0, 255], text: 'Same', turn: 1 })
    // The star is on the first slide only and has to fade out.
    place(slides[0]!, ['star5', 200, 20, 30], { color: [0, 255, 0] })
    for (const slide of slides) {
      // A hidden shape on both slides has to be treated alike by the morph and the slide pictures.
      const shape = place(slide, ['ellipse', 20, 20, 90], { text: 'Hidden' })
      const common = Object.assign(shape.props.nonVisual.cNvPr.copy(), { hidden: true })
      runWithoutHistory(() => nonVisualFields.cNvPr.set(shape, common))
    }
    // An error reported by a slide is thrown again, so that the test fails.
    const failed = (cause: unknown): never => {
      throw cause
    }
    const [before, after] = slides.map(slide => new ShownSlide(slide, { isAnimated: true, changed() {}, failed }))
    const morph = new MorphTransition(before!, after!, transitionOptions[option])
    const frame = (progress: number) => paint(context => morph.draw(context, rect, progress))
    const [start, halfway, end] = [frame(0), frame(0.5), frame(1)]
    // Drawn at the corner of `rect`, the pictures cover the same pixels that `paint` reads for the
    // morph.
    const pictures = [before!, after!].map(shown =>
      paint(context => context.drawImage(shown.pictureFor(rect), rect.x, rect.y)),
    )
    // The edges are a little softer than in the slide pictures.
    expect(difference(start, pictures[0]!)).toBeLessThan(0.5)
    expect(difference(end, pictures[1]!)).toBeLessThan(0.5)
    // A morph that merely kept showing the first slide would pass the check at the start but not
    // this one.
    expect(difference(halfway, pictures[0]!)).toBeGreaterThan(2)
    // Near the middle between both places of the rectangle, (115, 135) mm, and outside its text. There are 2 pixels per
    // mm.
    const colorAt = (x: number, y: number) =>
      [0, 1, 2].map(channel => Math.round(halfway[4 * (2 * y * rect.width + 2 * x) + channel]! / 25.5) / 10)
    // Halfway from red to blue, each of the two has half its strength: about 127.5 / 25.5 = 5, so
    // 0.5.
    expect(colorAt(102, 130)).toEqual([0.5, 0, 0.5])
    // The middle of the star, at half opacity: green over white keeps the green channel full and
    // halves the others.
    expect(colorAt(215, 37)).toEqual([0.5, 1, 0.5])
    morph.free()
  },
)
