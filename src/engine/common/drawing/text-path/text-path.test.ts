/*
 * Tests the recording of text as outlines and what is built on it: merging, conversion to a
 * geometry, the binary form and the placing of letters on a path. The drawing functions take a
 * `RendererBase`, so the same calls can go to a `TextPathDrawer` through `record` or to a canvas
 * through `pixelsOf`. Some tests compare two images with `countDifferences`, others look at
 * recorded items and numbers directly.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { drawParagraphPart } from '../../../word/text/drawing/draw-paragraph'
import { layOut } from '../../../word/text/layout/layout.test-model'
import { TestContainer } from '../../../word/text/paragraph/container.test-model'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { textParagraph } from '../../../word/text/paragraph/paragraph.test-model'
import { CDocColor } from '../../../word/text/props/doc-color'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps } from '../../../word/text/props/run-props'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { Matrix2D } from '../../graphics/matrix-2d'
import { LineAlignment, type RendererBase } from '../../graphics/renderer-base'
import { rgbColor } from '../format/colors'
import { CFillSpec, CGradientFillSpec, CGradientStop, CLinearShade } from '../format/fills'
import { boundsOfPaths, CalculatedGeometry } from '../geometry/calculated-geometry'
import { PathCommandId } from '../geometry/path-commands'
import { measurePath } from '../geometry/path-length'
import { mergeItems } from './merge-items'
import { PathRecording, replayPath } from './path-recording'
import { readLine, writeLine } from './record-form'
import { toGeometry } from './text-geometry'
import { TextPathDrawer, type TextPathOptions } from './text-path-drawer'
import { LineList, type TextPathDocument, type TextPathItem } from './text-path-records'
import { computeWarpTransform } from './warp-transform'

beforeEach(() => installTestFonts())

const red = new CDocColor({ r: 200, g: 0, b: 0 })
const yellow = new CDocColor({ r: 255, g: 255, b: 0 })

/**
 * Draws text in three styles. The test fonts have no bold and italic faces, so these styles are derived from the
 * regular one.
 */
function drawText(renderer: RendererBase): void {
  const looks = [
    { FontSize: 20 },
    { FontSize: 16, Bold: true, Underline: true, Color: red },
    { FontSize: 14, Italic: true, Strikeout: true, Highlight: yellow },
  ]
  const paragraph = textParagraph('Letters /with lines /and a highlight below', { parent: new TestContainer() })
  ;[...runsOf(paragraph)].forEach((run, i) => {
    run.pr = new CRunProps({ RFonts: allFonts('Arial'), ...looks[i] }).share()
  })
  renderer.beginCommand('document')
  drawParagraphPart(layOut(paragraph), 0, renderer)
  renderer.endCommand()
}

/**
 * `draw` has to open and close a `document` command, as `finished` is undefined until then.
 */
function record(options?: TextPathOptions, draw = drawText): TextPathDocument {
  const drawer = new TextPathDrawer(undefined, options)
  draw(drawer)
  return drawer.finished!
}

const linesOf = ({ paragraphs }: TextPathDocument) => paragraphs.flatMap(({ lines }) => lines)

function pixelsOf(draw: (renderer: RendererBase) => void): Uint8ClampedArray {
  const [width, height] = [600, 300]
  const context = createCanvas(width, height).getContext('2d') as unknown as CanvasRenderingContext2D
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  // Five pixels per mm, so the canvas shows 120 by 60 mm.
  const graphics = new CanvasGraphics(context, { width, height, widthMm: width / 5, heightMm: height / 5 })
  graphics.setIntegerGrid(false)
  draw(graphics)
  return context.getImageData(0, 0, width, height).data
}

/**
 * Counts pixels that clearly differ and whose four neighbours differ, too. A single differing pixel can be an edge that
 * is smoothed differently.
 */
function countDifferences(one: Uint8ClampedArray, other: Uint8ClampedArray): number {
  const width = 600 * 4
  let count = 0
  // The first and last rows are left out, because their neighbours above or below would be outside
  // the array.
  for (let i = width; i < one.length - width; i += 4) {
    const near = [i, i - 4, i + 4, i - width, i + width]
    // Offset 1 is the green channel, the one compared here, so colours that a test has to tell
    // apart must differ in green by more than 60.
    if (near.every(at => Math.abs(one[at + 1]! - other[at + 1]!) > 60)) count++
  }
  return count
}

