/*
 * Paints with `CanvasGraphics` on real canvases and checks the pixels that come out, so the
 * rounding of positions, the order of painting and the antialiasing are all covered. Most tests
 * get a square drawing of 100 mm from `drawing`, call the renderer in millimetres and read a row,
 * a column or a colour back in device pixels. Expected rows and columns are lists of index and
 * alpha, usually built with `solid`, so a blurred edge or a line that is one pixel off fails the
 * comparison. The text tests mostly compare returned bounds or whole images. Screen, picture
 * loader and drawing marks are shared state that some tests replace, hence the reset before each
 * one.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { millimetresPerPixel } from '../base/constants/units'
import { platform, sizeCanvas } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { imageLoader } from '../images/image-loader'
import { CanvasGraphics, drawingSizeOf } from './canvas-graphics'
import { registerDrawingMarks } from './drawing-marks'
import { LineAlignment } from './renderer-base'

// The fonts are installed after the reset, so each test starts with them whatever the reset does
// to the engine's state.
beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/** Creates a drawing of 100 × 100 mm with the given resolution. */
function drawing(pixelsPerMm: number) {
  // A canvas has whole pixels, so the real scale is `side / 100` and can differ slightly from
  // `pixelsPerMm`. For 3.7795 pixels per mm the side is 378 and the renderer works with 3.78.
  const side = Math.round(100 * pixelsPerMm)
  const context = createCanvas(side, side).getContext('2d') as unknown as CanvasRenderingContext2D
  const graphics = new CanvasGraphics(context, { width: side, height: side, widthMm: 100, heightMm: 100 })
  // Image data holds four bytes per pixel in the order red, green, blue, alpha, so the indices
  // with remainder 3 are the alphas.
  const alphas = (x: number, y: number, width: number, height: number) =>
    Array.from(context.getImageData(x, y, width, height).data.filter((_, index) => index % 4 === 3))
  /** Returns the index and alpha of each painted pixel in a row or column of the canvas. */
  const painted = (values: number[]) => values.flatMap((alpha, index) => (alpha > 0 ? [[index, alpha]] : []))
  return {
    graphics,
    context,
    // Positions here are device pixels, while the renderer takes millimetres. The two agree only
    // in a drawing with one pixel per mm.
    column: (x: number) => painted(alphas(x, 0, 1, side)),
    row: (y: number) => painted(alphas(0, y, side, 1)),
    color: (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data],
  }
}

/** Returns the index and alpha of the pixels `first` to `last`, all opaque. */
const solid = (first: number, last = first) => Array.from({ length: last - first + 1 }, (_, i) => [first + i, 255])

test('the canvas context is requested by the first painting and gets the transform that was set before', () => {
  const { context, color } = drawing(1)
  // The context is passed as a function, so the constructor doesn't touch it. `transform` and
  // `setIntegerGrid` then only change fields, because the context's own transform isn't updated
  // while the renderer is untouched.
  const late = new CanvasGraphics(() => context, { width: 100, height: 100, widthMm: 100, heightMm: 100 })
  late.transform(2, 0, 0, 2, 10, 10)
  late.setIntegerGrid(false)
  expect(late.isUntouched).toBe(true)
  late.setBrushColor(255, 0, 0, 255)
  late.rect(0, 0, 10, 10)
  late.fill()
  // The square from 0 to 10 is doubled and moved by 10, so it covers pixels 10 to 29. If the first
  // use of the context didn't apply the stored transform, it would cover 0 to 9.
  expect([9, 10, 29, 30].map(x => color(x, x)[0])).toEqual([0, 255, 255, 0])
})

