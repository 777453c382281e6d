/*
 * Checks charts built from nothing but a type, mostly through chartOf, and reads the results from
 * the model without drawing anything. One table-driven test goes through nearly all chart types
 * and compares plots, axes and series numbers. The tests after it pin down single defaults: series
 * flags, axis directions, 3-D views, unique axis ids and refused series counts. The engine is
 * reset before each test.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { ChartType } from './types/chart-type'
import { chartOf, describeData } from './charts.test-model'
import { axesOf, partnerOf, resolveMainAxes } from './main-axes'
import { chartModelFields } from './parts/chart-model'
import { plotAreaFields } from './parts/plot-area'
import { createPlot } from './parts/plots'
import { CView3D } from './parts/records'
import { getChartType } from './types/plot-type'
import { getView3D, isThreeD } from './view-3d'

beforeEach(resetEngine)

/**
 * These two types are left out of the table below, so nothing here expects chartOf to build them.
 */
const fromFilesOnly: readonly ChartType[] = [ChartType.unknown, ChartType.regionMap]
const types = Object.entries(ChartType).filter(([, type]) => !fromFilesOnly.includes(type))

describe('new charts of every type', () => {
  test.each(types)('a chart of type %s has the right plots, axes and series', (_, type) => {
    const chart = chartOf(type)
    const { plotArea } = chart
    // A custom combination is recognised from its plots as a column and line combination, so its
    // own type doesn't come back.
    expect(getChartType(plotArea)).toBe(type === ChartType.comboCustom ? ChartType.comboColumnLine : type)
    // Without data arguments, a stock chart must have four series, types numbered 50 to 57 two,
    // and the others three.
    expect(describeData(chart)).toHaveLength(type === ChartType.stock ? 4 : type >= 50 && type < 58 ? 2 : 3)
    for (const plot of plotArea?.plots ?? []) {
      expect(axesOf(plot).map(partnerOf)).not.toContain(undefined)
      // Compares the numbers within each plot, not with positions, so the second plot of a
      // combination may start above 0.
      expect(plot.series.map(({ props }) => props.idx)).toEqual(plot.series.map(({ props }) => props.order))
    }
  })
})

test('new lines are straight and new bars keep their colour below zero, also in other programs', () => {
  const propsOf = (type: ChartType) => chartOf(type).plotArea!.plots[0]!.series[0]!.props
  // Both flags must be stored as false. A missing property would be undefined and fail.
  expect([propsOf(ChartType.line).smooth, propsOf(ChartType.barClustered).invertIfNegative]).toEqual([false, false])
})

test('horizontal bar charts have a vertical category axis', () => {
  const positions = (type: ChartType) => {
    const { categoryAxis, valueAxis } = resolveMainAxes(chartOf(type).plotArea!)
    return [categoryAxis?.isHorizontal, valueAxis?.isHorizontal]
  }
  expect(positions(ChartType.columnClustered)).toEqual([true, false])
  expect(positions(ChartType.barStacked)).toEqual([false, true])
})

test('the main plot is the first one that is not a pie, and surfaces are seen from above at an angle', () => {
  const { plotArea } = chartOf(ChartType.columnClustered)
  const [columns] = plotArea!.plots
  // Puts a pie in front of the columns, so simply taking the first plot would give the wrong
  // answer.
  plotAreaFields.charts.set(plotArea!, [createPlot('pie'), columns!])
  expect(resolveMainAxes(plotArea!).plot).toBe(columns)
  const surface = chartOf(ChartType.surface).chart!
  // The empty view replaces the one from creation, so 15 and 20 must come from the fallback in
  // getView3D.
  chartModelFields.view3D.set(surface, new CView3D())
  expect(getView3D(surface)).toMatchObject({ rotX: 15, rotY: 20 })
})

test('axes of different charts never have the same id', () => {
  const ids = [1, 2].flatMap(() => chartOf(ChartType.surface).plotArea!.axes.map(({ props }) => props.axId))
  // Two charts with three axes each give six ids. A shared id would make the set smaller.
  expect(new Set(ids).size).toBe(6)
})

test('new 3-D charts have a suitable view, and a floor without thickness', () => {
  const viewOf = (type: ChartType) => {
    const { view3D, floor } = chartOf(type).chart!.props
    return [view3D?.rotX, view3D?.rotY, view3D?.rAngAx, view3D?.perspective, floor?.thickness]
  }
  expect(viewOf(ChartType.contour)).toEqual([90, 0, false, 0, 0])
  expect(viewOf(ChartType.surface)).toEqual([15, 20, false, 30, 0])
  expect(viewOf(ChartType.pie3D)).toEqual([30, 0, true, undefined, 0])
  expect(viewOf(ChartType.columnStacked3D)).toEqual([15, 20, true, undefined, 0])
  expect(isThreeD(chartOf(ChartType.columnStacked))).toBe(false)
})

test('a chart is not created if it has the wrong number of series for its type', () => {
  // buildChartFromSeries answers a wrong count with undefined, but chartOf is expected to throw.
  expect(() => chartOf(ChartType.stock, 'A: 1', 'B: 2')).toThrow()
  expect(() => chartOf(ChartType.comboAreaColumn, 'A: 1')).toThrow()
})
