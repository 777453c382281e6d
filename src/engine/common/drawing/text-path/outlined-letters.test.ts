/*
 * Draws the word HHHH on a canvas with different fills and outlines and judges the result by its
 * pixels. The import of `./outlined-letters` brings in no names: it is there because loading that
 * module registers the letter painter under test. Each test passes text properties to `paint`,
 * which lays out and draws a paragraph and returns the pixels that aren't white. The tests then
 * compare the number, the places or the colours of these pixels, so they need no stored picture.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { drawParagraphPart } from '../../../word/text/drawing/draw-paragraph'
import { layOut } from '../../../word/text/layout/layout.test-model'
import { TestContainer } from '../../../word/text/paragraph/container.test-model'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { textParagraph } from '../../../word/text/paragraph/paragraph.test-model'
import { CReviewInfo, ReviewType } from '../../../word/text/props/review-info'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps } from '../../../word/text/props/run-props'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { Matrix2D } from '../../graphics/matrix-2d'
import { rgbColor } from '../format/colors'
import { CFillSpec, CGradientFillSpec, CGradientStop, CLinearShade, noFill, solidFillFromRgb } from '../format/fills'
import { CLineSpec } from '../format/lines'
import './outlined-letters'

beforeEach(() => installTestFonts())

/**
 * The page has 400 pixels for 100 mm, which makes 4 pixels per mm.
 */
const width = 400
const height = 400
const size = 100

interface Painted {
  readonly x: number
  readonly y: number
  /** Red, green and blue, from 0 to 255. */
  readonly color: readonly number[]
}

/**
 * Draws letters on a white page, optionally turned by 90° around its centre, and returns the pixels that they cover.
 */
function paint(look: Partial<CRunProps>, { isTurned = false, review = undefined as CReviewInfo | undefined } = {}) {
  const paragraph = textParagraph('HHHH', { parent: new TestContainer() })
  for (const run of runsOf(paragraph)) {
    // `look` is spread last, so a test can also replace the font or its size.
    run.pr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 60, ...look }).share()
    if (review) run.reviewInfo = review
  }
  const context = createCanvas(width, height).getContext('2d') as unknown as CanvasRenderingContext2D
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  const renderer = new CanvasGraphics(context, { width, height, widthMm: size, heightMm: size })
  // Maps (x, y) to (100 - y, x): the point (10, 20) lands at (80, 10), so the text runs down the
  // page.
  if (isTurned) renderer.setTransformMatrix(new Matrix2D(0, 1, -1, 0, size, 0))
  drawParagraphPart(layOut(paragraph), 0, renderer)
  const { data } = context.getImageData(0, 0, width, height)
  const painted: Painted[] = []
  // Each pixel takes four bytes. For example, i = 1604 is pixel 401, which is x = 1 in row y = 1.
  for (let i = 0; i < data.length; i += 4) {
    const color = [...data.slice(i, i + 3)]
    // The limit of 250 leaves out pixels at the edges of letters that are almost white.
    if (color.some(part => part < 250)) painted.push({ x: (i / 4) % width, y: Math.floor(i / 4 / width), color })
  }
  return painted
}

/**
 * A width of 12,700 EMU is one point, or about 1.4 pixels here.
 */
const line = new CLineSpec({ w: 12_700, fill: solidFillFromRgb(0, 0, 255) })
const white = solidFillFromRgb(255, 255, 255)
/**
 * A mix of blue and white keeps its full share of blue, so smoothed edges count as blue too. Black
 * and grey pixels don't.
 */
const isBlue = ({ color }: Painted): boolean => color[2]! > 200 && color[0]! < 250

test('letters with a white fill or no fill show their outline', () => {
  const plain = paint({ TextFill: solidFillFromRgb(0, 0, 0) })
  for (const TextFill of [white, noFill()]) {
    const outlined = paint({ TextFill, TextOutline: line })
    // The black letters serve as the measure, which keeps the limits independent of the exact
    // pixel count. White insides aren't in the list, so an outline has to cover fewer pixels than
    // the filled letters.
    expect(outlined.length).toBeGreaterThan(plain.length / 10)
    expect(outlined.length).toBeLessThan(plain.length)
    expect(outlined.every(isBlue)).toBe(true)
  }
  expect(paint({ TextFill: white, TextOutline: new CLineSpec({ fill: noFill() }) })).toEqual([])
})

test('a gradient runs through a whole word, also in turned text, but not in text with a tracked change', () => {
  const [first, last] = [rgbColor(255, 0, 0), rgbColor(0, 0, 0)]
  const gsLst = [new CGradientStop({ pos: 0, color: first }), new CGradientStop({ pos: 100_000, color: last })]
  const lin = new CLinearShade({ angle: 0 })
  const TextFill = new CFillSpec({ fill: new CGradientFillSpec({ gsLst, lin, rotWithShape: false }) })
  for (const isTurned of [false, true]) {
    const painted = paint({ TextFill }, { isTurned })
      .filter(({ color }) => color[1] === 0)
      .sort((a, b) => (isTurned ? a.y - b.y : a.x - b.x))
    const redAt = (share: number): number => painted[Math.floor(painted.length * share)]!.color[0]!
    // Rounding to hundreds allows for small shifts: 2 stands for a red part from 150 to 249, 1 for
    // 50 to 149 and 0 for less than 50.
    expect([redAt(0.1), redAt(0.5), redAt(0.9)].map(red => Math.round(red / 100))).toEqual([2, 1, 0])
  }
  // Text with a tracked change has the colour of its author.
  const review = new CReviewInfo({ Type: ReviewType.Added, UserName: 'Ada' })
  const colors = new Set(paint({ TextFill }, { review }).map(({ color }) => color.join()))
  expect(colors.has('255,0,0')).toBe(false)
})
