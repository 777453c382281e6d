/** Stores the plot area of a chart, which connects its plots with their axes. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { childRecords, UnreadRecords, writeUnread } from '../../base/records/forms'
import { Kind } from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { correctAxisSides } from '../../charts/layout/axis-sides'
import { axesOf, partnerOf } from '../../charts/model/main-axes'
import type { AxisKind, ChartAxis } from '../../charts/model/parts/axes'
import { CChartModel } from '../../charts/model/parts/chart-model'
import { CChartPlotArea, CChartPlotAreaProps } from '../../charts/model/parts/plot-area'
import type { ChartPlot } from '../../charts/model/parts/plots'
import { CDataTable } from '../../charts/model/parts/records'
import { createAxes } from '../../charts/model/types/plots-with-axes'
import { numbered } from '../stored-fields'
import { storedAxes } from './axis-records'
import { boolElement, shapeProps, textProps } from './chart-kinds'
import { storedLayout } from './layout-records'
import { recordOfPlot, storedPlots } from './plot-records'
import { AxisRecord, dataTableNumbers, PlotAreaRecord } from './record-numbers'

const dataTable = childRecords(
  CDataTable,
  numbered(dataTableNumbers, {
    showHorzBorder: boolElement,
    showVertBorder: boolElement,
    showOutline: boolElement,
    showKeys: boolElement,
    spPr: shapeProps,
    txPr: textProps,
  }),
)

/**
 * Turns `AxisRecord` around for reading, so that the type of a record leads to the form of its
 * axis: 17 gives the form of a value axis, 20 that of a series axis. Writing looks up both by
 * `axisKind` instead.
 */
const axesByRecord: ReadonlyMap<number, Kind<ChartAxis>> = new Map(
  (Object.keys(AxisRecord) as AxisKind[]).map(kind => [AxisRecord[kind], storedAxes[kind]]),
)

/** Stores a plot area. The order of plots and axes is kept, because plots are painted in that order. */
class PlotAreaKind extends Kind<CChartPlotArea> {
  write(stream: MemoryStream, { props, plots, axes, parent }: CChartPlotArea): void {
    const writer = new BinaryCommonWriter(stream)
    // Needed by `recordOfPlot`, which tells the two surface records apart by the view of the
    // chart. A plot area outside a chart can still be written, but its surface plot then gets
    // `Surface` (15), however it is seen.
    const chart = parent instanceof CChartModel ? parent : undefined
    writer.writeValue(PlotAreaRecord.Layout, storedLayout, props.layout)
    for (const plot of plots) {
      const type = recordOfPlot(plot, chart)
      const form = storedPlots.get(type)
      if (form) writer.writeValue(type, form, plot)
    }
    for (const axis of axes) writer.writeValue(AxisRecord[axis.axisKind], storedAxes[axis.axisKind], axis)
    writer.writeValue(PlotAreaRecord.DataTable, dataTable, props.dTable)
    writer.writeValue(PlotAreaRecord.ShapeProps, shapeProps, props.spPr)
    // Records that `read` didn't recognize were attached to the props by `addTo`. They are written
    // after the known ones, so their place between those is not kept.
    writeUnread(stream, props)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CChartPlotArea {
    const props = new CChartPlotAreaProps()
    const [charts, axId]: [ChartPlot[], ChartAxis[]] = [[], []]
    const unread = new UnreadRecords(stream)
    new BinaryCommonReader(stream).readRecords(length, (type, size) => {
      // At most one of the two lookups finds a form, because plots have the types 1 to 16 and axes
      // 17 to 20. A type in both maps would be read twice, and the second read would run into the
      // next record.
      const [plot, axis] = [storedPlots.get(type)?.read(stream, size), axesByRecord.get(type)?.read(stream, size)]
      if (plot) charts.push(plot)
      else if (axis) axId.push(axis)
      else if (type === PlotAreaRecord.Layout) props.layout = storedLayout.read(stream, size)
      else if (type === PlotAreaRecord.DataTable) props.dTable = dataTable.read(stream, size)
      else if (type === PlotAreaRecord.ShapeProps) props.spPr = shapeProps.read(stream, size)
      else {
        // `add` has to start at the length of the record.
        stream.seek(stream.pos - 4)
        unread.add()
      }
      return ReadResult.ReadOk
    })
    unread.addTo(props)
    props.charts = charts
    props.axId = axId
    const plotArea = new CChartPlotArea(props)
    // Axes are written after the plots that refer to them by id, so plots can be connected only
    // when all records have been read. `giveAxes` comes first, so that `connectAxes` also sees the
    // axes it creates, and the sides are corrected when the list of axes is complete.
    for (const plot of charts) {
      giveAxes(plotArea, plot)
      connectAxes(plot)
    }
    correctAxisSides(plotArea)
    return plotArea
  }
}

/** Creates new axes for a plot whose axes are missing in a damaged file. */
function giveAxes(plotArea: CChartPlotArea, plot: ChartPlot): void {
  // Plots without an `axId` field have no axes to give. A plot for which just one axis is found
  // gets a whole new set: its `axId` is replaced, while the axis found stays in the list of the
  // plot area.
  if (!plot.hasRow('axId') || axesOf(plot).length > 1) return
  const { barDir } = plot.props
  const axes = createAxes({ plot: plot.plotKind, props: { barDir } }, plot.series, plotArea.axes)
  const plotProps = plot.props.copy()
  plotProps.axId = axes.map(axis => axis.props.axId ?? 0)
  plot.putProps(plotProps.share())
  const props = plotArea.props.copy()
  props.axId = [...plotArea.axes, ...axes]
  plotArea.putProps(props.share())
}

/** Lets axes that cross no other axis cross the other axis of their plot. */
function connectAxes(plot: ChartPlot): void {
  const axes = axesOf(plot)
  for (const axis of axes) {
    // For axes in the order category, value, series, this finds the value axis for the first and
    // the category axis for the other two. A series axis is never chosen, and a lone axis finds
    // nothing and stays as it is.
    const other = axes.find(each => each !== axis && each.axisKind !== 'series')
    if (!other || partnerOf(axis)) continue
    const props = axis.props.copy()
    props.crossAx = other.props.axId
    axis.putProps(props.share())
  }
}

export const storedPlotArea: Kind<CChartPlotArea> = new PlotAreaKind()
