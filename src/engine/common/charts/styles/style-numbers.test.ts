/*
 * Tests how the style number of a chart determines its fills and lines, and when properties of its
 * own take precedence. `styled` makes a chart whose own formatting is cleared, so that the colours
 * come from the number, and places it on a page. The tests then read the calculated brushes and
 * pens, as hex strings made by `hex`. After a later change they call `recalculate` before reading
 * again.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../../word/text/registrations'
import { c_oZylFill } from '../../base/constants/drawing-codes'
import { resetEngine } from '../../base/reset-engine'
import { solidFillFromRgb, type CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { ChartType } from '../model/types/chart-type'
import { chartOf } from '../model/charts.test-model'
import { axisFields } from '../model/parts/axes'
import { chartModelFields } from '../model/parts/chart-model'
import { plotAreaFields } from '../model/parts/plot-area'
import { CChartWall } from '../model/parts/records'

beforeEach(resetEngine)

function styled(style: number, type: ChartType = ChartType.columnClustered, page = new TestSheet()): CChartDrawing {
  const chart = chartOf(type)
  shapeFields.fill.put(chart, undefined)
  shapeFields.ln.put(chart, undefined)
  chartFields.chartStyle.put(chart, undefined)
  chartFields.style.put(chart, style)
  plotAreaFields.spPr.put(chart.plotArea!, undefined)
  // Only walls that exist are replaced by empty ones, so a chart without walls doesn't gain any.
  for (const wall of ['backWall', 'floor', 'sideWall'] as const) {
    if (chart.chart!.props[wall]) chartModelFields[wall].put(chart.chart!, new CChartWall())
  }
  for (const axis of chart.plotArea!.axes) {
    axisFields.spPr.put(axis, undefined)
    // Empty properties keep the gridlines but leave their look to the style, whereas undefined
    // would mean that the axis has none.
    if (axis.props.majorGridlines) axisFields.majorGridlines.put(axis, new CShapeProps())
  }
  // Placing comes after the clearing because the tests read the looks right away, without another
  // `recalculate`.
  return placed(chart, {}, page)
}

/**
 * A missing fill and an explicit "no fill" both give "none", and opacity is ignored. Channels are
 * padded to two digits, so 1, 2, 3 becomes "010203".
 */
function hex(fill: Readonly<CFillSpec> | undefined): string | undefined {
  if (!fill || fill.type === c_oZylFill.FILL_TYPE_NOFILL) return 'none'
  const { R, G, B } = fill.getRGBAColor()
  return [R, G, B].map(channel => channel.toString(16).padStart(2, '0')).join('')
}

test('the style number determines the colours of the chart area, its line and the plot area', () => {
  const colorsOf = (style: number) => {
    const { brush, pen, plotArea } = styled(style)
    return [brush, pen?.fill, plotArea?.brush].map(hex)
  }
  expect(colorsOf(2)).toEqual(['ffffff', 'bfbfbf', 'ffffff'])
  expect(colorsOf(36)).toEqual(['ffffff', 'bfbfbf', 'cd7371'])
  expect(colorsOf(48)).toEqual(['000000', 'ffffff', 'f2f2f2'])
})

test('the plot area of pies and 3-D charts has no fill', () => {
  expect([ChartType.pie, ChartType.columnClustered3D].map(type => hex(styled(48, type).plotArea?.brush))).toEqual([
    'none',
    'none',
  ])
})

test('a chart on a slide has no frame, except in previews', () => {
  const slide = new TestSheet()
  slide.drawingParentKind = 'slide'
  const chart = styled(2, ChartType.line, slide)
  expect(hex(chart.pen?.fill)).toBe('none')
  // The pen was already calculated for a slide, so the chart is notified and recalculated before
  // the frame is expected.
  chart.isPreview = true
  chart.onParentChanged()
  chart.recalculate()
  expect(hex(chart.pen?.fill)).toBe('bfbfbf')
})

test('the fill and line of the chart itself override its style', () => {
  const chart = styled(2)
  shapeFields.fill.set(chart, solidFillFromRgb(1, 2, 3))
  // This line has a width but no fill, so the expected pen combines its 38,100 EMU (3 points) with
  // the grey of the style.
  shapeFields.ln.set(chart, new CLineSpec({ w: 38_100 }))
  chart.recalculate()
  expect([hex(chart.brush), hex(chart.pen?.fill), chart.pen?.w]).toEqual(['010203', 'bfbfbf', 38_100])
})

test('the floor and the side wall are darker than the back wall', () => {
  const chart = styled(34, ChartType.columnClustered3D)
  const { backWall, floor, sideWall } = chart.chart!.walls
  // Listed from lightest to darkest: 0x33, 0x21 and 0x1c are 51, 33 and 28.
  expect([backWall, sideWall, floor].map(look => hex(look?.brush))).toEqual(['333333', '212121', '1c1c1c'])
  expect([floor?.pen?.w, sideWall?.pen]).toEqual([9525, undefined])
  const red = new CShapeProps({ fill: solidFillFromRgb(255, 0, 0) })
  // The wall is changed on a copy and set through its field, and its own red fill then replaces
  // the style's.
  const wall = chart.chart!.props.backWall!.copy()
  wall.spPr = red
  chartModelFields.backWall.set(chart.chart!, wall)
  chart.recalculate()
  expect(hex(chart.chart!.walls.backWall?.brush)).toBe('ff0000')
})

test('gridlines and axes have lines in the colour of the style', () => {
  const [categories, values] = styled(2).plotArea!.axes
  // The category axis has no major gridlines here, so it gets no pen for them, though its own line
  // has one.
  expect([categories?.gridPens.major, hex(values?.gridPens.major?.fill), hex(categories?.pen?.fill)]).toEqual([
    undefined,
    'bfbfbf',
    'bfbfbf',
  ])
})
