import type { CDataLabel, CDataLabelsProps } from '../parts/data-labels'
import { plotOf } from '../parts/plots'
import type { ChartSeries } from '../parts/series'
import { formatCodeOf, formatNumber, getCategoryText } from './point-texts'

/** Settings for the label of a point. They come from the point itself, from its series or from the plot. */
export type LabelSettings = Pick<
  Readonly<CDataLabelsProps>,
  | 'delete'
  | 'dLblPos'
  | 'numFmt'
  | 'separator'
  | 'showBubbleSize'
  | 'showCatName'
  | 'showDataLabelsRange'
  | 'showLegendKey'
  | 'showPercent'
  | 'showSerName'
  | 'showVal'
  | 'spPr'
  | 'txPr'
>

interface PointLabel {
  readonly settings: LabelSettings
  /** Label that belongs only to this point, with its own position and typed text. Undefined if there is none. */
  readonly ownLabel: CDataLabel | undefined
}

/** Returns the settings of a point's label, or undefined if the point has no visible label. */
export function labelOfPoint(series: ChartSeries, index: number): PointLabel | undefined {
  const labels = series.props.dLbls ?? plotOf(series)?.props.dLbls
  if (!labels) return undefined
  const ownLabel = labels.findLabel(index)
  const settings = ownLabel?.props ?? labels.props
  if (settings.delete || !showsSomething(settings, ownLabel)) return undefined
  return { settings, ownLabel }
}

/** Whether any points of the series have a visible label. */
export function hasVisibleLabels(series: ChartSeries): boolean {
  const labels = series.props.dLbls ?? plotOf(series)?.props.dLbls
  if (!labels) return false
  const isVisible = (settings: LabelSettings, ownLabel?: CDataLabel): boolean =>
    !settings.delete && showsSomething(settings, ownLabel)
  return isVisible(labels.props) || (labels.props.dLbl ?? []).some(ownLabel => isVisible(ownLabel.props, ownLabel))
}

function showsSomething(settings: LabelSettings, ownLabel: CDataLabel | undefined): boolean {
  const { showBubbleSize, showCatName, showDataLabelsRange, showPercent, showSerName, showVal } = settings
  const shown = [showBubbleSize, showCatName, showDataLabelsRange, showPercent, showSerName, showVal]
  return ownLabel?.richText !== undefined || Boolean(linkedTextOf(ownLabel)) || shown.some(isShown => isShown === true)
}

/** Returns the text of the cell that the label of a point shows instead of a generated text. */
export const linkedTextOf = (ownLabel: CDataLabel | undefined): string | undefined => ownLabel?.props.tx?.strRef?.text

/** Returns the text between the parts of a label. */
function separatorOf(settings: LabelSettings, isPie: boolean): string {
  const { separator, showCatName, showPercent, showSerName, showVal } = settings
  if (separator !== undefined) return /\s$/.test(separator) ? separator : `${separator} `
  const isShare = showPercent && showCatName && !showSerName && !showVal
  return isPie && isShare ? '\n' : ', '
}

/** Returns the generated text of a label, for labels without typed text. */
export function getLabelText(settings: LabelSettings, series: ChartSeries, index: number): string {
  const { drawing, props, values, categories } = series
  const { numbers } = values ?? {}
  const value = numbers?.at(index)
  const { numFmt, showBubbleSize, showCatName, showDataLabelsRange, showPercent, showSerName, showVal } = settings
  if (showDataLabelsRange) {
    const { cache } = props.datalabelsRange ?? {}
    const ofCell = cache ? getCategoryText(props.datalabelsRange, index) : ''
    if (ofCell !== '') return ofCell
  }
  const parts: (string | undefined)[] = []
  if (showSerName) parts.push(getSeriesName(series))
  if (showCatName) parts.push(getCategoryText(categories, index, drawing))
  if (showVal && value !== undefined) {
    parts.push(formatNumber(value, formatCodeOf(numFmt, numbers?.formatAt(index)), drawing))
  }
  if (showPercent && value !== undefined) {
    const code = showVal || numFmt?.sourceLinked ? undefined : numFmt?.formatCode
    parts.push(formatNumber(shareOf(value, series), code ?? '0%'))
  }
  if (showBubbleSize) {
    const size = props.bubbleSize?.numbers?.at(index)
    if (size !== undefined) parts.push(formatNumber(size))
  }
  return parts.filter(part => part).join(separatorOf(settings, series.seriesKind === 'pie'))
}

/** Returns the part of the total that `value` makes up, from 0 to 1. Negative values count as positive. */
function shareOf(value: number, series: ChartSeries): number {
  let sum = 0
  series.values?.numbers?.forEach(number => void (sum += Math.abs(number)))
  return sum === 0 ? 0 : Math.abs(value) / sum
}

/** Returns the name of the series as shown in the legend, or undefined if it has none. */
export function getSeriesName({ props }: ChartSeries): string | undefined {
  return props.tx?.text
}