describe('lines', () => {
  test('a border line begins a new path, and a path can continue after a rectangle', () => {
    const { graphics, row } = drawing(1)
    graphics.rect(10, 10, 20, 20)
    // The line discards the pending rectangle, so the `fill` after it has nothing to paint and row
    // 20, inside the rectangle, stays empty.
    graphics.drawHorizontalLine(LineAlignment.After, 50, 10, 30, 1)
    graphics.fill()
    expect(row(20)).toEqual([])
    graphics.rect(10, 10, 20, 20)
    // A rectangle leaves the current point at its corner (10, 10), so this adds a line along row
    // 10 that reaches beyond the rectangle's right side at 30.
    graphics.lineTo(60, 10)
    graphics.setPenWidth(1000)
    graphics.stroke()
    expect(row(10).at(-1)?.[0]).toBeGreaterThan(50)
  })

  // Both widths, 0.05 mm and 0, are below one device pixel at these zooms: even at zoom 3, 0.05 mm
  // is about 0.57 pixels. The line must still be one fully opaque pixel wide, neither vanishing
  // nor spreading faintly over two. At zoom 1, y = 20.3 mm is about 76.7 pixels, so row 76 is
  // painted.
  test.each([0.5, 1, 1.37, 2, 3])('hairlines fill one row or column of pixels at zoom %d', zoom => {
    const pixelsPerMm = (96 / 25.4) * zoom
    const at = (mm: number) => Math.floor(mm * pixelsPerMm)
    for (const onGrid of [true, false]) {
      const { graphics, column, row } = drawing(pixelsPerMm)
      graphics.setIntegerGrid(onGrid)
      graphics.drawHorizontalLine(LineAlignment.After, 20.3, 10, 90, 0.05)
      graphics.drawVerticalLine(LineAlignment.Center, 50.7, 30, 90, 0)
      expect(column(at(20))).toEqual(solid(at(20.3)))
      expect(row(at(60))).toEqual(solid(at(50.7)))
      expect(graphics.getIntegerGrid()).toBe(onGrid)
    }
    // A stroked path with pen width 0 must hit the same row as the border line above. A new
    // drawing keeps the earlier lines out of the result.
    const { graphics, column } = drawing(pixelsPerMm)
    graphics.setPenWidth(0)
    graphics.moveTo(10, 20.3)
    graphics.lineTo(90, 20.3)
    graphics.stroke()
    expect(column(at(20))).toEqual(solid(at(20.3)))
  })

  test.each([
    // Alignment; thickness in pixels; first and last row of a line at y = 20.
    ['After', 3, 20, 22],
    ['Center', 3, 19, 21],
    ['Center', 2, 19, 20],
    ['Before', 3, 18, 20],
  ] as const)(
    'a line with the alignment "%s" and a thickness of %d pixels fills rows %d to %d',
    (name, thickness, first, last) => {
      const alignment = LineAlignment[name]
      const plain = drawing(1)
      plain.graphics.drawHorizontalLine(alignment, 20, 10, 30, thickness)
      expect(plain.column(15)).toEqual(solid(first, last))
      expect(plain.row(20)).toEqual(solid(10, 30))

      // After a rotation by 90°, the side below the line is on its left.
      const turned = drawing(1)
      // This maps (x, y) to (60 - y, x), so the line at y = 20 becomes column 40 and rows 20 to 22
      // become columns 40 down to 38. `Math.cos(Math.PI / 2)` is about 6e-17 instead of 0, so the
      // line must also stay sharp when a rotation isn't exact.
      turned.graphics.transform(Math.cos(Math.PI / 2), 1, -1, Math.cos(Math.PI / 2), 60, 0)
      turned.graphics.drawHorizontalLine(alignment, 20, 10, 30, thickness)
      expect(turned.row(15)).toEqual(solid(40 - (last - 20), 40 - (first - 20)))
    },
  )

  // 24 CSS pixels at a ratio of 2.625 are exactly 63 device pixels. Of the four heights only 40
  // gives a whole number of device pixels (105), whereas 41 gives 107.625. `drawingSizeOf` derives
  // the millimetres from the whole pixels of the canvas, so the scale stays 2.625 and the line
  // doesn't slip to row 62 or 64.
  test('a line at a whole pixel is painted there at different heights of the view', () => {
    platform.screen = { pixelRatio: 2.625, isTouch: true }
    for (const height of [40, 41, 42, 43]) {
      const canvas = Object.assign(createCanvas(1, 1) as unknown as HTMLCanvasElement, { style: {} })
      sizeCanvas(canvas, 10, height)
      const context = canvas.getContext('2d')!
      const graphics = new CanvasGraphics(context, drawingSizeOf(canvas))
      graphics.drawHorizontalLine(LineAlignment.After, 24 * millimetresPerPixel, 0, 1, 0)
      expect([62, 63, 64].map(y => context.getImageData(1, y, 1, 1).data[3])).toEqual([0, 255, 0])
    }
  })

  test('the gap in a double line is as wide as each of its lines', () => {
    const { graphics, column } = drawing(1)
    // The renderer ignores the alignment of a double line. With a thickness of 2 the lines take
    // rows 18 to 19 and 22 to 23, and rows 20 to 21 are the gap.
    graphics.drawDoubleHorizontalLine(LineAlignment.After, 20, 10, 30, 2)
    expect(column(15)).toEqual([...solid(18, 19), ...solid(22, 23)])
  })

  test('without the integer grid the pen width is in mm, and a width of 0 is one pixel', () => {
    const { graphics, column } = drawing(4)
    graphics.setIntegerGrid(false)
    // At 4 pixels per mm, a width of 1000 micrometres is 4 pixels centred on 40, which gives rows
    // 38 to 41. The second line lies at 80.5, the middle of row 80. At a whole pixel, a line of
    // one pixel would be spread over two rows with partial alpha.
    for (const [y, width] of [
      [10, 1000],
      [20.125, 0],
    ] as const) {
      graphics.setPenWidth(width)
      graphics.beginPath()
      graphics.moveTo(10, y)
      graphics.lineTo(30, y)
      graphics.stroke()
    }
    expect(column(60)).toEqual([...solid(38, 41), ...solid(80)])
  })
})

