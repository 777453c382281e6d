import { ChartGrouping, LabelPosition } from '../chart-codes'
import { dataLabelFields, dataLabelsFields, type CDataLabels } from '../parts/data-labels'
import type { ChartPlot } from '../parts/plots'
import { getView3D } from '../view-3d'

const { b, bestFit, ctr, inBase, inEnd, l, outEnd, r, t } = LabelPosition

/**
 * Returns the positions that labels of the plot can have. The first one replaces a position that isn't allowed. Empty
 * if the position can't be chosen.
 */
export function getAllowedLabelPositions({ plotKind, props, drawing }: ChartPlot): readonly LabelPosition[] {
  const isThreeD = drawing?.chart !== undefined && getView3D(drawing.chart) !== undefined
  switch (plotKind) {
    case 'bar': {
      if (isThreeD) return []
      const { grouping = ChartGrouping.clustered } = props
      return grouping === ChartGrouping.clustered ? [ctr, inEnd, inBase, outEnd] : [ctr, inEnd, inBase]
    }
    case 'line':
    case 'scatter':
      return isThreeD ? [] : [ctr, l, t, r, b]
    case 'pie':
      return [ctr, inEnd, outEnd, bestFit]
    default:
      return []
  }
}

/**
 * Returns the position of labels for which none is set: beside the bars, slices or points if the plot allows it, and
 * otherwise in the middle.
 */
export function usualLabelPosition(plot: ChartPlot): LabelPosition {
  const { plotKind } = plot
  const beside = plotKind === 'bar' ? outEnd : plotKind === 'pie' ? bestFit : r
  return getAllowedLabelPositions(plot).includes(beside) ? beside : ctr
}

/**
 * Returns `position` if the plot allows it, and otherwise the first position that it allows. Undefined if the position
 * can't be chosen.
 */
export function allowedPosition(plot: ChartPlot, position: LabelPosition | undefined): LabelPosition | undefined {
  const allowed = getAllowedLabelPositions(plot)
  return position !== undefined && allowed.includes(position) ? position : allowed[0]
}

/** Replaces label positions that the plot doesn't allow. Labels without a position stay as they are. */
export function correctLabelPositions(plot: ChartPlot): void {
  for (const { props } of [plot, ...plot.series]) if (props.dLbls) correctPositions(plot, props.dLbls)
}

function correctPositions(plot: ChartPlot, labels: CDataLabels): void {
  const { dLblPos, dLbl = [] } = labels.props
  if (dLblPos !== undefined) dataLabelsFields.dLblPos.set(labels, allowedPosition(plot, dLblPos))
  for (const label of dLbl) {
    const { dLblPos: pointPosition } = label.props
    if (pointPosition !== undefined) dataLabelFields.dLblPos.set(label, allowedPosition(plot, pointPosition))
  }
}
