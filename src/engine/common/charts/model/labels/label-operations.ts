import { setFields } from '../../../base/records/recorded-fields'
import type { LabelPosition } from '../chart-codes'
import type { CChartDrawing } from '../chart-drawing'
import {
  CDataLabel,
  dataLabelFields,
  CDataLabelProps,
  CDataLabels,
  dataLabelsFields,
  CDataLabelsProps,
} from '../parts/data-labels'
import { plotOf } from '../parts/plots'
import { seriesFields, type ChartSeries } from '../parts/series'

interface LabelFlags {
  readonly showCatName?: boolean
  readonly showSerName?: boolean
  readonly showVal?: boolean
  readonly separator?: string
}

/**
 * Sets the position and contents of labels. For the labels of a series, also changes those of its points. If `flags`
 * mentions the category name, the series name or the value, hidden labels are shown and all other contents, such as
 * percentages, are removed. Of these three, those that `flags` doesn't mention stay the same.
 */
export function applyLabelFlags(
  labels: CDataLabels | CDataLabel,
  position: LabelPosition | undefined,
  flags: LabelFlags,
): void {
  const { showCatName, showSerName, showVal, separator } = flags
  const changed = { dLblPos: position, delete: labels.props.delete }
  if (showCatName !== undefined || showSerName !== undefined || showVal !== undefined) {
    const changes = { ...flags, separator: separator === '' ? undefined : separator }
    Object.assign(changed, Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== undefined)))
    Object.assign(changed, { showLegendKey: false, showPercent: false, showBubbleSize: false })
    if (changed.delete) changed.delete = false
  }
  if (labels instanceof CDataLabel) setFields(dataLabelFields, labels, Object.assign(labels.props.copy(), changed))
  else {
    setFields(dataLabelsFields, labels, Object.assign(labels.props.copy(), changed))
    for (const label of labels.props.dLbl ?? []) applyLabelFlags(label, position, flags)
  }
}

/** Returns the labels of single points whose text somebody has typed, or which were moved. */
export function ownLabelsIn(labels: CDataLabels | undefined): readonly CDataLabel[] {
  return labels?.props.dLbl?.filter(({ props }) => props.tx !== undefined || props.layout?.hasAny() === true) ?? []
}

/** Creates a label for one point with the settings of the series' labels. */
export function createPointLabel({ props }: CDataLabels, idx: number): CDataLabel {
  const pointProps = new CDataLabelProps({ idx })
  for (const { name, set } of CDataLabelProps.fields) {
    if (name !== 'delete' && name in CDataLabelsProps.rows) set(pointProps, Reflect.get(props, name))
  }
  return new CDataLabel(pointProps)
}

/** Returns the label that belongs only to this point, so that it can be moved or edited. Creates it if necessary. */
export function getPointLabel(series: ChartSeries, index: number): CDataLabel {
  const labels = series.props.dLbls ?? plotOf(series)?.props.dLbls?.copy() ?? new CDataLabels()
  seriesFields.dLbls.set(series, labels)
  const known = labels.findLabel(index)
  if (known) return known
  const label = createPointLabel(labels, index)
  dataLabelsFields.dLbl.set(labels, [...(labels.props.dLbl ?? []), label])
  return label
}

interface PointLabelChoice {
  readonly showSerName?: boolean
  readonly showCatName?: boolean
  readonly showVal?: boolean
  /** Only used for pie and doughnut charts. */
  readonly showPercent?: boolean
}

/** Shows a label with the chosen contents at one point of the first plot. */
export function setPointDataLabel(
  { plotArea }: CChartDrawing,
  seriesIndex: number,
  pointIndex: number,
  { showSerName = false, showCatName = false, showVal = false, showPercent = false }: PointLabelChoice,
): void {
  const [plot] = plotArea?.plots ?? []
  const series = plot?.series[seriesIndex]
  if (!plot || !series) return
  const isPie = plot.plotKind === 'pie' || plot.plotKind === 'doughnut'
  if (!series.props.dLbls) {
    const hidden = { showSerName: false, showCatName: false, showVal: false, showLegendKey: false }
    const created = new CDataLabelsProps({ separator: ',', ...hidden, showBubbleSize: false })
    if (isPie) created.showPercent = false
    seriesFields.dLbls.set(series, plot.props.dLbls?.copy() ?? new CDataLabels(created))
  }
  const label = getPointLabel(series, pointIndex)
  const next = label.props.copy()
  Object.assign(next, {
    separator: ',',
    showSerName,
    showCatName,
    showVal,
    showLegendKey: false,
    showBubbleSize: false,
  })
  if (isPie) next.showPercent = showPercent
  setFields(dataLabelFields, label, next)
}