describe('shapes', () => {
  test('rectangles fill whole pixels, and slanted ones keep their four corners', () => {
    const { graphics, row, column } = drawing(1)
    // The edges go to the nearest pixel: 10.3 becomes 10 and 30.7 becomes 31, so columns 10 to 30
    // are filled. `fillRect` has to give the same result as `rect` followed by `fill`.
    graphics.rect(10.3, 10.3, 20.4, 5)
    graphics.fill()
    graphics.fillRect(10.3, 30.3, 20.4, 5)
    expect(row(12)).toEqual(solid(10, 30))
    expect(column(12)).toEqual([...solid(10, 14), ...solid(30, 34)])

    const slanted = drawing(1)
    // Turned by 45°, the square has its corners near (50, 10), (78, 38), (50, 67) and (22, 38). It
    // is narrow in rows 12 and 64 and widest in row 38, whereas a box around it would be equally
    // wide in all three.
    slanted.graphics.transform(Math.SQRT1_2, Math.SQRT1_2, -Math.SQRT1_2, Math.SQRT1_2, 50, 10)
    slanted.graphics.rect(0, 0, 40, 40)
    slanted.graphics.fill()
    expect([12, 38, 64].map(y => slanted.row(y).length)).toEqual([5, 58, 5])
  })

  test('the outline of a rectangle is sharp, and the rectangle can still be filled', () => {
    const { graphics, row, color } = drawing(1)
    graphics.setPenColor(255, 0, 0, 255)
    graphics.rect(10.3, 10.3, 20.4, 5)
    graphics.stroke()
    // The right side of the outline is on pixel 31, just outside the filled area, which ends at
    // 30. The fill below therefore covers the red left side in black but leaves the right side
    // red.
    expect(row(12)).toEqual([...solid(10), ...solid(31)])
    graphics.fill()
    expect([color(10, 12), color(31, 12)]).toEqual([
      [0, 0, 0, 255],
      [255, 0, 0, 255],
    ])
    // `beginPath` must also forget the remembered pixel rectangle. Otherwise this `stroke` would
    // paint the red outline again over the black pixel at (10, 12).
    graphics.beginPath()
    graphics.stroke()
    expect(color(10, 12)).toEqual([0, 0, 0, 255])
  })

  test('pathPoints collects the points of paths in the order in which they are added', () => {
    const { graphics } = drawing(3)
    // This point comes before the array is set, so it isn't collected. The collected points are
    // the millimetres passed in, not scaled by 3, and a curve adds its two control points before
    // its end point.
    graphics.moveTo(0, 0)
    graphics.pathPoints = []
    graphics.moveTo(1, 2)
    graphics.curveTo(3, 4, 5, 6, 7, 8)
    expect(graphics.pathPoints.map(({ x, y }) => [x, y])).toEqual([
      [1, 2],
      [3, 4],
      [5, 6],
      [7, 8],
    ])
  })

  test('restoreState restores transform, clip and grid, but keeps pen and brush', () => {
    const { graphics, color } = drawing(1)
    graphics.setBrushColor(255, 0, 0, 255)
    graphics.saveState()
    graphics.addClipRect(0, 0, 10, 10)
    graphics.transform(1, 0, 0, 1, 50, 50)
    graphics.setIntegerGrid(false)
    // Pen and brush are fields of the renderer that `saveState` doesn't record, so this blue
    // outlasts `restoreState`. The pixel at (20, 20) also lies outside the clip, so it is painted
    // only if the clip is gone.
    graphics.setBrushColor(0, 0, 255, 255)
    graphics.restoreState()
    graphics.fillRect(20, 20, 1, 1)
    expect(color(20, 20)).toEqual([0, 0, 255, 255])
    expect(graphics.getIntegerGrid()).toBe(true)
    // An additional call has no effect.
    graphics.restoreState()
  })

  test('the alphas of colour and drawing are multiplied, and dash lengths are in mm', () => {
    const { graphics, row, color } = drawing(2)
    graphics.globalAlpha = 0.5
    graphics.setBrushColor(0, 0, 0, 128)
    graphics.fillRect(10, 10, 5, 5)
    // An alpha of 128 times 0.5 gives 64.
    expect(color(25, 25)[3]).toBe(64)
    graphics.globalAlpha = 1
    // At 2 pixels per mm this means 4 pixels painted and 2 left out. From pixel 20 on, that paints
    // 20 to 23, skips 24 and 25 and paints 26 to 29.
    graphics.setDashPattern([2, 1])
    graphics.drawHorizontalLine(LineAlignment.After, 30, 10, 15, 0)
    expect(row(60)).toEqual([...solid(20, 23), ...solid(26, 29)])
  })

  test('pictures fill whole pixels, and texture tiles can be mirrored', async () => {
    // The left pixel is red and the right one stays transparent, so a single row shows which way
    // round the picture was painted.
    const source = createCanvas(2, 1)
    const pixels = source.getContext('2d')
    pixels.fillStyle = '#f00'
    pixels.fillRect(0, 0, 1, 1)
    const picture = await loadImage(source.toBuffer('image/png'))
    platform.loadPicture = async () => picture as unknown as HTMLImageElement
    // Drawing a picture is synchronous, so loading has to finish first. An image that was never
    // loaded, such as the one below, leaves the canvas empty.
    await new Promise<void>(resolve => imageLoader.load(['https://a/1'], resolve))

    const { graphics, row } = drawing(1)
    graphics.drawImage('https://a/missing', 0, 0, 100, 100)
    graphics.drawImage('https://a/1', 10.2, 10, 2, 1)
    expect(row(10)).toEqual(solid(10))

    graphics.rect(20, 20, 8, 1)
    graphics.fillTexture({
      image: 'https://a/1',
      alpha: 1,
      scaleX: 1,
      scaleY: 1,
      offsetX: 20,
      offsetY: 20,
      flipHorizontal: true,
      flipVertical: false,
    })
    // Every second tile is mirrored. The tiles begin at 20, 22, 24 and 26, and their red pixels
    // are at 20, 23, 24 and 27, so neighbouring tiles meet with equal edges.
    expect(row(20)).toEqual([...solid(20), ...solid(23, 24), ...solid(27)])
  })
})

