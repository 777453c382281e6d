/*
 * Each test paints a drawing with `ShapePainter` onto an in-memory canvas and checks the colours
 * of single pixels. `paint` sets up the canvas, the transform and the calculated fill and line,
 * draws once, and returns a function that reads a pixel at a point in the shape's own coordinates.
 * Tests therefore name places on the shape, even when it is rotated. Picture tests must first
 * replace the platform's loader and wait for `imageLoader`, because `paint` draws immediately.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import {
  LineCap,
  LineEndType,
  PathShade,
  PenAlignment,
  PresetPattern,
  ThemeColorSlot,
  c_oDashType,
} from '../../../base/constants/drawing-codes'
import { platform } from '../../../base/platform'
import { resetEngine } from '../../../base/reset-engine'
import { imageLoader } from '../../../images/image-loader'
import { BoundsCollector } from '../../../graphics/bounds-collector'
import { CanvasGraphics } from '../../../graphics/canvas-graphics'
import { Matrix2D } from '../../../graphics/matrix-2d'
import { LineAlignment } from '../../../graphics/renderer-base'
import { ShapePainter } from '../../../graphics/shape-painter'
import { rgbColor, schemeColor } from '../../format/colors'
import {
  CEffectAlphaModFix,
  CEffectDuotone,
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CLinearShade,
  CPathShade,
  CPatternFillSpec,
  CPictureFillSpec,
  CRelativeRect,
  CStretch,
  CTile,
  noFill,
  solidFillFromRgb,
} from '../../format/fills'
import { withPlaceholderColor } from '../../format/record-colors'
import { CLineEndSpec, CLineSpec } from '../../format/lines'
import { CalculatedGeometry } from '../../geometry/calculated-geometry'
import { presetGeometry } from '../../geometry/preset-geometries'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/**
 * Page side in mm. `paint` doubles it for the canvas, so 100 mm become 200 pixels and one pixel
 * covers 0.5 mm.
 */
const side = 100
const red = [255, 0, 0, 255]
const blue = [0, 0, 255, 255]

/** Paints a shape of 60 × 40 mm at (20, 20) on a page of 100 × 100 mm with 2 pixels per mm. */
function paint(
  preset: string,
  fill: CFillSpec | undefined,
  line?: CLineSpec,
  { angle = 0, before }: { readonly angle?: number; readonly before?: (graphics: CanvasGraphics) => void } = {},
) {
  const context = createCanvas(2 * side, 2 * side).getContext('2d') as unknown as CanvasRenderingContext2D
  const size = { width: 2 * side, height: 2 * side, widthMm: side, heightMm: side }
  const graphics = new CanvasGraphics(context, size)
  const [extX, extY] = [60, 40]
  // The first step puts the middle of the shape at the origin, so that the rotation turns it about
  // its own centre. The last step moves that centre to (50, 40). Without rotation, the corner (0,
  // 0) thus lands at (20, 20).
  const transform = new Matrix2D().translate(-30, -20).rotate(angle).translate(50, 40)
  const bounds = { left: 20, top: 20, right: 80, bottom: 60 }
  graphics.setTransformMatrix(transform)
  graphics.setIntegerGrid(false)
  // Runs once the transform is set but before anything is painted, so a shadow set here applies to
  // the shape. It also lets a test keep the graphics for drawing more afterwards.
  before?.(graphics)
  const shape = { transform, extX, extY, bounds }
  const painter = new ShapePainter(graphics, shape, fill?.calculate({}), line?.calculate({}))
  // An empty preset name means no geometry, and the painter then fills the plain 60 × 40 box.
  painter.draw(preset === '' ? undefined : new CalculatedGeometry(presetGeometry(preset), extX, extY))
  /** Returns the colour at a point of the shape, in mm from its upper left corner. */
  return (x: number, y: number) => [
    ...context.getImageData(Math.floor(2 * transform.mapX(x, y)), Math.floor(2 * transform.mapY(x, y)), 1, 1).data,
  ]
}

/**
 * Runs from red at the start to blue at the end. The stops are listed in reverse, so the tests
 * pass only if `pos`, not the order in the list, decides which colour comes first.
 */
function gradient(shade: Partial<CGradientFillSpec>): CFillSpec {
  const gsLst = [
    new CGradientStop({ pos: 100_000, color: rgbColor(0, 0, 255) }),
    new CGradientStop({ pos: 0, color: rgbColor(255, 0, 0) }),
  ]
  return new CFillSpec({ fill: Object.assign(new CGradientFillSpec({ gsLst }), shade) })
}

