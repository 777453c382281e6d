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
  /** From back to front. */
  charts: list(plotReference),
  /** All axes that the plots name, those of an extended chart too. */
  axId: list(reference(object => object instanceof ChartAxis || object instanceof CExtendedAxis)),
  layout: nested(CManualLayout),
  dTable: nested(CDataTable),
  spPr: nested(CShapeProps),
  /** Only of extended charts, which have no other plots. */
  plotAreaRegion: reference(object => object instanceof CExtendedPlotArea),
}) {}

/** Where the data is shown, with the axes around it. */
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

  /** The first one of that id: damaged files have several. */
  findAxis(axId: number | undefined): ChartAxis | undefined {
    return this.axes.find(({ props }) => props.axId === axId)
  }
}

registerObjectClass(ChartDFH.PlotArea, id => new CChartPlotArea(undefined, id))

export const plotAreaFields = partFields(CChartPlotAreaProps, ChartDFH.PlotAreaFields)