describe('text', () => {
  test('text size follows the zoom, and the transform scales and rotates text', () => {
    const boundsAt = (pixelsPerMm: number, [a, b, c, d, e, f] = [1, 0, 0, 1, 0, 0]) => {
      const { graphics } = drawing(pixelsPerMm)
      graphics.transform(a!, b!, c!, d!, e!, f!)
      graphics.setFontByName('Arial', 72, 0)
      return graphics.fillText('I', 10, 40, true)!
    }
    const { x, y, r, b } = boundsAt(2)
    const [stem, height] = [r - x, b - y]
    // An inch is 50.8 pixels, and the height of a capital letter is 0.688 of the font size.
    expect([stem, height, b]).toEqual([6, 35, 80])
    const large = boundsAt(8)
    expect([large.b, Math.abs(large.b - large.y - 4 * 34.95) < 1]).toEqual([320, true])
    // First scaled to twice the size, then rotated by 90°, so that the text runs down from (100 - 80, 20).
    const scaled = boundsAt(2, [2, 0, 0, 2, 50, 0])
    expect([scaled.b, scaled.b - scaled.y]).toEqual([160, 70])
    // Here (x, y) goes to (50 - y, x), so the baseline at 40 mm ends up at 10 mm, or pixel 20. The
    // letter extends to the right from there, which swaps its height and stem width.
    const turned = boundsAt(2, [0, 1, -1, 0, 50, 0])
    expect([turned.x, turned.r - turned.x, turned.b - turned.y]).toEqual([20, height, stem])
  })

  test('text has the brush colour, can be stretched to a size, and is cut off at the glyph clip', () => {
    const { graphics, row, column, color } = drawing(1)
    graphics.setFontByName('Arial', 72, 0)
    graphics.setBrushColor(0, 128, 0, 255)
    // A dash is a solid bar, so the number of painted pixels in a row or column equals the size it
    // was stretched to.
    graphics.fillCharSized(10, 40, '—', 60, 10)
    const [top] = column(40)[0]!
    expect([column(40).length, row(top! + 5).length]).toEqual([10, 60])
    const [red, green] = color(40, top! + 5)
    expect([red, green! > 120]).toEqual([0, true])

    const clipped = drawing(1)
    clipped.graphics.setFontByName('Arial', 72, 0)
    clipped.graphics.glyphClip = { left: 0, top: 0, right: 20, bottom: 100 }
    clipped.graphics.fillText('——', 10, 40)
    expect([12, 25].map(x => clipped.column(x).length > 0)).toEqual([true, false])
  })

  test('empty text has empty bounds, and a damaged font leaves the canvas usable', () => {
    const { graphics, color } = drawing(1)
    // The empty bounds are inverted, with the minimum above the maximum, so joining them with
    // other bounds by minimum and maximum leaves the others unchanged.
    expect(graphics.fillText('', 10, 10, true)).toEqual({ x: 100_000, y: 100_000, r: -100_000, b: -100_000 })
    graphics.setIntegerGrid(false)
    graphics.transform(1, 0, 0, 1, 10, 10)
    // `faces` belongs to this renderer alone, so the replaced method doesn't affect other
    // drawings.
    graphics.faces.layoutText = () => {
      throw new Error('Damaged font')
    }
    graphics.fillText('A', 10, 10)
    graphics.fillRect(10, 10, 1, 1)
    // The rectangle lands at (20, 20) only if the context still has the transform that moves by
    // 10. Had the failed text left the context in device pixels, it would be at (10, 10).
    expect(color(20, 20)[3]).toBe(255)
  })

  test('collected letters look the same as letters that are painted one by one', () => {
    // The same drawing is made directly and through `collectLetters`. While letters wait, each use
    // of the renderer's `context` paints them first, which keeps the rectangle above "Hamburg" and
    // below "over".
    const pixels = [false, true].map(collects => {
      const { graphics, context } = drawing(2)
      const draw = (): void => {
        graphics.setFontByName('Arial', 40, 0)
        graphics.setBrushColor(200, 0, 0, 255)
        graphics.fillText('Hamburg', 5, 20)
        graphics.setBrushColor(0, 200, 0, 255)
        graphics.fillRect(15, 10, 20, 6)
        graphics.setBrushColor(0, 0, 200, 100)
        graphics.fillText('over', 10, 18)
        graphics.saveState()
        graphics.addClipRect(0, 0, 30, 100)
        graphics.transform(0.8, 0.3, -0.3, 0.8, 10, 30)
        graphics.setIntegerGrid(false)
        graphics.fillText('turned', 0, 10)
        graphics.restoreState()
        // `glyphClip` and `globalAlpha` are plain fields, so changing them doesn't paint the
        // waiting letters. Each letter must keep the values that were valid when it was added. The
        // baseline is at pixel 140, so the clip at 130 cuts through the word.
        graphics.glyphClip = { left: 0, top: 0, right: 100, bottom: 130 }
        graphics.fillText('cut', 5, 70)
        graphics.glyphClip = undefined
        graphics.globalAlpha = 0.5
        graphics.fillText('pale', 30, 70)
      }
      if (collects) graphics.collectLetters(draw)
      else draw()
      return context.getImageData(0, 0, 200, 200).data
    })
    // Two empty images would be equal too, so this makes sure that something was painted.
    expect(pixels[1]!.some(value => value > 0)).toBe(true)
    expect(pixels[1]).toEqual(pixels[0])
  })

  test('glyphs too large for a bitmap are filled as shapes', () => {
    const { graphics, row } = drawing(10)
    // At 10 pixels per mm, 300 points are about 1058 pixels. The capital letter is roughly 728
    // pixels high above its baseline at 900, so row 500 crosses its stem.
    graphics.setFontByName('Arial', 300, 0)
    graphics.fillText('I', 5, 90)
    expect(row(500).length).toBeGreaterThan(50)
  })

  test('characters of a symbol font are shown as the corresponding symbols', () => {
    const { graphics } = drawing(4)
    graphics.setFontByName('Wingdings', 20, 0)
    // In Wingdings the code 0xFC is a check mark, while in other fonts it is the letter ü. Bounds
    // equal to those of ✓ in the symbol font show that the character was translated.
    const check = graphics.fillText('\u00fc', 10, 40, true)
    graphics.setFontByName('Noto Sans Symbols 2', 20, 0)
    expect(graphics.fillText('✓', 10, 40, true)).toEqual(check)
  })
})

