/*
 * Times the chart model from building to painting, and prints the average milliseconds of a pass,
 * or megabytes for one number cache. The steps run from top to bottom and share state: the chart
 * of 20 series is built once and then copied, converted and updated, and the file that one step
 * writes is the input of the next. Later steps place charts on a test sheet, lay them out and
 * paint them on a single canvas. The last steps type into cells of a workbook, to show what charts
 * add to an edit.
 */
import { createCanvas } from '@napi-rs/canvas'
import { installTestFonts } from '../test/fonts'
import '../src/engine/word/text/registrations'
import '../src/engine/common/charts/data/cell-source'
import { insertDrawingIntoSheet } from '../src/engine/cell/model/drawings/sheet-drawings'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'
import { readChartSpace, writeChartSpace } from '../src/engine/common/binary/charts/chart-payload'
import { buildChartFromSeries } from '../src/engine/common/charts/model/build-chart'
import { changeChartType } from '../src/engine/common/charts/model/types/change-type'
import { referencesOf } from '../src/engine/common/charts/model/data/chart-references'
import type { CChartDrawing } from '../src/engine/common/charts/model/chart-drawing'
import { CChartSettings } from '../src/engine/common/charts/model/chart-settings'
import { ChartType } from '../src/engine/common/charts/model/types/chart-type'
import { CDataSource, textSource } from '../src/engine/common/charts/model/parts/records'
import { CChartSeriesData } from '../src/engine/common/charts/model/data/series-data'
import { NumberCache } from '../src/engine/common/charts/model/data/value-cache'
import '../src/engine/common/charts/painters/all-painters'
import { CTransform2D } from '../src/engine/common/drawing/format/transform'
import { placed } from '../src/engine/common/drawing/objects/drawings.test-model'
import { shapeFields } from '../src/engine/common/drawing/objects/drawing-props'
import { TestSheet } from '../src/engine/common/drawing/objects/shape/shapes.test-model'
import { CanvasGraphics } from '../src/engine/common/graphics/canvas-graphics'

const series = 20
const points = 1000

/**
 * Runs `pass` untimed for the warm-ups, then repeats it until 300 ms have gone by, and prints the
 * average. The clock is checked between passes only, so a pass of 70 ms runs five times and the
 * 350 ms are divided by 5. A pass that takes longer than 300 ms is timed once.
 */
function measure(what: string, pass: () => void, warmUps = 20): void {
  for (let warmUp = 0; warmUp < warmUps; warmUp++) pass()
  const start = performance.now()
  let passes = 0
  while (performance.now() - start < 300) {
    pass()
    passes++
  }
  console.log(`${what.padEnd(40)} ${((performance.now() - start) / passes).toFixed(3).padStart(8)} ms`)
}

/**
 * One wave of this sine takes about 314 points, so the 1000 points hold a little more than three
 * waves.
 */
const numbers = Array.from({ length: points }, (_, index) => Math.sin(index / 50))
const settings = new CChartSettings({ type: ChartType.columnClustered })
const build = () => {
  const data = Array.from({ length: series }, (_, index) => {
    const values = new CDataSource({ f: `Sheet1!$${index}:$${index}`, cache: NumberCache.of(numbers) })
    return new CChartSeriesData({ name: textSource(`Series ${index}`), values })
  })
  const chart = buildChartFromSeries(data, settings)
  // This check also narrows the type, so that callers get a `plotArea` that can't be missing.
  if (!chart?.plotArea) throw new Error('No chart')
  return { chart, plotArea: chart.plotArea }
}
const { chart, plotArea } = build()

/**
 * The series get neither a name nor a formula, only cached numbers, so the files written from such
 * a chart consist mainly of values.
 */
function chartOf(values: readonly Float64Array[]): CChartDrawing {
  const data = values.map(
    heights => new CChartSeriesData({ values: new CDataSource({ cache: new NumberCache(heights) }) }),
  )
  const built = buildChartFromSeries(data, settings)
  if (!built) throw new Error('No chart')
  return built
}

console.log(`A chart of ${series} series with ${points} points each`)
measure('build a chart', build)
measure('copy a chart', () => chart.copy())
measure('change the type of a chart', () => {
  // Both changes belong to one pass. The chart is a column chart again at the end, so each pass
  // starts from the same type, and the printed time covers two conversions.
  changeChartType(plotArea, ChartType.line)
  changeChartType(plotArea, ChartType.columnClustered)
})
const [reference] = referencesOf(chart)
/**
 * The two caches hold the same numbers in opposite order. `next++ % 2` alternates between them, so
 * each pass puts other values than the pass before.
 */
const caches = [NumberCache.of(numbers), NumberCache.of(numbers.toReversed())]
let next = 0
measure('update a chart after a cell has changed', () => reference?.putCache(caches[next++ % 2]))

const count = 100_000
globalThis.gc?.()
const before = process.memoryUsage()
/**
 * The indexes 0, 2, 4 up to 199,998 leave a gap after each number, so the cache can't be a plain
 * run of neighbouring values.
 */
const cache = NumberCache.from(Array.from({ length: count }, (_, index) => ({ index: 2 * index, value: index })))
globalThis.gc?.()
const { arrayBuffers, heapUsed } = process.memoryUsage()
/**
 * Without an exposed `gc`, the heap still holds the temporary objects that the cache was made
 * from. Heap growth therefore counts only when `gc` exists, while the growth of array buffers
 * counts in both cases.
 */
const bytes = arrayBuffers - before.arrayBuffers + (globalThis.gc ? heapUsed - before.heapUsed : 0)
console.log(`${count} numbers with gaps (${cache.count} points): ${(bytes / 1e6).toFixed(2)} MB`)

