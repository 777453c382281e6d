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

/** Style of a point that represents an item of a pivot table. */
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
  /** Whether the user has removed the automatic title. */
  autoTitleDeleted: bool.default(false),
  pivotFmts: list(nested(CPivotFormat)),
  /** View settings of a 3-D chart. Undefined for flat charts. */
  view3D: nested(CView3D),
  floor: nested(CChartWall),
  sideWall: nested(CChartWall),
  backWall: nested(CChartWall),
  plotArea: reference(object => object instanceof CChartPlotArea),
  legend: reference(object => object instanceof CChartLegend),
  /** Whether hidden cells are left out. */
  plotVisOnly: bool.default(true),
  dispBlanksAs: enumeration(DisplayBlanksAs),
  showDLblsOverMax: bool,
  /** View settings that some files have for flat charts. They have no effect, but are saved again. */
  flatView: nested(CView3D),
}) {}

interface WallLook {
  readonly brush: Readonly<CFillSpec> | undefined
  readonly pen: Readonly<CLineSpec> | undefined
}

/** Content of a chart: plot area, title, legend, and the walls of 3-D charts. */
export class CChartModel extends ChartPart<CChartModelProps> {
  readonly classNumber = ChartDFH.Model
  /** Fill and line with which each wall is painted. */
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
