/*
 * Draws on a small real canvas and compares the pixels that are read back, so that overlay
 * geometry, page mapping and clearing are tested together. Most layers are cleared through
 * `clearOverlay`, which only works if the drawing code has reported its area; an `isEmpty` check
 * afterwards therefore finds anything painted outside the reported bounds. Dashes are checked as
 * recorded path points, and hatches as tiles of 8 × 8 values.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test } from 'vitest'
import { PresetPattern } from '../base/constants/drawing-codes'
import { platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { drawDashedLine } from './dashed-lines'
import { HatchPatternBrush } from './hatch-pattern-brush'
import { hatchPatterns } from './hatch-patterns'
import { Matrix2D } from './matrix-2d'
import { OverlayCanvas } from './overlay-canvas'
import { drawVerticalGuide, drawVerticalGuideDotted, roundedRectPath } from './slide-guides'
import { TrackDrawer } from './track-drawer'

const side = 60

// Some tests assign `platform.screen` or `platform.createCanvas`, which belong to a shared module,
// so the reset runs before each test and not just once.
beforeEach(resetEngine)

/** Creates an overlay. `show` returns its pixels as one text for each row, with "#" for every painted pixel. */
function overlay() {
  const canvas = createCanvas(side, side) as unknown as HTMLCanvasElement
  const context = canvas.getContext('2d')!
  const show = (x = 0, y = 0, width = side, height = side) => {
    const { data } = context.getImageData(x, y, width, height)
    // Looks only at the alpha byte, the last of four per pixel. White dots and faint soft edges
    // therefore count as painted too.
    const pixel = (column: number, row: number) => (data[(row * width + column) * 4 + 3] ? '#' : '.')
    return Array.from({ length: height }, (_, row) => Array.from({ length: width }, (_, x) => pixel(x, row)).join(''))
  }
  const isEmpty = () => show().every(row => !row.includes('#'))
  return { overlay: new OverlayCanvas(canvas), context, show, isEmpty }
}

describe('overlay', () => {
  test('clearOverlay clears only the reported area, unless a full clear is requested', () => {
    const { overlay: layer, context, show, isEmpty } = overlay()
    context.fillRect(0, 0, side, side)
    // The fill went straight to the context and was never reported, so the bounds are still empty
    // and nothing is cleared.
    layer.clearOverlay()
    expect(show()[0]).toBe('#'.repeat(side))
    layer.checkPoint(20, 20)
    layer.checkRect(30, 20, 10, 5)
    layer.clearOverlay()
    // The reports span x from 20 to 40. With the margin of 5 on both sides, columns 15 to 44 are
    // cleared, which leaves 15 painted pixels at either end.
    expect(show(0, 22, side, 1)).toEqual([`${'#'.repeat(15)}${'.'.repeat(30)}${'#'.repeat(15)}`])
    // A full clear also needs a report, because `clearOverlay` returns early while the bounds are
    // empty, before it looks at `needsFullClear`.
    layer.checkPoint(0, 0)
    layer.needsFullClear = true
    layer.clearOverlay()
    expect(isEmpty()).toBe(true)
  })

  test('a triangle points upwards from its base', () => {
    const { overlay: layer, context, show, isEmpty } = overlay()
    layer.stampTriangle(context, 0, 0, 4, { r: 1, g: 2, b: 3 }, true)
    // The even base of 4 is widened to 5 so that the tip is a single pixel. The base starts at x =
    // round((12 - 5) / 2) = 4 in row 6, and the tip is in row 4.
    expect(show(3, 3, 7, 4)).toEqual(['.......', '...#...', '..###..', '.#####.'])
    layer.clearOverlay()
    expect(isEmpty()).toBe(true)
  })

  test('guides have white dots between the coloured ones, and corners are only rounded if there is room', () => {
    const { overlay: layer, context, show } = overlay()
    drawVerticalGuide(layer, 10, { keepsOverlay: false })
    expect(show(10, 0, 1, 12).join('')).toBe('######.....#')
    expect([...context.getImageData(10, 1, 1, 1).data]).toEqual([255, 255, 255, 255])
    layer.clearOverlay()
    context.fillStyle = '#000'
    for (const [x, height] of [
      [0, 9],
      [20, 10],
    ] as const) {
      roundedRectPath(layer, x, 0, 20, height, 5)
      context.fill()
    }
    // A radius of 5 needs a height of 10. The first rectangle is only 9 high and keeps its square
    // corners, while the second is rounded, so its corner pixel at x = 20 stays empty.
    expect(show(0, 0, 21, 1)).toEqual([`${'#'.repeat(20)}.`])
  })

  test.each([
    ['to the right', [0, 0, 10, 0], [0, 0, 4, 0, 7, 0, 10, 0]],
    ['upwards', [0, 5, 0, 0], [0, 5, 0, 1]],
    ['nowhere if the line has no length', [3, 3, 3, 3], []],
  ] as const)('dashes run %s and end with the line', (_, [x1, y1, x2, y2], points) => {
    // Moves and lines go into the same flat list, so four numbers stand for one dash. With dashes
    // of 4 and gaps of 3, a length of 10 gives 0 to 4 and 7 to 10, the second one cut short by the
    // end of the line.
    const path: number[] = []
    const add = (x: number, y: number) => void path.push(x, y)
    drawDashedLine({ moveTo: add, lineTo: add }, x1, y1, x2, y2, 4, 3)
    expect(path).toEqual(points)
  })
})

