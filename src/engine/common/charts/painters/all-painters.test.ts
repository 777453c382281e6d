/*
 * Draws charts onto a small real canvas to check the painters as a whole. The first test runs
 * nearly every chart type through extreme numbers and viewing angles, and passes if a renderer
 * accepts the chart and drawing does not throw. The second counts pixels to check that thin slices
 * keep their colour. In both, a chart is placed on a sheet before it is drawn.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { solidFillFromRgb } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { CChartRenderer } from '../layout/chart-renderer'
import { ChartType } from '../model/types/chart-type'
import { seriesOf } from '../model/chart-walks'
import { chartOf } from '../model/charts.test-model'
import { chartModelFields } from '../model/parts/chart-model'
import { CView3D } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import './all-painters'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const { ofPie, regionMap, unknown } = ChartType
/** Chart types that are never drawn. */
const undrawnTypes: ReadonlySet<ChartType> = new Set([ofPie, regionMap, unknown])
/**
 * Types come from ChartType itself, so a newly added one is tested without further work unless it
 * is listed as undrawn.
 */
const types = Object.entries(ChartType).filter(([, type]) => !undrawnTypes.has(type))

const usual = '1 -2 3 40 5 6 7 8'
const fromAbove = new CView3D({
  rotX: 90,
  rotY: 359,
  rAngAx: false,
  perspective: 240,
  depthPercent: 2000,
  hPercent: 500,
})
const fromBelow = new CView3D({ rotX: -90, rotY: 180, rAngAx: true, depthPercent: 20, hPercent: 5 })
/**
 * The numbers cover a single value, a range of zero width, dashes among negative values, and
 * magnitudes whose squares leave the range of a double: 1e300 squared is Infinity, 1e-300 squared
 * is 0.
 */
const cases: readonly (readonly [numbers: string, view?: CView3D])[] = [
  ...['5', '0 0 0', '-1 - -3', '1e300 -1e300 1e-300'].map(numbers => [numbers] as const),
  [usual, fromAbove],
  [usual, fromBelow],
]

test.each(types)('a chart of type %s is painted with unusual numbers and from unusual angles', (_, type) => {
  const context = createCanvas(120, 80).getContext('2d') as unknown as CanvasRenderingContext2D
  const graphics = new CanvasGraphics(context, { width: 120, height: 80, widthMm: 120, heightMm: 80 })
  for (const [numbers, view] of cases) {
    const chart = chartOf(type, ...['A', 'B', 'C', 'D'].map(name => `${name}: ${numbers}`))
    // Only charts that already have a 3-D view get the unusual one. Flat types keep their view and
    // are just drawn again with the usual numbers.
    if (view && chart.chart?.props.view3D) chartModelFields.view3D.set(chart.chart, view)
    const { renderer } = placed(chart, { width: 120, height: 80 }, new TestSheet())
    // Without this check, a type that no chart renderer accepts could pass, as the rest only
    // requires that nothing throws.
    expect(renderer instanceof CChartRenderer && renderer.canDraw(chart)).toBe(true)
    chart.draw(graphics)
  }
})

test.each(['pie', 'pie3D', 'doughnut'] as const)(
  "the outlines of hundreds of slices don't cover their fill: %s",
  type => {
    // Gives 450 values with a sum of 900, so a slice of value 1 spans 360 / 900 = 0.4 degrees and
    // one of value 3 spans 1.2.
    const chart = chartOf(ChartType[type], `A: ${'1 2 3 '.repeat(150).trim()}`)
    // The outlines are white so that fill hidden beneath them drops out of the count below.
    const line = new CShapeProps({ ln: new CLineSpec({ w: 19_050, fill: solidFillFromRgb(255, 255, 255) }) })
    for (const series of seriesOf(chart.plotArea)) seriesFields.spPr.set(series, line)
    const context = createCanvas(120, 80).getContext('2d')
    const graphics = new CanvasGraphics(context as unknown as CanvasRenderingContext2D, {
      width: 120,
      height: 80,
      widthMm: 120,
      heightMm: 80,
    })
    placed(chart, { width: 120, height: 80 }, new TestSheet())
    chart.draw(graphics)
    const { data } = context.getImageData(0, 0, 120, 80)
    let coloured = 0
    for (let at = 0; at < data.length; at += 4) {
      const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(at, at + 4)
      // White has a minimum of 255 and is left out, as are pale greys and transparent pixels. A
      // saturated colour has at least one low channel and counts.
      if (alpha > 0 && Math.min(red, green, blue) < 200) coloured++
    }
    // The picture has 120 × 80 = 9600 pixels, so a little over 5% must show colour.
    expect(coloured).toBeGreaterThan(500)
  },
)