// Files

const million = chartOf([Float64Array.from({ length: 1_000_000 }, (_, index) => Math.sin(index))])
/**
 * The writing step replaces this empty array, so it has to run before the reading step.
 */
let file: Uint8Array = new Uint8Array()
measure('write a million numbers', () => (file = writeChartSpace(million)), 3)
measure('read a million numbers', () => void readChartSpace(file, false), 3)

// Layout and drawing

function chartOnSheet(type: ChartType, seriesCount: number, pointCount: number): CChartDrawing {
  const data = Array.from({ length: seriesCount }, (_, seriesIndex) => {
    // The values stay between 4 and 6. Each series is the one before it moved by one point: point
    // 6 of series 1 and point 7 of series 0 both give 5 + sin(1).
    const values = Array.from({ length: pointCount }, (_value, index) => 5 + Math.sin(index / 7 + seriesIndex / 7))
    return new CChartSeriesData({
      name: textSource(`Series ${seriesIndex}`),
      values: new CDataSource({ cache: NumberCache.of(values) }),
    })
  })
  const built = buildChartFromSeries(data, new CChartSettings({ type }))
  if (!built) throw new Error('No chart')
  return placed(built, { width: 100, height: 60 }, new TestSheet())
}

installTestFonts('gg')
/**
 * 800 by 480 pixels for 100 by 60 mm gives 8 pixels per millimetre in both directions, and matches
 * the size that `chartOnSheet` gives its charts.
 */
const canvas = createCanvas(800, 480)
const context = canvas.getContext('2d') as unknown as CanvasRenderingContext2D
const graphics = new CanvasGraphics(context, { width: 800, height: 480, widthMm: 100, heightMm: 60 })

/** Draws a chart, and waits until it is painted. Canvases only record what is drawn until a pixel is read. */
function paint(shown: CChartDrawing): void {
  shown.draw(graphics)
  context.getImageData(0, 0, 1, 1)
}

for (const [name, type] of [
  ['columns', ChartType.columnClustered],
  ['lines', ChartType.lineMarkers],
] as const) {
  const shown = chartOnSheet(type, 5, 50)
  let width = 100
  measure(`lay out 5 series of 50 ${name}`, () => {
    // The width switches between 99 and 100, so every layout gets a size that differs from the
    // previous one.
    width = width === 100 ? 99 : 100
    shapeFields.xfrm.set(shown, new CTransform2D({ offX: 0, offY: 0, extX: width, extY: 60 }))
    shown.recalculate()
  })
  // This step only paints. It relies on the step above, which has left the chart laid out.
  measure(`draw 5 series of 50 ${name}`, () => paint(shown))
}
for (const pointCount of [10_000, 100_000]) {
  const shown = chartOnSheet(ChartType.line, 1, pointCount)
  measure(`lay out and draw a line of ${pointCount} points`, () => {
    // Here the renderer is called directly, with no change of size before it, and the printed time
    // includes both layout and painting.
    shown.renderer.recalculate(shown)
    paint(shown)
  })
}

for (const [name, type, seriesCount, pointCount] of [
  ['20 x 50 columns in space', ChartType.columnClustered3D, 20, 50],
  ['a surface of 100 x 100', ChartType.surface, 100, 100],
  ['10,000 cells of a treemap', ChartType.treemap, 1, 10_000],
] as const) {
  const shown = chartOnSheet(type, seriesCount, pointCount)
  // Five warm-ups replace the usual 20, because they come on top of the timed passes and these
  // charts are large.
  measure(`lay out ${name}`, () => shown.renderer.recalculate(shown), 5)
  measure(
    `lay out and draw ${name}`,
    () => {
      shown.renderer.recalculate(shown)
      paint(shown)
    },
    5,
  )
}

// Cells

/** Creates a sheet with `chartCount` charts that show its cells A1:A1000. */
function sheetWithCharts(chartCount: number) {
  const { sheets, history } = testWorkbook({ Sheet1: numbers.map(String) })
  const [sheet] = sheets
  if (!sheet) throw new Error('No sheet')
  // One data source is handed to the series of all charts, so every chart refers to the same
  // thousand cells.
  const values = new CDataSource({ f: 'Sheet1!$A$1:$A$1000', cache: NumberCache.of(numbers) })
  const charts = Array.from({ length: chartCount }, () => {
    const built = buildChartFromSeries([new CChartSeriesData({ values })], new CChartSettings({ type: ChartType.line }))
    if (!built) throw new Error('No chart')
    shapeFields.xfrm.set(built, new CTransform2D({ offX: 0, offY: 0, extX: 100, extY: 60 }))
    insertDrawingIntoSheet(sheet, built)
    return built
  })
  // The counter runs on over all calls, and `% 7` makes the typed texts go 0, 1, up to 6 and then
  // 0 again. Two edits in a row therefore never type the same text.
  let typed = 0
  const typeInto = (address: string): void =>
    history.runAction(0, () => void sheet.getRangeByAddress(address)?.setValueText(String(typed++ % 7)))
  return { charts, typeInto }
}

const twenty = sheetWithCharts(20)
measure('type a number that 20 charts show', () => {
  // A500 lies inside A1:A1000, so this edit concerns the data of all twenty charts. They are
  // recalculated within the timed pass.
  twenty.typeInto('A500')
  for (const shown of twenty.charts) shown.recalculate()
})
for (const chartCount of [0, 1000]) {
  const { typeInto } = sheetWithCharts(chartCount)
  // C5 lies outside the data of the charts. The difference between the results for 0 and 1000
  // charts is what charts cost an edit that doesn't concern them.
  measure(`type beside the data of ${chartCount} charts`, () => typeInto('C5'))
}