describe('track drawer', () => {
  /** Page of 100 × 100 mm on 50 × 50 layout pixels. */
  const page = { left: 5, top: 5, right: 55, bottom: 55, width: 100, height: 100 }

  test('a selection rectangle looks the same when it is drawn from the opposite corner', () => {
    const pictures = [
      [20, 20, 40, 20],
      [60, 40, -40, -20],
    ].map(([x = 0, y = 0, width = 0, height = 0]) => {
      const { overlay: layer, show } = overlay()
      new TrackDrawer(layer, () => page).drawSelectionRect(x, y, width, height)
      return show()
    })
    expect(pictures[0]).toEqual(pictures[1])
    // A millimetre is half a pixel here and the page starts at 5, so the rectangle spans x from 15
    // to 35. The painted run begins one pixel earlier, at column 14.
    expect(pictures[0]![20]).toBe(`${'.'.repeat(14)}${'#'.repeat(22)}${'.'.repeat(24)}`)
  })

  test('handles and tracks are at their position on the page at any pixel ratio, and are cleared completely', () => {
    for (const pixelRatio of [1, 0.5]) {
      platform.screen = { pixelRatio, isTouch: true }
      const { overlay: layer, show, isEmpty } = overlay()
      const tracks = new TrackDrawer(layer, () => page)
      const moved = new Matrix2D().translate(10, 0)
      // `moved` takes x from 40 to 50 mm, which is 5 + 50 / 2 = 30 layout pixels, the same as y.
      // At a ratio of 0.5 that is device pixel 15.
      const center = Math.trunc(30 * pixelRatio)
      const corners = [
        { x: 10, y: 20 },
        { x: 60, y: 70 },
      ]
      for (const draw of [
        () => tracks.drawAdjustmentHandle(moved, 40, 50, true),
        () => tracks.drawControlPoints(moved, { x: 0, y: 0, after: { x: 40, y: 50 } }),
        () => tracks.drawPointPolygon([{ x: 40, y: 50 }, ...corners], moved),
        () => tracks.drawPolylineTrack([{ x: 40, y: 50 }, ...corners], moved),
        () => tracks.drawStateIcon(3, 48, 48),
      ]) {
        draw()
        expect(show(center - 1, center - 1, 3, 3).join('')).toContain('#')
        layer.clearOverlay()
        // Fails if a drawing method paints further than the reported area plus its margin.
        expect(isEmpty()).toBe(true)
      }
    }
  })

  test('drawings on a page follow its position in every frame, and the overlay itself uses pixels', () => {
    const { overlay: layer, context, show } = overlay()
    const tracks = new TrackDrawer(layer, index => (index === 1 ? { ...page, top: 25, bottom: 75 } : page))
    tracks.setTrackPage(1, { force: false })
    // This dash pattern and line width must not leak into the overlay's own lines, because `paint`
    // sets both again. Row 10 is therefore solid and one pixel thick.
    context.setLineDash([3, 3])
    context.lineWidth = 4
    layer.drawHorizontalLine(10, 0, side)
    drawVerticalGuideDotted(layer, 2)
    layer.stampTriangle(context, 40, 0, 4, { r: 1, g: 2, b: 3 }, true)
    expect(show(0, 9, side, 3)).toEqual(['.', '#', '.'].map(sign => sign.repeat(side)))
    expect(show(2, 0, 1, 4).join('')).toBe('#.#.')
    expect(show(43, 3, 7, 4).at(-1)).toBe('.#####.')
    // Two frames show that clearing keeps the page transform of the context. The square of 4 mm
    // covers 2 × 2 pixels from (5, 25), the corner of page 1, both times.
    for (let frame = 0; frame < 2; frame++) {
      layer.clearOverlay()
      tracks.graphics?.fillRect(0, 0, 4, 4)
      expect(show(4, 24, 4, 4)).toEqual(['....', '.##.', '.##.', '....'])
      // Makes the next clear cover the whole canvas, whatever the drawing itself has reported.
      layer.checkRect(0, 0, side, side)
    }
    layer.clearOverlay()
    tracks.drawSelectionRect(20, 20, 20, 20)
    // 20 mm down on page 1 is 25 + 10 = 35, and the border starts one pixel above.
    expect(show(20, 0, 1, side).join('').indexOf('#')).toBe(34)
  })

  test.each([true, false])(
    'handles are large enough for a finger, with page positions in device pixels: %s',
    isInDevicePixels => {
      platform.screen = { pixelRatio: 3, isTouch: true }
      const { overlay: layer, show } = overlay()
      layer.isInDevicePixels = isInDevicePixels
      // Either way the page fills the canvas: 60 device pixels, or 20 layout pixels at a ratio of
      // 3. The handle must be wider than 30 device pixels, which is 10 layout pixels.
      const ratio = isInDevicePixels ? 1 : 3
      const area = { left: 0, top: 0, right: side / ratio, bottom: side / ratio, width: 100, height: 100 }
      new TrackDrawer(layer, () => area).drawAdjustmentHandle(new Matrix2D(), 50, 50, false)
      expect(show(0, 30, side, 1).join('').replaceAll('.', '').length).toBeGreaterThan(30)
    },
  )

  test('whole drawings are painted over their page, half transparent', () => {
    const { overlay: layer, context } = overlay()
    const tracks = new TrackDrawer(layer, () => page)
    tracks.setTrackPage(0, { force: false })
    const { graphics } = tracks
    graphics!.fillRect(0, 0, 10, 10)
    // Keeps only the alpha values. Column 4 lies left of the page, and 128 is about half of 255.
    expect([...context.getImageData(4, 5, 3, 1).data.filter((_, i) => i % 4 === 3)]).toEqual([0, 128, 128])
    tracks.setTrackPage(0, { force: false })
    // Setting the same page again without `force` keeps the existing graphics object.
    expect(tracks.graphics).toBe(graphics)
  })
})