test.each([{}, { forBending: true }])(
  'recorded outlines cover the same pixels as drawn text, also after merging, with the options %j',
  options => {
    const text = record(options)
    const asText = pixelsOf(drawText)
    // Guards against two empty images, which would match, too. Channel values are counted, not
    // pixels, so a black pixel adds three.
    expect(asText.filter(value => value < 100).length).toBeGreaterThan(5000)
    expect(
      countDifferences(
        asText,
        pixelsOf(renderer => text.draw(renderer, {})),
      ),
    ).toBeLessThan(10)
    mergeItems(text)
    expect(
      countDifferences(
        asText,
        pixelsOf(renderer => text.draw(renderer, {})),
      ),
    ).toBeLessThan(10)
  },
)

test('a gradient runs through the letters', () => {
  // The first stop is (255, 0, 0) and the last one (0, 0, 250), since 100,000 / 400 = 250. Green
  // is 0 in both, and the search for letter pixels below relies on that.
  const stops = [0, 100_000].map(pos => new CGradientStop({ pos, color: rgbColor(pos === 0 ? 255 : 0, 0, pos / 400) }))
  const fill = new CGradientFillSpec({ gsLst: stops, lin: new CLinearShade({ angle: 0 }) })
  const paragraph = textParagraph('HHHHHHHHHH', { parent: new TestContainer() })
  const TextFill = new CFillSpec({ fill })
  for (const run of runsOf(paragraph)) {
    run.pr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 40, TextFill }).share()
  }
  const text = record({}, renderer => {
    renderer.beginCommand('document')
    drawParagraphPart(layOut(paragraph), 0, renderer)
    renderer.endCommand()
  })
  const pixels = pixelsOf(renderer => text.draw(renderer, {}))
  // Byte offsets of the pixels. The white background has a green value of 255 and drops out. Image
  // data runs row by row, so the rest is sorted by column to find the leftmost and the rightmost
  // pixel.
  const reds = Array.from({ length: pixels.length / 4 }, (_, i) => i * 4)
    .filter(at => pixels[at + 1]! < 10)
    .map(at => ({ x: (at / 4) % 600, red: pixels[at]! }))
    .toSorted((a, b) => a.x - b.x)
  expect(reds.length).toBeGreaterThan(1000)
  // Red falls from 255 on the left to 0 on the right. The limits leave a margin of 15 at both
  // ends.
  expect(reds[0]!.red).toBeGreaterThan(240)
  expect(reds.at(-1)!.red).toBeLessThan(15)
})

test('letters, underlines, strikethroughs and highlights are recorded in separate lists', () => {
  const text = record()
  const [line] = linesOf(text)
  const counts = Object.values(LineList).map(list => line!.items(list).length)
  // In the order of `LineList`: three items in `Text`, one for each style, then one in
  // `Underlines` and one in `Strikes`.
  expect(counts).toEqual([3, 0, 0, 0, 0, 1, 1, 0, 0, 0])
  // The highlight is recorded while no line is open, so it is in `source` instead of the line's
  // `Shading` list.
  expect(text.source).toHaveLength(1)
})

test('letters keep their bounds when they are converted to the geometry of a drawing', () => {
  const text = record()
  const letters = linesOf(text)
    .flatMap(line => line.items(LineList.Text))
    .flatMap(({ paths }) => paths.map(path => ({ replay: (pen: PathRecording) => replayPath(path, pen) })))
  const expected = boundsOfPaths(letters as Parameters<typeof boundsOfPaths>[0])!
  const bounds = new CalculatedGeometry(toGeometry(text), 100, 100).getBounds()!
  for (const side of ['left', 'top', 'right', 'bottom'] as const) expect(bounds[side]).toBeCloseTo(expected[side], 3)
})

