import type { CDataLabel, CDataLabelsProps } from './parts/data-labels'
import { plotOf } from './parts/plots'
import type { ChartSeries } from './parts/series'
import { formatCodeOf, formatNumber, getCategoryText } from './point-texts'

/** What the label of a point shows: its own settings, or those of the series or the plot. */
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
  /** The label that belongs to this point alone, with its place and its typed text. */
  readonly own: CDataLabel | undefined
}

/** Undefined for points that have no label. */
export function labelOfPoint(series: ChartSeries, index: number): PointLabel | undefined {
  const labels = series.props.dLbls ?? plotOf(series)?.props.dLbls
  if (!labels) return undefined
  const own = labels.findLabel(index)
  const settings = own?.props ?? labels.props
  if (settings.delete || !showsSomething(settings, own)) return undefined
  return { settings, own }
}

function showsSomething(settings: LabelSettings, own: CDataLabel | undefined): boolean {
  const { showBubbleSize, showCatName, showDataLabelsRange, showPercent, showSerName, showVal } = settings
  const shown = [showBubbleSize, showCatName, showDataLabelsRange, showPercent, showSerName, showVal]
  return own?.richText !== undefined || shown.some(isShown => isShown === true)
}

/** What stands between the parts of a label. */
function separatorOf(settings: LabelSettings, isPie: boolean): string {
  const { separator, showCatName, showPercent, showSerName, showVal } = settings
  if (separator !== undefined) return /\s$/.test(separator) ? separator : `${separator} `
  const isShare = showPercent && showCatName && !showSerName && !showVal
  return isPie && isShare ? '\n' : ', '
}

/** The text of a label that nobody has typed. */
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

/** Of the sum of all points, whatever their signs. */
function shareOf(value: number, series: ChartSeries): number {
  let sum = 0
  series.values?.numbers?.forEach(number => void (sum += Math.abs(number)))
  return sum === 0 ? 0 : Math.abs(value) / sum
}

/** As the legend shows it. */
export function getSeriesName({ props }: ChartSeries): string | undefined {
  return props.tx?.text
}
