/*
 * Runs the masks on an opaque red box and judges them by the alpha values that are left. The first
 * suite takes each filter through seven progress values in both modes, and checks that the picture
 * goes from almost hidden to almost complete. The second test looks at single points at half
 * progress, which finds masks that work in the wrong direction but still pass the first suite.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test } from 'vitest'
import { platform } from '../../../common/base/platform'
import { resetEngine } from '../../../common/base/reset-engine'
import { EffectMaskRenderer } from './effect-masks'
import { findMask } from './filters'

beforeEach(() => {
  resetEngine()
  // The masks create their working copies and the tile of "dissolve" through this function, so it
  // must work without a browser.
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
})

/**
 * Neither side is a multiple of the masks' six cells or sixteen stairs, so edges have to be
 * rounded: a cell across is 93 / 6 = 15.5 pixels.
 */
const width = 93
const height = 62

function redBox(): EffectMaskRenderer {
  const canvas = platform.createCanvas(width, height)
  const context = canvas.getContext('2d')!
  context.fillStyle = '#f00'
  context.fillRect(0, 0, width, height)
  return new EffectMaskRenderer({ canvas, scale: 1, x: 0, y: 0, noText: false, brush: undefined, pen: undefined })
}

const alphas = ({ canvas }: EffectMaskRenderer): number[] => {
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, width, height)
  // Alpha is the last of the four bytes of a pixel. The pixel at column x and row y gets the index
  // y * width + x.
  return Array.from({ length: width * height }, (_, i) => data[4 * i + 3]!)
}
const shown = (picture: EffectMaskRenderer): number =>
  alphas(picture).reduce((sum, alpha) => sum + alpha / 255, 0) / (width * height)

const filters = [
  'checkerboard(across)',
  'checkerboard(down)',
  'randombar(horizontal)',
  'randombar(vertical)',
  'dissolve',
  'wedge',
  'wheel(1)',
  'wheel(4)',
  'circle(in)',
  'circle(out)',
  'diamond(in)',
  'diamond(out)',
  'box(in)',
  'box(out)',
  'plus(in)',
  'plus(out)',
  'strips(downLeft)',
  'strips(downRight)',
  'strips(upLeft)',
  'strips(upRight)',
  'wipe(left)',
  'wipe(right)',
  'wipe(up)',
  'wipe(down)',
  'blinds(horizontal)',
  'blinds(vertical)',
  'barn(inVertical)',
  'barn(outVertical)',
  'barn(inHorizontal)',
  'barn(outHorizontal)',
  'slide(fromLeft)',
  'slide(fromRight)',
  'slide(fromTop)',
  'slide(fromBottom)',
]

describe.each(filters)('%s', filter => {
  test.each([
    ['reveals', 0],
    ['hides', 1],
  ] as const)('%s the picture step by step', (_, mode) => {
    const mask = findMask(filter)!
    const picture = redBox()
    // All steps draw on the one working canvas of `picture`, which the next mask clears. The
    // alphas must therefore be read before the next step.
    const steps = [0.001, 0.1, 0.25, 0.5, 0.75, 0.9, 0.999].map(progress => {
      const masked = mask(picture, progress, mode)
      return { part: shown(masked), alphas: alphas(masked) }
    })
    // Hiding backwards is the same as revealing, so the checks below fit both modes.
    if (mode === 1) steps.reverse()
    // The limits leave room for rounding to whole pixels. At 0.001, "plus(out)" still shows a
    // column one pixel wide, which is 1 / 93 of the picture.
    expect(steps[0]!.part).toBeLessThan(0.06)
    expect(steps.at(-1)!.part).toBeGreaterThan(0.94)
    // These filters move the picture instead of uncovering it in place, so only their ends are
    // checked.
    if (filter.startsWith('slide')) return
    steps.slice(1).forEach((step, i) => {
      // `steps[i]` is the step before `step`, because the list was cut by one. The margin of 8
      // ignores small differences at smoothed edges.
      const lost = steps[i]!.alphas.filter((alpha, pixel) => alpha > step.alphas[pixel]! + 8).length
      // Up to one row and one column of pixels may disappear again from one step to the next.
      expect(lost).toBeLessThan(width + height)
    })
  })
})

test('masks show the expected part of the picture at half of their progress', () => {
  const picture = redBox()
  // `x` and `y` are fractions of the picture. The point (0.8, 0.4) is column 74 in row 24.
  const isShown = (filter: string, x: number, y: number, mode: 0 | 1 = 0): boolean =>
    alphas(findMask(filter)!(picture, 0.5, mode))[Math.floor(y * height) * width + Math.floor(x * width)]! > 128
  // The wheel turns clockwise from the top.
  expect([isShown('wheel(1)', 0.8, 0.4), isShown('wheel(1)', 0.2, 0.4)]).toEqual([true, false])
  // At half progress the wedge has opened by 90 degrees to both sides of the top, so it shows the
  // upper half.
  expect([isShown('wedge', 0.5, 0.2), isShown('wedge', 0.5, 0.8)]).toEqual([true, false])
  expect([isShown('wipe(left)', 0.2, 0.5), isShown('wipe(left)', 0.2, 0.5, 1)]).toEqual([true, false])
  expect([isShown('wipe(up)', 0.5, 0.2), isShown('wipe(down)', 0.5, 0.2)]).toEqual([true, false])
  expect([isShown('circle(in)', 0.5, 0.5), isShown('circle(out)', 0.5, 0.5)]).toEqual([false, true])
  // Half progress gives 16 stairs of 1 / 16 each, which run from corner to corner. The two points
  // lie far from them on opposite sides.
  expect([isShown('strips(downLeft)', 0.9, 0.1), isShown('strips(downLeft)', 0.1, 0.9)]).toEqual([true, false])
  expect([isShown('strips(upRight)', 0.9, 0.1), isShown('strips(upRight)', 0.1, 0.9)]).toEqual([false, true])
  expect([isShown('strips(upLeft)', 0.9, 0.9), isShown('strips(upLeft)', 0.1, 0.1)]).toEqual([true, false])
  expect(findMask('fade')).toBeUndefined()
})