/**
 * Allows a difference of 12 in each channel, because a pixel near an edge has already moved a
 * little along the gradient. Alpha is compared too, so an unpainted pixel is never near red or
 * blue.
 */
const isNear = (color: readonly number[], expected: readonly number[]): boolean =>
  color.every((value, i) => Math.abs(value - expected[i]!) <= 12)

describe('gradients', () => {
  // The angles cover all four quadrants, so each corner is the starting one at least once.
  test.each([10, 45, 100, 200, 350])(
    'a linear gradient at %d degrees has its end colours in two opposite corners',
    degrees => {
      for (const scale of [false, true]) {
        const at = paint('', gradient({ lin: new CLinearShade({ angle: degrees * 60_000, scale }) }))
        // Corners in clockwise order, which makes the opposite corner two places further on. At
        // 100 degrees the gradient runs down and slightly to the left: red is at index 1, upper
        // right, and blue at index 3, lower left.
        const corners = [at(0.4, 0.4), at(59.4, 0.4), at(59.4, 39.4), at(0.4, 39.4)]
        const first = corners.findIndex(color => isNear(color, red))
        // Without this check, a missing red corner would give -1, and the next line would examine
        // corner 1 as if it were the opposite one.
        expect(first).toBeGreaterThanOrEqual(0)
        expect(isNear(corners[(first + 2) % 4]!, blue)).toBe(true)
      }
    },
  )

  test.each(['circle', 'rect'] as const)(
    'a gradient with the path "%s" runs from the middle of the shape to its corners',
    name => {
      // All four edges of the rectangle are at 50, so it shrinks to a point in the middle of the
      // shape, where the gradient starts.
      const path = PathShade[name]
      const at = paint(
        '',
        gradient({ path: new CPathShade({ path, rect: new CRelativeRect({ l: 50, t: 50, r: 50, b: 50 }) }) }),
      )
      expect(isNear(at(30, 20), red)).toBe(true)
      expect(isNear(at(0.4, 0.4), blue)).toBe(true)
      // The middle of the top edge tells the two paths apart. A rectangular gradient has reached
      // its last colour along the whole edge, while a circular one reaches it only at the corners.
      const edge = at(30, 0.4)
      expect(isNear(edge, blue)).toBe(path === PathShade.rect)
    },
  )

  test("a gradient that doesn't rotate with its shape stays upright on the page", () => {
    const lin = new CLinearShade({ angle: 0 })
    const options = { angle: Math.PI / 2 }
    const turning = paint('', gradient({ lin }), undefined, options)
    const upright = paint('', gradient({ lin, rotWithShape: false }), undefined, options)
    // The shape is turned on its side, so its left edge is at the top of the page.
    expect(isNear(turning(0.4, 20), red)).toBe(true)
    expect(isNear(upright(0.4, 20), red)).toBe(false)
    // After the quarter turn, (5, 30) is at (40, 15) on the page and (5, 10) is at (60, 15). An
    // upright gradient runs from left to right on the page, so the first point must be redder.
    expect(upright(5, 30)[0]).toBeGreaterThan(upright(5, 10)[0]!)
  })
})

test('the top of a cube is lighter than its front, and its side is darker', () => {
  const at = paint('cube', solidFillFromRgb(100, 100, 100))
  // The points are on the front, the top and the right side. The front keeps 100, the top goes a
  // fifth of the way to white (100 + 0.2 × 155 = 131), and the side keeps four fifths (80).
  expect([at(20, 25)[0], at(30, 4)[0], at(56, 20)[0]]).toEqual([100, 131, 80])
})

test('a pattern fill has two colours and begins at the corner of the shape', () => {
  const fill = new CPatternFillSpec({
    ftype: PresetPattern.vert,
    fgClr: rgbColor(255, 0, 0),
    bgClr: rgbColor(0, 0, 255),
  })
  const at = paint('', new CFillSpec({ fill }))
  // Reads 16 neighbouring pixels. The extra 0.1 mm keeps each point inside its pixel in spite of
  // rounding. The pattern repeats after 8 pixels, and its first column has the foreground colour.
  const row = Array.from({ length: 16 }, (_, i) => (isNear(at(i / 2 + 0.1, 10), red) ? 1 : 0))
  expect(row.join('')).toBe('1000000010000000')
})

