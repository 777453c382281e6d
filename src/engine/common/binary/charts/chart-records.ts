/** Stored parts of a chart, except for its plots. */
import { childRecords, recordsOf } from '../../base/records/forms'
import { converted, string, type Kind } from '../../base/records/records'
import { DisplayBlanksAs } from '../../charts/model/chart-codes'
import { CChartModel, CChartModelProps, CPivotFormat } from '../../charts/model/parts/chart-model'
import { CChartWall, CView3D } from '../../charts/model/parts/records'
import { numbered } from '../stored-fields'
import { boolElement, codeElement, intElement, partOf, shapeProps, textProps } from './chart-kinds'
import { dataLabel } from './label-records'
import { storedPlotArea } from './plot-area'
import { chartNumbers, pivotFormatNumbers, theValue, viewNumbers, wallNumbers } from './record-numbers'
import { storedMarker, storedPictureOptions } from './series-records'
import { storedLegend, storedTitle } from './title-and-legend'

const pivotFormat = childRecords(
  CPivotFormat,
  numbered(pivotFormatNumbers, {
    idx: intElement,
    spPr: shapeProps,
    txPr: textProps,
    marker: storedMarker,
    dLbl: dataLabel,
  }),
)

/** An integer that files contain as text, such as "100" or "100%". */
const numberText: Kind<number> = converted<number, string>(string, String, text => {
  const value = Number.parseInt(text, 10)
  return Number.isNaN(value) ? undefined : value
})

export const storedView = childRecords(
  CView3D,
  numbered(viewNumbers, {
    rotX: intElement,
    hPercent: intElement,
    rotY: intElement,
    depthPercent: numberText,
    rAngAx: boolElement,
    perspective: intElement,
  }),
)

const wall = childRecords(
  CChartWall,
  numbered(wallNumbers, { thickness: intElement, spPr: shapeProps, pictureOptions: storedPictureOptions }),
)

/** Whether the chart has 3-D plots, according to the plots themselves. */
function isThreeDChart({ plotArea }: CChartModelProps): boolean {
  return plotArea?.plots.some(({ plotKind, props: { b3D } }) => plotKind === 'surface' || b3D === true) ?? false
}

/**
 * Corrects the 3-D view after reading. In the model, flat charts have no view, and 3-D charts have one. Only charts of
 * columns or bars can be 3-D without a view. Files can contain a view for flat plots, and omit it for 3-D plots.
 */
function fromStored(props: CChartModelProps): CChartModelProps {
  if (!isThreeDChart(props)) {
    props.flatView = props.view3D
    props.view3D = undefined
  } else if (props.plotArea?.plots[0]?.plotKind !== 'bar') props.view3D ??= new CView3D()
  return props
}

function toStored(props: CChartModelProps): CChartModelProps {
  if (!props.flatView || props.view3D || isThreeDChart(props)) return props
  const stored = props.copy()
  stored.view3D = props.flatView
  return stored
}

export const storedChart: Kind<CChartModel> = partOf(
  props => new CChartModel(props),
  converted<CChartModelProps, CChartModelProps>(
    childRecords(
      CChartModelProps,
      numbered(chartNumbers, {
        title: storedTitle,
        autoTitleDeleted: boolElement,
        pivotFmts: recordsOf(theValue, pivotFormat),
        view3D: storedView,
        floor: wall,
        sideWall: wall,
        backWall: wall,
        plotArea: storedPlotArea,
        legend: storedLegend,
        plotVisOnly: boolElement,
        dispBlanksAs: codeElement(DisplayBlanksAs),
        showDLblsOverMax: boolElement,
      }),
    ),
    toStored,
    fromStored,
  ),
)
