import { registerObjectClass } from '../../../base/history/zyl-dfh'
import { bool, enumeration, int32, list, nested, record, reference } from '../../../base/records/records'
import type { CFillSpec } from '../../../drawing/format/fills'
import type { CLineSpec } from '../../../drawing/format/lines'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { DisplayBlanksAs } from '../chart-codes'
import { ChartDFH } from '../chart-dfh'
import { ChartPart, partFields, type HoldingRecord } from './chart-part'
import { dataLabelReference } from './data-labels'
import { CChartLegend } from './legend'
import { CChartPlotArea } from './plot-area'
import { CChartMarker, CChartTextProps, CChartWall, CView3D } from './records'
import { CChartTitle } from './title'

/** How a point looks that stands for an item of a pivot table. */
export class CPivotFormat
  extends record({
    idx: int32,
    spPr: nested(CShapeProps),
    txPr: nested(CChartTextProps),
    marker: nested(CChartMarker),
    dLbl: dataLabelReference,
  })
  implements HoldingRecord
{
  get holdsParts(): true {
    return true
  }
}

export class CChartModelProps extends record({
  title: reference(object => object instanceof CChartTitle),
  /** Somebody has removed the title that the chart had by itself. */
  autoTitleDeleted: bool.default(false),
  pivotFmts: list(nested(CPivotFormat)),
  /** Set for charts in space. */
  view3D: nested(CView3D),
  floor: nested(CChartWall),
  sideWall: nested(CChartWall),
  backWall: nested(CChartWall),
  plotArea: reference(object => object instanceof CChartPlotArea),
  legend: reference(object => object instanceof CChartLegend),
  /** Hidden cells are not shown. */
  plotVisOnly: bool.default(true),
  dispBlanksAs: enumeration(DisplayBlanksAs),
  showDLblsOverMax: bool,
  /** Only kept: files may have a view for flat charts too. */
  flatView: nested(CView3D),
}) {}

interface WallLook {
  readonly brush: Readonly<CFillSpec> | undefined
  readonly pen: Readonly<CLineSpec> | undefined
}

/** What a chart consists of: plot area, title, legend, and the walls of charts in space. */
export class CChartModel extends ChartPart<CChartModelProps> {
  readonly classNumber = ChartDFH.Model
  /** What these are painted with. */
  walls: { readonly [Wall in 'backWall' | 'floor' | 'sideWall']?: WallLook } = {}

  constructor(props = new CChartModelProps(), id?: string) {
    super(props, id)
  }

  get plotArea(): CChartPlotArea | undefined {
    return this.props.plotArea
  }
}

registerObjectClass(ChartDFH.Model, id => new CChartModel(undefined, id))

export const chartModelFields = partFields(CChartModelProps, ChartDFH.ModelFields)