test('a picture fill shows the chosen part of the picture in its target rectangle, and its own transparency replaces that of the picture', async () => {
  const canvas = createCanvas(20, 10)
  const context = canvas.getContext('2d')
  context.fillStyle = 'red'
  context.fillRect(0, 0, 10, 10)
  context.fillStyle = 'blue'
  context.fillRect(10, 0, 10, 10)
  const picture = await loadImage(canvas.toBuffer('image/png'))
  platform.loadPicture = () => Promise.resolve(picture as unknown as HTMLImageElement)
  // The picture must have arrived before `paint` is called, so the test waits for the loader's
  // callback.
  await new Promise<void>(resolve => imageLoader.load(['https://example.com/a.png'], resolve))
  const rasterImageId = 'https://example.com/a.png'
  const whole = paint('', new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId }) }))
  expect([isNear(whole(2, 20), red), isNear(whole(58, 20), blue)]).toEqual([true, true])
  const srcRect = new CRelativeRect({ l: 50, t: 0, r: 100, b: 100 })
  // `r` is measured from the left edge, so 50 to 100 is the right half. The blue half of the
  // picture fills 30 to 60 mm, and the rest stays empty. At 35 mm the whole picture would still be
  // red.
  const stretch = new CStretch({ fillRect: new CRelativeRect({ l: 50, t: 0, r: 100, b: 100 }) })
  const part = paint('', new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId, srcRect, stretch }) }))
  expect([part(10, 20), isNear(part(35, 20), blue)]).toEqual([[0, 0, 0, 0], true])

  const effects = [new CEffectAlphaModFix({ amt: 50_000 })]
  const pale = new CPictureFillSpec({ rasterImageId, effects })
  // Without `transparent`, the effect halves the alpha to about 128. A value of 255 in the fill
  // takes its place and makes the picture opaque.
  const alphas = [undefined, 255].map(transparent => paint('', new CFillSpec({ fill: pale, transparent }))(2, 20)[3])
  expect(alphas).toEqual([expect.closeTo(128, -1), 255])
})

test('a picture shown in two colours has one for its black and one for its white parts, whether it is stretched or tiled', async () => {
  platform.createCanvas = createCanvas as unknown as typeof platform.createCanvas
  // Only two thirds are painted below. The last third stays transparent and must remain so after
  // recolouring.
  const canvas = createCanvas(30, 10)
  const context = canvas.getContext('2d')
  ;['black', 'white'].forEach((color, index) => {
    context.fillStyle = color
    context.fillRect(10 * index, 0, 10, 10)
  })
  const picture = await loadImage(canvas.toBuffer('image/png'))
  platform.loadPicture = () => Promise.resolve(picture as unknown as HTMLImageElement)
  const rasterImageId = 'https://example.com/two.png'
  await new Promise<void>(resolve => imageLoader.load([rasterImageId], resolve))
  // The first colour is a placeholder, which `withPlaceholderColor` replaces with (10, 200, 90)
  // before the fill is calculated.
  const colors = [schemeColor(ThemeColorSlot.phClr), rgbColor(250, 40, 60)]
  const effects = [new CEffectDuotone({ colors })]
  const inColors = (tile?: CTile) => {
    const fill = new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId, effects, tile }) })
    return paint('', withPlaceholderColor(fill, rgbColor(10, 200, 90)).calculate({}))
  }
  const [whole, tiles] = [inColors(), inColors(new CTile({ sx: 200_000, sy: 200_000 }))]
  // Stretched to 60 mm, each third is 20 mm wide. For the tiles, the dark colour that returns at
  // 18 mm shows that the picture repeats.
  const parts = [whole(10, 20), whole(30, 20), whole(50, 20), tiles(2, 3), tiles(7, 3), tiles(18, 3)]
  const [dark, light, nothing] = [
    [10, 200, 90, 255],
    [250, 40, 60, 255],
    [0, 0, 0, 0],
  ]
  expect(parts).toEqual([dark, light, nothing, dark, light, dark])
})

