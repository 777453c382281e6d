import { ChartExLayout, LabelPosition } from '../chart-codes'
import type { CExtendedDataLabel, CExtendedSeries } from '../parts/extended-parts'
import { formatCodeOf, formatNumber, getCategoryText } from './point-texts'

interface ExtendedLabel {
  readonly text: string
  readonly position: LabelPosition
  /** Fill, line and text formatting of the label. */
  readonly settings: Pick<Readonly<CExtendedDataLabel>, 'spPr' | 'txPr'>
}

const centred: ReadonlySet<ChartExLayout | undefined> = new Set<ChartExLayout>([
  ChartExLayout.treemap,
  ChartExLayout.sunburst,
  ChartExLayout.funnel,
])

/**
 * Returns the label of a point in an extended chart, or undefined if the point has none. It contains the value
 * unless that is switched off. `combinedPoint` has the name and value of a point that represents several data items.
 */
export function getExtendedLabel(
  series: CExtendedSeries,
  index: number,
  combinedPoint: { readonly name?: string | undefined; readonly value?: number | undefined } = {},
): ExtendedLabel | undefined {
  const { data, drawing, props } = series
  const labels = props.dataLabels?.props
  const numbers = data?.numDim?.source?.numbers
  const value = combinedPoint.value ?? numbers?.at(index)
  if (!labels || labels.dataLabelHidden?.includes(index)) return undefined
  const settings = labels.dataLabel?.find(({ idx }) => idx === index) ?? labels
  const { visibility, separator = ',', numFmt } = settings
  const shown = value === undefined ? '' : formatNumber(value, formatCodeOf(numFmt, numbers?.formatAt(index)), drawing)
  const parts = [
    visibility?.seriesName ? props.tx?.text : undefined,
    visibility?.categoryName
      ? (combinedPoint.name ?? getCategoryText(data?.strDim?.source, index, drawing))
      : undefined,
    visibility?.value === false ? undefined : shown,
  ]
  return {
    text: parts.filter(part => part).join(/\s$/.test(separator) ? separator : `${separator} `),
    position: settings.pos ?? labels.pos ?? (centred.has(props.layoutId) ? LabelPosition.ctr : LabelPosition.outEnd),
    settings,
  }
}