describe('hatches', () => {
  test('percentage hatches cover their part of the pixels, and lines continue in the next tile', () => {
    const share = (name: keyof typeof PresetPattern) =>
      hatchPatterns()[PresetPattern[name]]!.filter(value => value === 0).length / 0.64
    for (const name of Object.keys(PresetPattern) as (keyof typeof PresetPattern)[]) {
      expect(hatchPatterns()[PresetPattern[name]]).toHaveLength(64)
      const percentage = /^pct(\d+)/.exec(name)?.[1]
      // One pixel of 64 is about 1.6 percent, so a tile can't match exactly. For 20 percent, 13
      // zeros give 20.3 and pass, while 12 give 18.75 and fail.
      if (percentage) expect(Math.abs(share(name) - Number(percentage))).toBeLessThan(1)
    }
    // A diagonal hatch is the same after moving it by one pixel down and sideways, also across the edges.
    const shifted = (tile: Uint8Array, dx: number) =>
      tile.map((_, i) => tile[((Math.floor(i / 8) + 1) % 8) * 8 + ((i + dx + 8) % 8)]!)
    for (const [name, dx] of [
      ['dnDiag', 1],
      ['ltDnDiag', 1],
      ['dkDnDiag', 1],
      ['wdDnDiag', 1],
      ['upDiag', -1],
      ['ltUpDiag', -1],
      ['dkUpDiag', -1],
      ['wdUpDiag', -1],
    ] as const) {
      const tile = hatchPatterns()[PresetPattern[name]]!
      // The name is compared along with the tile only so that a failure shows which hatch is
      // affected.
      expect([name, shifted(tile, dx)]).toEqual([name, tile])
    }
  })

  test('a hatch brush has two colours, which can be changed', () => {
    platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
    const brush = new HatchPatternBrush(PresetPattern.horz)
    // Fetches the canvas anew for each reading and returns two pixels, one above the other: the
    // first colour, then the second.
    const corner = () => [...brush.getCanvas().getContext('2d')!.getImageData(0, 0, 1, 2).data]
    brush.setColors(255, 0, 0, 255, 0, 0, 255, 255)
    expect(corner()).toEqual([255, 0, 0, 255, 0, 0, 255, 255])
    brush.setColors(0, 255, 0, 255, 0, 0, 255, 0)
    // With an alpha of 0 the blue is lost, because a canvas stores colours multiplied by their
    // alpha.
    expect(corner()).toEqual([0, 255, 0, 255, 0, 0, 0, 0])
  })
})
