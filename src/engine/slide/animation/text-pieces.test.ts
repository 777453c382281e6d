/*
 * Cuts the text of a shape into words, letters and character ranges with `recordText`, then
 * compares the pieces with text drawn in the usual way. A shape comes from a small presentation
 * that is laid out first. `paint` puts a drawing on a white canvas, and `darkness` turns the
 * pixels into one number, so that two pictures can be compared without stored images. The last
 * test does the same for the textures of an animation and counts how often the drawing is really
 * drawn.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { VerticalText } from '../../common/base/constants/drawing-codes'
import { resetEngine } from '../../common/base/reset-engine'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { shapeWith as verticalShape } from '../../common/drawing/objects/shape/shapes.test-model'
import { drawTextBody } from '../../common/drawing/shape-text/shape-text-drawing'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { editorWithSlides } from '../editor/slides.test-model'
import { AnimationTextureCache, drawTexture } from './animation-textures'
import { recordText, type TextGrain } from './text-pieces'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

async function shapeWith(text: string): Promise<Shape> {
  const { presentation } = await editorWithSlides(['', text])
  const slide = presentation.slides[0]!
  // The recorder takes the lines of the paragraphs as they are, so the layout must have made them
  // before.
  slide.layOut()
  const shape = slide.drawings[1]
  if (!(shape instanceof Shape)) throw new Error('There is no text')
  return shape
}

/**
 * Pixels per mm: the 260 x 200 mm area becomes 1040 x 800 pixels.
 */
const scale = 4

function paint(draw: (graphics: CanvasGraphics) => void): Uint8ClampedArray {
  const [width, height] = [260 * scale, 200 * scale]
  const context = createCanvas(width, height).getContext('2d') as unknown as CanvasRenderingContext2D
  // An opaque white ground makes all four channels 255, so that untouched pixels add nothing to
  // `darkness`.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  draw(new CanvasGraphics(context, { width, height, widthMm: 260, heightMm: 200 }, { isThumbnail: true }))
  return context.getImageData(0, 0, width, height).data
}

const darkness = (pixels: Uint8ClampedArray): number => pixels.reduce((sum, value) => sum + (255 - value), 0)

test.each<[TextGrain, string, string[]]>([
  ['word', 'One   two three', ['One', '   two', ' three']],
  ['word', ' A  b ', [' A', '  b', ' ']],
  ['letter', 'a  b c ', ['a', '  b', ' c', ' ']],
  ['word', 'One two\nthree', ['One', ' two', 'three']],
])('text is cut into pieces by %s: %j', async (grain, text, expected) => {
  const pieces = recordText(await shapeWith(text))!.cut(grain)
  expect(pieces.map(piece => piece.text)).toEqual(expected)
  // A piece has a place if it shows at least one character that is not a space. In ' A  b ', the
  // last space has no character after it to join and becomes a piece without a place.
  expect(pieces.map(({ place }) => place !== undefined)).toEqual(expected.map(piece => piece.trim() !== ''))
})

test('character positions count the ends of lines and paragraphs', async () => {
  // The text has several lines, and the space at which a line wraps is a character as well.
  const long = 'word '.repeat(40).trim()
  // 40 words with 39 spaces are the characters 0 to 198, and the paragraph end is 199. So the last
  // 'word' begins at 195, and 'second' begins at 200.
  const text = recordText(await shapeWith(`${long}\nsecond`))!
  expect(text.paragraphs[0]!.lines.length).toBeGreaterThan(2)
  expect(text.range(195, 199)[0]?.text).toBe('word')
  expect(text.range(200, 206).map(piece => piece.text)).toEqual(['second'])
  // The range begins at the 39th word and ends inside 'second': a piece never reaches across a
  // paragraph end, and the letters after the range are missing.
  expect(text.range(190, 203, 'word').map(piece => piece.text)).toEqual(['word', ' word', 'sec'])
  expect(text.range(500, 600)).toEqual([])
})

test('the pieces of a text look like the whole text, and each lies inside the shape', async () => {
  const shape = await shapeWith('Some words that stand\nin two paragraphs')
  const whole = darkness(paint(graphics => drawTextBody(shape, graphics)))
  for (const grain of ['word', 'letter'] as const) {
    const pieces = recordText(shape)!.cut(grain)
    const cut = darkness(paint(graphics => pieces.forEach(piece => piece.draw(graphics))))
    // Pieces are drawn from recorded outlines with the integer grid off, so pixels at the edges
    // may differ from those of the whole text.
    expect(Math.abs(cut / whole - 1)).toBeLessThan(0.1)
    for (const { bounds } of pieces) {
      expect(bounds.left).toBeGreaterThanOrEqual(shape.bounds.left)
      expect(bounds.bottom).toBeLessThanOrEqual(shape.bounds.bottom)
    }
  }
  const first = darkness(paint(graphics => drawTextBody(shape, graphics, paragraph => paragraph === 0)))
  const second = darkness(paint(graphics => drawTextBody(shape, graphics, paragraph => paragraph === 1)))
  // Here the sums must be equal, because both paragraphs go through the same drawing code as the
  // whole text.
  expect(first + second).toBe(whole)
})

test('letters that are upright in vertical text stay upright in its pieces', () => {
  const shape = verticalShape('一', { body: { vert: VerticalText.eaVert } })
  // The box takes its width from the outline and its height from the line. Vertical text turns it,
  // so this difference is the width of the outline: the thin side of an upright letter.
  const { top, bottom } = recordText(shape)!.cut('letter')[0]!.bounds
  // The letter is a horizontal line, whose length is the font size.
  expect(bottom - top).toBeLessThan(1)
})

test('a drawing looks the same as its texture, which is drawn again only if necessary', async () => {
  const shape = await shapeWith('Some words')
  const textures = new AnimationTextureCache()
  const drawn: RendererBase[] = []
  const counted = {
    id: shape.id,
    bounds: shape.bounds,
    brush: shape.brush,
    pen: shape.pen,
    draw(renderer: RendererBase) {
      // Renderers of another kind may also run through the drawing, and these don't count as
      // drawing the texture.
      if (renderer.kind === 'canvas') drawn.push(renderer)
      shape.draw(renderer)
    },
  }
  const direct = paint(graphics => shape.draw(graphics))
  const throughTexture = paint(graphics => drawTexture(graphics, textures.getTexture(counted, { scale })!))
  expect(direct.findIndex((value, i) => Math.abs(value - throughTexture[i]!) > 2)).toBe(-1)
  textures.getTexture(counted, { scale })
  expect(drawn.length).toBe(1)
  textures.getTexture(counted, { scale, noText: true })
  textures.getTexture(counted, { scale: 2 * scale })
  // The same request again adds no drawing, and the two different requests after it add just one
  // together.
  expect(drawn.length).toBe(2)
  textures.clear()
  expect(textures.bytes).toBe(0)
})
