import { ChartGrouping, LabelPosition } from './chart-codes'
import { dataLabelFields, dataLabelsFields, type CDataLabels } from './parts/data-labels'
import type { ChartPlot } from './parts/plots'
import { getView3D } from './view-3d'

const { b, bestFit, ctr, inBase, inEnd, l, outEnd, r, t } = LabelPosition

/** Where the labels of a plot can stand; the first place is the usual one. Elsewhere they can only be shown. */
export function getAllowedLabelPositions({ plotKind, props, drawing }: ChartPlot): readonly LabelPosition[] {
  const isInSpace = drawing?.chart !== undefined && getView3D(drawing.chart) !== undefined
  switch (plotKind) {
    case 'bar': {
      if (isInSpace) return []
      const { grouping = ChartGrouping.clustered } = props
      return grouping === ChartGrouping.clustered ? [ctr, inEnd, inBase, outEnd] : [ctr, inEnd, inBase]
    }
    case 'line':
    case 'scatter':
      return isInSpace ? [] : [ctr, l, t, r, b]
    case 'pie':
      return [ctr, inEnd, outEnd, bestFit]
    default:
      return []
  }
}

/** That place where it is allowed, else the usual one; undefined where labels have none. */
export function allowedPosition(plot: ChartPlot, wanted: LabelPosition | undefined): LabelPosition | undefined {
  const allowed = getAllowedLabelPositions(plot)
  return wanted !== undefined && allowed.includes(wanted) ? wanted : allowed[0]
}

/** Moves labels whose place the plot does not have. Those that name none stay so. */
export function correctLabelPositions(plot: ChartPlot): void {
  for (const { props } of [plot, ...plot.series]) if (props.dLbls) correctPositions(plot, props.dLbls)
}

function correctPositions(plot: ChartPlot, labels: CDataLabels): void {
  const { dLblPos, dLbl = [] } = labels.props
  if (dLblPos !== undefined) dataLabelsFields.dLblPos.set(labels, allowedPosition(plot, dLblPos))
  for (const label of dLbl) {
    const { dLblPos: own } = label.props
    if (own !== undefined) dataLabelFields.dLblPos.set(label, allowedPosition(plot, own))
  }
}
