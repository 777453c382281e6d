/*
 * Checks that previews are laid out at one fixed width, leave the chart as it was and come out in
 * the expected picture sizes. One test swaps in a renderer that only notes the sizes it is asked
 * to lay out. The other uses the registered painting and reads the size back from the finished
 * picture.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { millimetresPerPixel } from '../../base/constants/units'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { updateView, zyl_getPreview } from './chart-preview'
import { createChartRenderer, registerChartRenderer } from './chart-renderer'
import { ChartType } from './types/chart-type'
import { bytesOfChart, chartOf } from './charts.test-model'

/**
 * Keeps the value from before the tests run. The import itself changes with every registration, so
 * reading it in `afterEach` would only return the fake renderer.
 */
const createRenderer = createChartRenderer

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})
afterEach(() => registerChartRenderer(createRenderer))

test('a preview of any size has the layout of a chart that is 478 pixels wide, and does not change the chart', () => {
  const sizes: number[][] = []
  registerChartRenderer(() => ({
    recalculate: ({ extX, extY }) => sizes.push([extX, extY].map(length => Math.round(length / millimetresPerPixel))),
    draw() {},
    getObjectPosition: () => undefined,
  }))
  const chart = placed(chartOf(ChartType.line), { x: 5, width: 70, height: 40 }, new TestSheet())
  const before = bytesOfChart(chart)
  // Drops what was noted before this point, so that only the layouts of the two previews count.
  sizes.length = 0
  updateView(chart, createCanvas(956, 200) as unknown as HTMLCanvasElement)
  updateView(chart, createCanvas(0, 200) as unknown as HTMLCanvasElement)
  // For 956 x 200 pixels, the height is 478 * 200 / 956 = 100. The canvas without width adds no
  // entry, as `updateView` returns before it makes a copy.
  expect(sizes.at(-1)).toEqual([478, 100])
  expect([chart.x, chart.extX, chart.isPreview, bytesOfChart(chart)]).toEqual([5, 70, false, before])
})

test('a preview is smaller if another chart of the same type is shown too', async () => {
  const [first, second, other] = [ChartType.pie, ChartType.pie, ChartType.line].map(type =>
    placed(chartOf(type), {}, new TestSheet()),
  )
  const sizeOf = async (address: string): Promise<readonly number[]> => {
    const { width, height } = await loadImage(address)
    return [width, height]
  }
  const together = [first!, second!, other!]
  // The picture size is multiplied by the pixel ratio of the screen, so these numbers hold for a
  // ratio of 1.
  expect(await sizeOf(zyl_getPreview(first!, undefined, together))).toEqual([210, 120])
  expect(await sizeOf(zyl_getPreview(other!, undefined, together))).toEqual([430, 258])
  expect(await sizeOf(zyl_getPreview(first!, { width: 50, height: 30 }))).toEqual([50, 30])
})