describe('mergeItems', () => {
  const textItems = (text: TextPathDocument) => linesOf(text)[0]!.items(LineList.Text)
  const filled = (items: readonly TextPathItem[]) => items.map(({ paths }) => paths.length > 0)

  // The flags tell which of the three items still have paths. In the first case, the third letter
  // has moved to the first item, and its emptied item stays in the list.
  test.each<[string, (items: TextPathItem[]) => void, readonly boolean[]]>([
    ['are merged', () => {}, [true, true, false]],
    ['are kept apart by a comment', items => (items[2]!.comment = 'c1'), [true, true, true]],
    ['are kept apart if one of them must stay alone', items => (items[0]!.staysAlone = true), [true, true, true]],
  ])('letters of the same colour %s', (_name, prepare, expected) => {
    const text = record({}, renderer => {
      renderer.beginCommand('document')
      renderer.beginCommand('paragraph')
      renderer.beginCommand('line')
      // The drawer joins neighbours alone, so black, red and black give three items, of which the
      // first and the third look the same.
      for (const color of [0, 255, 0]) {
        renderer.setBrushColor(color, 0, 0, 255)
        renderer.setFontByName('Arial', 12, 0)
        renderer.fillText('a', 10, 10)
      }
      for (let i = 0; i < 3; i++) renderer.endCommand()
    })
    prepare(textItems(text))
    mergeItems(text)
    expect(filled(textItems(text))).toEqual(expected)
  })
})

test('shading of another line does not cover merged letters', () => {
  const text = record({}, renderer => {
    renderer.beginCommand('document')
    renderer.beginCommand('paragraph')
    renderer.setFontByName('Arial', 20, 0)
    for (const y of [10, 20]) {
      renderer.beginCommand('line')
      renderer.beginCommand('shading')
      renderer.setBrushColor(255, y * 10, 0, 255)
      // Covers y from 3 to 12 for the first line and from 13 to 22 for the second, so the two
      // areas don't overlap.
      renderer.fillRect(5, y - 7, 60, 9)
      renderer.endCommand()
      // The text of the second line has the colour of the shading of the first line.
      for (const [x, green] of [
        [10, 0],
        [30, 100],
      ] as const) {
        // The letters are (0, 0, 0) and (0, 100, 0) in the first line, (255, 0, 0) and (255, 100,
        // 0) in the second. The text properties are otherwise equal, so `looksLike` can't tell the
        // last ones from the first shading.
        renderer.setBrushColor(y === 10 ? 0 : 255, green, 0, 255)
        renderer.fillText('HH', x, y)
      }
      renderer.endCommand()
    }
    for (let i = 0; i < 2; i++) renderer.endCommand()
  })
  const before = pixelsOf(renderer => text.draw(renderer, {}))
  mergeItems(text)
  const after = pixelsOf(renderer => text.draw(renderer, {}))
  // Both images come from recorded outlines, so no allowance for different smoothing is needed,
  // unlike in the comparison with drawn text.
  expect(countDifferences(before, after)).toBe(0)
})

test('a line can be written and read back, and truncated bytes count as damaged', () => {
  const [line] = linesOf(record({ forBending: true }))
  const stream = new MemoryStream()
  writeLine(stream, line!)
  const bytes = stream.getData()
  const reader = new BinaryStreamReader(bytes)
  const read = readLine(reader)
  // No bytes may be left over: a reader that stops early would misread whatever follows the line
  // in a stream.
  expect([reader.bytesLeft, reader.damaged]).toEqual([0, false])
  const again = new MemoryStream()
  writeLine(again, read)
  expect(again.getData()).toEqual(bytes)
  // Half of the bytes, rounded down. Reading them must set the flag instead of throwing an
  // exception.
  const cut = new BinaryStreamReader(bytes.slice(0, bytes.length >> 1))
  readLine(cut)
  expect(cut.damaged).toBe(true)
})

