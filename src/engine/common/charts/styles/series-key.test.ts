/*
 * Tests legend keys by painting them on a small real canvas and comparing the result as text.
 * `sampleOf` builds a chart of the given type, paints the key of its first series with
 * `drawSample` and turns the opacity of the pixels into characters, so colours play no part in the
 * comparison.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { MarkerSymbol } from '../model/chart-codes'
import { ChartType } from '../model/types/chart-type'
import { seriesOf } from '../model/chart-walks'
import { chartOf } from '../model/charts.test-model'
import { CChartMarker } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { drawSample } from './series-key'

beforeEach(resetEngine)

/**
 * Returns a picture of a legend key in which a character represents 2 × 2 pixels: "#" is painted, "+" is paler, "." is
 * empty.
 */
function sampleOf(type: ChartType, symbol?: MarkerSymbol): string {
  const chart = placed(chartOf(type), {}, new TestSheet())
  const [series] = seriesOf(chart.plotArea)
  // At 96 pixels per inch, 9 points are 12 pixels, so the marker takes up the full height of the
  // canvas.
  if (symbol !== undefined) seriesFields.marker.set(series!, new CChartMarker({ symbol, size: 9 }))
  const canvas = createCanvas(24, 12)
  drawSample(series!, canvas as unknown as HTMLCanvasElement)
  const { data } = canvas.getContext('2d').getImageData(0, 0, 24, 12)
  const rows = Array.from({ length: 6 }, (_, y) =>
    Array.from({ length: 12 }, (_, x) => {
      // Each pixel has four bytes, the last being its opacity. For x = 5 and y = 1 the first pixel
      // is 2 * 24 + 10 = 58, and the block is 58, 59, 82 and 83: columns 10 and 11 of pixel rows 2
      // and 3.
      const pixels = [0, 1, 24, 25].map(offset => data[(2 * y * 24 + 2 * x + offset) * 4 + 3] ?? 0)
      // The most opaque pixel decides, so a thin line that covers only part of a block still
      // shows.
      const alpha = Math.max(...pixels)
      return alpha > 170 ? '#' : alpha > 60 ? '+' : '.'
    }).join(''),
  )
  return rows.join('\n')
}

test('the legend key of a column is its fill, and that of a line is a piece of the line with its marker', () => {
  expect(sampleOf(ChartType.columnClustered)).toBe(Array(6).fill('############').join('\n'))
  // The line runs at y = 6, the border between the third and fourth rows of characters, so it
  // marks both.
  expect(sampleOf(ChartType.line)).toMatchInlineSnapshot(`
    "............
    ............
    ############
    ############
    ............
    ............"
  `)
  expect(sampleOf(ChartType.lineMarkers, MarkerSymbol.diamond)).toMatchInlineSnapshot(`
    ".....##.....
    ....####....
    ############
    ############
    ....####....
    .....##....."
  `)
  expect(sampleOf(ChartType.scatter, MarkerSymbol.triangle)).toMatchInlineSnapshot(`
    ".....##.....
    .....##.....
    ....####....
    ....####....
    ...######...
    ...######..."
  `)
  expect(sampleOf(ChartType.scatter, MarkerSymbol.circle)).toMatchInlineSnapshot(`
    "....####....
    ...######...
    ...######...
    ...######...
    ...######...
    ....####...."
  `)
  expect(sampleOf(ChartType.scatter, MarkerSymbol.x)).toMatchInlineSnapshot(`
    "...#....#...
    ....#..#....
    .....##.....
    .....##.....
    ....#..#....
    ...#....#..."
  `)
})