describe('lines', () => {
  const black = solidFillFromRgb(0, 0, 0)

  test('a shape without a fill or a line paints nothing', () => {
    expect(paint('', noFill(), new CLineSpec({ fill: noFill() }))(0, 0)).toEqual([0, 0, 0, 0])
  })

  test('the gradient of a line runs from its first to its last point, and also colours the arrowhead', () => {
    const tailEnd = new CLineEndSpec({ type: LineEndType.triangle })
    const fill = gradient({ lin: new CLinearShade({ angle: 0 }) })
    const at = paint('line', undefined, new CLineSpec({ fill, w: 2 * 36_000, tailEnd }))
    expect([isNear(at(1, 0.5), red), isNear(at(58, 38.6), blue)]).toEqual([true, true])
  })

  test('an inner line stays within a closed outline', () => {
    const line = new CLineSpec({ fill: black, w: 4 * 36_000, algn: PenAlignment.in })
    const at = paint('rect', undefined, line)
    expect([at(-1, 20)[3], at(1, 20)[3], at(3, 20)[3], at(5, 20)[3]]).toEqual([0, 255, 255, 0])
    // An open line has no inside, yet it must still be painted.
    expect(paint('line', undefined, line)(30, 20)[3]).toBe(255)
  })

  test("arrowheads are drawn at the ends, and the line doesn't show beside their tips", () => {
    const w = 4 * 36_000
    const plain = paint('line', undefined, new CLineSpec({ fill: black, w, prstDash: c_oDashType.solid }))
    const tailEnd = new CLineEndSpec({ type: LineEndType.triangle })
    const tipped = paint('line', undefined, new CLineSpec({ fill: black, w, tailEnd }))
    // Alpha at a point `along` mm back from the end of the line and `across` mm to its side.
    const beside = (at: typeof plain, along: number, across: number) => {
      const [x, y] = [60 / Math.hypot(60, 40), 40 / Math.hypot(60, 40)]
      return at(60 - x * along + y * across, 40 - y * along - x * across)[3]
    }
    // The plain line reaches 2 mm to each side, so it covers a point 1.5 mm away. Near the tip the
    // arrowhead is narrower than that, so the line must end before it. Further back, at 11 mm, the
    // arrowhead is wider than the line.
    expect([beside(plain, 1, 1.5), beside(tipped, 1, 1.5)]).toEqual([255, 0])
    expect([beside(plain, 11, 4), beside(tipped, 11, 4)]).toEqual([0, 255])
    expect(tipped(1, 1)[3]).toBe(255)
  })

  test.each(['flat', 'rnd', 'sq'] as const)('a dotted line with the line cap "%s" has separate dots', name => {
    const cap = LineCap[name]
    const line = new CLineSpec({ fill: black, w: 2 * 36_000, prstDash: c_oDashType.sysDot, cap })
    const at = paint('rect', undefined, line)
    const seen = Array.from({ length: 80 }, (_, i) => (at(10 + i / 2, 0)[3]! > 128 ? 1 : 0))
    // Each dot brings two changes, so 18 means about nine dots in 40 mm. Caps that lengthened the
    // dots until they touched would leave fewer.
    const changes = seen.filter((dot, i) => i > 0 && dot !== seen[i - 1]).length
    expect(changes).toBeGreaterThanOrEqual(18)
  })

  test('other lines, such as underlines, are solid after a dashed one was drawn', () => {
    const line = new CLineSpec({ fill: black, w: 36_000, prstDash: c_oDashType.sysDot })
    let graphics: CanvasGraphics | undefined
    const at = paint('rect', undefined, line, { before: used => (graphics = used) })
    // The transform of the shape is still in force, so the line and the points read below share
    // its coordinates. The line lies below y = 20 and is 1 mm thick, hence the reading at 20.5.
    graphics?.drawHorizontalLine(LineAlignment.After, 20, 10, 30, 1)
    expect(Array.from({ length: 20 }, (_, i) => at(10 + i, 20.5)[3])).toEqual(Array(20).fill(255))
  })
})

test('only the shadow is painted while a shadow is set', () => {
  const color = { red: 0, green: 0, blue: 255, alpha: 255 }
  const shadow = { x: 10, y: 5, blur: 0, color }
  const at = paint('', solidFillFromRgb(255, 0, 0), undefined, { before: graphics => graphics.setShadow(shadow) })
  // The shadow covers 10 to 70 mm by 5 to 45 mm. The first point is only in the shape and stays
  // empty, the second only in the shadow, and the third in both, where red would show if the shape
  // were painted too.
  expect([at(5, 2), at(65, 42), at(15, 10)]).toEqual([[0, 0, 0, 0], blue, blue])

  const collector = new BoundsCollector({ width: side, height: side, widthMm: side, heightMm: side })
  collector.setShadow(shadow)
  collector.rect(20, 20, 10, 10)
  collector.fill()
  // The collected bounds move with the shadow as well: 20 to 30 becomes 30 to 40 across and 25 to
  // 35 down. `r` and `b` are edges, not sizes.
  expect(collector.bounds).toEqual({ x: 30, y: 25, r: 40, b: 35 })
})