test('with forBending, only horizontal and vertical lines become curves, and nothing is recorded while suspended', () => {
  const text = record({ forBending: true }, drawer => {
    drawer.beginCommand('document')
    drawer.beginPath()
    drawer.moveTo(0, 0)
    // Deviates by 0.001 from the horizontal, which is below the tolerance of 0.01, so it becomes a
    // curve. The next line goes 10 across and almost 10 down, and stays a line.
    drawer.lineTo(10, 0.001)
    drawer.lineTo(20, 10)
    if (drawer instanceof TextPathDrawer) drawer.isSuspended = true
    drawer.lineTo(50, 50)
    // Would end the current path if the drawer weren't suspended, so this also checks that the
    // path survives.
    drawer.drawHorizontalLine(LineAlignment.After, 1, 0, 10, 1)
    if (drawer instanceof TextPathDrawer) drawer.isSuspended = false
    // The path continues from the last recorded point, (20, 10).
    drawer.lineTo(20, 30)
    drawer.stroke()
    // Adds a flag to the stroked path instead of a second record, hence the single path with both
    // flags below.
    drawer.fill()
    drawer.endCommand()
  })
  // The control points of a straight curve are at one and two thirds of its length: between x = 0
  // and x = 10, at 10 / 3 and 20 / 3.
  expect(text.source.flatMap(({ paths }) => paths)).toEqual([
    {
      numbers: [
        PathCommandId.moveTo,
        0,
        0,

        PathCommandId.cubicBezTo,
        expect.closeTo(10 / 3),
        expect.closeTo(0),
        expect.closeTo(20 / 3),
        expect.closeTo(0),
        10,
        0.001,
        PathCommandId.lnTo,
        20,
        10,
        PathCommandId.cubicBezTo,
        20,
        expect.closeTo(10 + 20 / 3),
        20,
        expect.closeTo(10 + 40 / 3),
        20,
        30,
      ],
      x: 0,
      y: 0,
      isFilled: true,
      isStroked: true,
    },
  ])
})

describe('computeWarpTransform', () => {
  const height = 5
  const matrix = new Matrix2D()

  test('moves letters to a straight path without turning them', () => {
    const line = new PathRecording()
    line.moveTo(10, 20)
    line.lineTo(110, 20)
    const path = measurePath(line.numbers)
    for (const x of [0, 30, 99]) {
      // At x = 30, the share is 30 / 100, so the point on the path is (40, 20). The matrix shifts
      // by 40 - 30 = 10 and 20 - 5 = 15, and the other letters get the same shift.
      computeWarpTransform(matrix, { point: { x, y: height }, height, scale: 1, isInverted: false, path, length: 100 })
      expect([matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f].map(value => value + 0)).toEqual(
        [1, 0, 0, 1, 10, 20 - height].map(value => expect.closeTo(value, 6)),
      )
    }
  })

  test.each([
    ['above', false],
    ['below', true],
  ])('puts each letter %s the line of a circle', (_side, isInverted) => {
    const circle = new PathRecording()
    const at = (angle: number) => [50 * Math.cos(angle), 50 * Math.sin(angle)] as const
    circle.moveTo(...at(Math.PI))
    // Chords of one degree. Their middles are about 0.002 inside the circle, far below the 0.05
    // that one digit allows.
    for (let i = 1; i <= 360; i++) circle.lineTo(...at(Math.PI + (i * Math.PI) / 180))
    const path = measurePath(circle.numbers)
    const { length } = path
    // Hanging letters touch the circle with their upper edge.
    const y = isInverted ? 0 : height
    for (const x of [0, length / 7, length / 3]) {
      computeWarpTransform(matrix, { point: { x, y }, height, scale: 1, isInverted, path, length })
      expect(Math.hypot(matrix.mapX(x, y), matrix.mapY(x, y))).toBeCloseTo(50, 1)
      // A determinant of 1 means that letters keep their area and aren't mirrored.
      expect(matrix.a * matrix.d - matrix.b * matrix.c).toBeCloseTo(1, 6)
      // The opposite edge is 5 away from the path: outside at 50 + 5 = 55, or inside at 50 - 5 =
      // 45 for hanging letters.
      const far = isInverted ? height : 0
      const away = Math.hypot(matrix.mapX(x, far), matrix.mapY(x, far))
      expect(away).toBeCloseTo(isInverted ? 45 : 55, 1)
    }
  })
})
