/*
 * Converts the plot area of a chart, with its axes and plots, to JSON and back. Writing takes just
 * the properties. Reading builds the model object first and then repairs it: the axes get fresh
 * ids, references follow them, and the sides of the axes are corrected last, when the references
 * are already final.
 */
import { list, type Kind } from '../../base/records/records'
import { correctAxisSides } from '../../charts/layout/axis-sides'
import { newAxisId } from '../../charts/model/axis-builders'
import type { ChartAxis } from '../../charts/model/parts/axes'
import { CExtendedAxis } from '../../charts/model/parts/extended-parts'
import { CChartPlotArea, CChartPlotAreaProps } from '../../charts/model/parts/plot-area'
import { CDataTable } from '../../charts/model/parts/records'
import { isObject, jsonObject, jsonValue } from '../json-forms'
import { operations } from '../operations'
import { spPr } from '../shape-properties'
import { axis } from './axes'
import { manualLayout, txPr } from './chart-forms'
import { extendedAxis, plotAreaRegion } from './extended'
import { charts } from './plots'

/**
 * The class decides the format when writing, and the type "axis" decides it when reading. JSON
 * without that type is read as an ordinary axis.
 */
const anyAxis: Kind<ChartAxis | CExtendedAxis> = jsonValue<ChartAxis | CExtendedAxis>(
  value => (value instanceof CExtendedAxis ? extendedAxis.toPlain(value) : axis.toPlain(value)),
  plain => (isObject(plain) && plain.type === 'axis' ? extendedAxis : axis).fromPlain(plain),
)

const props = jsonObject(CChartPlotAreaProps, {
  axId: list(anyAxis),
  dTable: jsonObject(CDataTable, { spPr, txPr }),
  layout: manualLayout,
  spPr,
  charts,
  plotAreaRegion,
})

export const plotArea: Kind<CChartPlotArea> = jsonValue<CChartPlotArea>(
  area => props.toPlain(area.props),
  plain => {
    const areaProps = props.fromPlain(plain)
    if (!areaProps) return undefined
    const area = new CChartPlotArea(areaProps)
    renumberAxes(area)
    correctAxisSides(area)
    return area
  },
)

/** Gives all axes new ids, and removes references to missing axes. */
function renumberAxes({ axes, plots }: CChartPlotArea): void {
  const ids = new Map<number | undefined, number>()
  const newIds = axes.map(({ props: { axId } }) => {
    const id = newAxisId(axes)
    // If two axes have the same old id, references to it go to the first one.
    if (axId !== undefined && !ids.has(axId)) ids.set(axId, id)
    return id
  })
  for (const [i, axis] of axes.entries()) {
    const next = axis.props.copy()
    next.axId = newIds[i]
    // No entry has the key undefined, so an axis without crossAx stays without one.
    next.crossAx = ids.get(next.crossAx)
    axis.putProps(next.share())
  }
  for (const plot of plots) {
    const next = plot.props.copy()
    // With old ids 5 and 7, a plot with [5, 9] keeps just the new id of 5.
    next.axId = next.axId?.flatMap(id => ids.get(id) ?? [])
    plot.putProps(next.share())
  }
}

export const [writePlotArea, readPlotArea] = operations(plotArea)