describe('marks', () => {
  test('lock marks and anchors are painted only if the editor shows them, and keep the brush', () => {
    const { graphics, column, color } = drawing(1)
    graphics.setBrushColor(1, 2, 3, 255)
    graphics.drawLockMarker('other', 10, 20, 40)
    graphics.drawAnchorIcon(50, 50)
    expect(column(10)).toEqual([])
    registerDrawingMarks({ isLockShown: kind => kind === 'other', areAnchorsShown: () => true })
    graphics.drawLockMarker('own', 20, 20, 40)
    graphics.drawLockMarker('other', 10, 20, 40)
    graphics.drawLockFrame('other', 30, 20, 20, 20)
    graphics.drawAnchorIcon(50, 50)
    expect(column(20)).toEqual([])
    expect(column(10).at(-1)).toEqual([38, 255])
    expect(color(30, 20)).toEqual([238, 53, 37, 255])
    expect(column(56).length).toBeGreaterThan(10)
    // The marks have colours of their own, so this checks that painting them didn't replace the
    // brush set at the beginning.
    graphics.fillRect(5, 5, 1, 1)
    expect(color(5, 5)).toEqual([1, 2, 3, 255])
  })

  test('a lock mark around a polygon has sharp horizontal and vertical sides', () => {
    const { graphics, row, column } = drawing(1)
    registerDrawingMarks({ isLockShown: () => true, areAnchorsShown: () => false })
    const corners = [
      [20, 20],
      [40, 20],
      [40, 40],
      [20, 60],
    ] as const
    graphics.drawLockPolygons('own', [corners.map(([x, y]) => ({ x, y }))])
    expect([row(20).at(0), row(20).at(-1), column(20).at(-1)]).toEqual([...solid(20), ...solid(40), ...solid(60)])
    // The slanted side runs from (40, 40) to (20, 60) and crosses row 50 at x = 30. It isn't on
    // the pixel grid, hence the tolerance.
    expect(row(50).some(([x]) => Math.abs(x! - 30) < 2)).toBe(true)
  })

  test('brackets open to the given side', () => {
    const { graphics, row } = drawing(1)
    graphics.drawBracketMark(20, 30, 10, { opensRight: true, selected: false })
    graphics.drawBracketMark(60, 30, 10, { opensRight: false, selected: true })
    // In both brackets the upright bar takes the two pixels before x, 18 to 19 and 58 to 59. Only
    // the arms differ: they add three pixels to the right, up to 22, or to the left, from 55.
    expect(row(30)).toEqual([...solid(18, 22), ...solid(55, 59)])
    expect(row(35)).toEqual([...solid(18, 19), ...solid(58, 59)])
  })

  test('the size of a label in device pixels grows with the pixel ratio of the screen', () => {
    const [plain = 0, dense = 0] = [1, 3].map(pixelRatio => {
      platform.screen = { pixelRatio, isTouch: true }
      const { graphics, column } = drawing(2 * pixelRatio)
      graphics.drawLabelBox({
        fontName: 'Arial',
        fontSize: 9,
        text: 'Header',
        x: 10,
        y: 50,
        below: true,
        fromRight: false,
      })
      // The column is 8 CSS pixels inside the label's left edge at 10 mm, which is pixel 28 at a
      // ratio of 1 and pixel 84 at a ratio of 3. Rounding to whole pixels keeps the quotient from
      // being exactly 3.
      return column(2 * pixelRatio * 10 + 8 * pixelRatio).length
    })
    expect(Math.abs(dense / plain - 3)).toBeLessThan(0.2)
  })

  test('a label has the same size at every zoom and ends at the edge it is measured from', () => {
    const widths = [2, 4].map(pixelsPerMm => {
      const { graphics, row } = drawing(pixelsPerMm)
      const label = { fontName: 'Arial', fontSize: 9, text: 'Header', x: 0, y: 50, below: true, fromRight: true }
      graphics.drawLabelBox(label)
      const pixels = row(50 * pixelsPerMm + 3)
      // With `fromRight`, an x of 0 means the right edge of the drawing, so the label's last pixel
      // is the last one of the row: 199 at 2 pixels per mm and 399 at 4.
      expect(pixels.at(-1)![0]).toBe(100 * pixelsPerMm - 1)
      return pixels.length
    })
    expect(Math.abs(widths[0]! - widths[1]!)).toBeLessThan(4)
  })
})
