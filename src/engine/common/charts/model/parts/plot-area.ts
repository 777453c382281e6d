import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { list, nested, record, reference } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { ChartDFH } from '../chart-dfh'
import { ChartAxis } from './axes'
import { ChartPart, partFields } from './chart-part'
import { CExtendedAxis, CExtendedPlotArea } from './extended-parts'
import { plotReference, type ChartPlot } from './plots'
import { CDataTable, CManualLayout } from './records'

export class CChartPlotAreaProps extends record({
  /** Plots from back to front. */
  charts: list(plotReference),
  /** All axes to which the plots refer, including those of an extended chart. */
  axId: list(reference(object => object instanceof ChartAxis || object instanceof CExtendedAxis)),
  layout: nested(CManualLayout),
  dTable: nested(CDataTable),
  spPr: nested(CShapeProps),
  /** The plot of an extended chart, which has no others. Unset for all other charts. */
  plotAreaRegion: reference(object => object instanceof CExtendedPlotArea),
}) {}

/** The area that shows the data, with the axes around it. */
export class CChartPlotArea extends ChartPart<CChartPlotAreaProps> {
  readonly classNumber = ChartDFH.PlotArea

  constructor(props = new CChartPlotAreaProps(), id?: string) {
    super(props, id)
  }

  get plots(): readonly ChartPlot[] {
    return this.props.charts ?? []
  }

  get axes(): readonly ChartAxis[] {
    return this.props.axId?.filter(axis => axis instanceof ChartAxis) ?? []
  }

  get extendedAxes(): readonly CExtendedAxis[] {
    return this.props.axId?.filter(axis => axis instanceof CExtendedAxis) ?? []
  }

  /** Returns the first axis with that id, or undefined if there is none. Damaged files can contain several. */
  findAxis(axId: number | undefined): ChartAxis | undefined {
    return this.axes.find(({ props }) => props.axId === axId)
  }
}

registerObjectClass(ChartDFH.PlotArea, id => new CChartPlotArea(undefined, id))

export const plotAreaFields = partFields(CChartPlotAreaProps, ChartDFH.PlotAreaFields)
