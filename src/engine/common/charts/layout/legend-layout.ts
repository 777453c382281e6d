/*
 * Collects the names a legend can show, arranges them in a grid that fits the chart, and places
 * and draws the result. Candidates come from the painters, the series and the trendlines, and
 * their order matters because legend entries refer to them by position. The constructor of the
 * layout does all the measuring, `getPosition` turns the resulting size into a box, and `place`
 * stores the positioned texts and keys in the legend for drawing. Up to `place`, nothing is
 * written to the legend.
 */
import { translate } from '../../base/translate'
import type { FillBox, RendererBase } from '../../graphics/renderer-base'
import { isVisible } from '../../graphics/shape-painter'
import { LegendPosition } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { firstShown, isSeriesShown } from '../model/chart-walks'
import type { ChartText } from '../model/text/chart-text'
import { CExtendedSeries } from '../model/parts/extended-parts'
import type { CChartLegend } from '../model/parts/legend'
import { plotOf } from '../model/parts/plots'
import { getCategoryText } from '../model/labels/point-texts'
import type { ShownText } from '../model/labels/shown-texts'
import type { LegendName } from '../painters/chart-painter'
import { isLineLike, variesByPoint } from '../styles/point-format'
import type { ChartMetrics } from './chart-metrics'
import type { ChartTexts } from './chart-texts'
import { isPlacedByHand, keepInside, placeManually } from './manual-layout'
import { drawBox, drawKey } from './shown-boxes'
import { trendlineNamesOf } from './shown-trendlines'

// All lengths are in mm.

const lineKeyWidth = 6
const keyGap = 1
const padding = 1
const columnGap = 3
/** Smallest width of a column with a key and a name. */
const leastColumn = 6

/**
 * Returns the names in the legend: one for each series, or for each point if the points have different colours.
 * Trendlines come last.
 */
export function legendNamesOf(chart: CChartDrawing, ofPainters: readonly LegendName[]): readonly LegendName[] {
  const { plotArea } = chart
  const named = new Set(ofPainters.map(({ series }) => series))
  const nameOf = (name: string | undefined, index: number): string => name ?? `${translate('Series')} ${index + 1}`
  const names: LegendName[] = [...ofPainters]
  // Most extended charts only show one series.
  const [extended] = plotArea?.props.plotAreaRegion?.series ?? []
  if (extended && !named.has(extended))
    names.push({ series: extended, index: 0, text: nameOf(extended.props.tx?.text, 0) })
  // Continues across plots, so unnamed series in plots of two and one series become 1, 2 and 3.
  let seriesIndex = 0
  for (const plot of plotArea?.plots ?? []) {
    const first = firstShown(plot)
    // Names from the painters stand for the whole plot. Without this check its series would be
    // listed twice.
    if (first && named.has(first)) continue
    if (first && variesByPoint(plot)) {
      // The longest series sets the number of entries, and a series without numbers counts as 0.
      const count = Math.max(...plot.series.map(({ values }) => values?.numbers?.count ?? 0))
      for (let index = 0; index < count; index++) {
        names.push({ series: first, index, text: getCategoryText(first.categories, index, chart) })
      }
    } else
      for (const series of plot.series) {
        // Hidden series are added too. The constructor drops them later, after matching `idx` with
        // positions in this list.
        names.push({ series, index: 0, text: nameOf(series.props.tx?.text, seriesIndex++) })
      }
  }
  const seriesNames = new Map(names.map(({ series, text }) => [series, text]))
  for (const plot of plotArea?.plots ?? []) names.push(...trendlineNamesOf(plot, seriesNames))
  return names
}

interface Entry {
  readonly name: LegendName
  readonly text: ChartText
  readonly keyWidth: number
}

/** A measured legend. */
export class LegendLayout {
  private readonly legend: CChartLegend
  private readonly metrics: ChartMetrics
  private readonly entries: readonly Entry[]
  private readonly columns: number
  private readonly columnWidth: number
  private readonly lineHeight: number
  readonly width: number
  readonly height: number

  /** `names` are all possible entries. `above` is the height that is taken at the top of the chart, in mm. */
  constructor(
    legend: CChartLegend,
    names: readonly LegendName[],
    texts: ChartTexts,
    metrics: ChartMetrics,
    above: number,
  ) {
    // `isColumn` reads the legend, and `keyWidthOf` reads `lineHeight` through `keyHeight`, so
    // both fields must be set before they are used below.
    this.legend = legend
    this.metrics = metrics
    const { chartWidthPx, chartHeightPx, pxPerMm, standardGap } = metrics
    const { legendEntry = [], txPr } = legend.props
    const gap = standardGap / pxPerMm
    const { height: lineHeight } = texts.measure('0', txPr)
    this.lineHeight = lineHeight
    // A legend at the side gets a third of the width, one above or below the plot a third of the
    // height. With a chart of 120 × 90 mm, a gap of 3 and nothing above, that is 40 × 87 or 117 ×
    // 30.
    const room = {
      width: chartWidthPx / pxPerMm / (this.isColumn ? 3 : 1) - (this.isColumn ? 0 : gap),
      height: (chartHeightPx / pxPerMm - above) / (this.isColumn ? 1 : 3) - (this.isColumn ? gap : 0),
    }
    // A height of 30 and lines of 4 give floor(28 / 4) = 7 rows. Too little height gives 0 rows
    // and thus an empty legend.
    const rows = Math.max(0, Math.floor((room.height - 2 * padding) / (lineHeight || 1)))
    // Limits how many names are measured, before the real column width is known. The final cut
    // follows below, with the real number of columns.
    const most = rows * (this.isColumn ? 1 : Math.max(1, Math.floor(room.width / leastColumn)))
    const deleted = new Set(legendEntry.filter(entry => entry.delete).map(({ idx }) => idx))
    const isShown = ({ series }: LegendName): boolean => series instanceof CExtendedSeries || isSeriesShown(series)
    const shown = names.filter((name, index) => !deleted.has(index) && isShown(name)).slice(0, most)

    const entries = shown.map((name): Entry => {
      const keyWidth = this.keyWidthOf(name)
      // `idx` counts in the unfiltered `names`, so the position in `shown` would be wrong once an
      // entry has been left out.
      const entry = legendEntry.find(({ idx }) => idx === names.indexOf(name))
      const text = texts.fit(name.text, entry?.txPr ?? txPr, room.width - keyWidth - keyGap - 2 * padding)
      return { name, keyWidth, text: texts.get(text, entry?.txPr ?? txPr) }
    })
    const widest = Math.max(0, ...entries.map(({ keyWidth, text }) => keyWidth + keyGap + text.width))
    // The last column has no gap after it, so one gap is added to the room. With a width of 117
    // and a widest entry of 20, floor(118 / 23) = 5 columns, which take 5 × 20 + 4 × 3 = 112 of
    // 115 mm.
    const fitting = Math.floor((room.width - 2 * padding + columnGap) / (widest + columnGap))
    // At least 1, even without entries or if the widest one doesn't fit, because rows are found by
    // dividing by it.
    this.columns = this.isColumn ? 1 : Math.max(1, Math.min(entries.length, fitting))
    this.columnWidth = widest + columnGap
    this.entries = entries.slice(0, rows * this.columns)
    const isEmpty = this.entries.length === 0
    this.width = isEmpty ? 0 : this.columns * this.columnWidth - columnGap + 2 * padding
    this.height = isEmpty ? 0 : Math.ceil(this.entries.length / this.columns) * lineHeight + 2 * padding
  }

  /**
   * Every position except top and bottom counts as a column, also a missing one.
   */
  private get isColumn(): boolean {
    const { legendPos } = this.legend.props
    return legendPos !== LegendPosition.t && legendPos !== LegendPosition.b
  }

  /**
   * Height of the key of a series. If the style gives points an outline, keys have the full line height, because the
   * outline would hide the fill of a smaller one.
   */
  private get keyHeight(): number {
    const { chartStyle } = this.legend.drawing?.chartSpace ?? {}
    return isVisible(chartStyle?.dataPoint?.spPr?.ln?.fill) ? this.lineHeight : this.lineHeight / 2
  }

  /**
   * Lines and formats without a brush get a wide key. Other keys are squares with sides of
   * `keyHeight`.
   */
  private keyWidthOf({ series, format }: LegendName): number {
    const plot = series instanceof CExtendedSeries ? undefined : plotOf(series)
    return (plot && isLineLike(plot)) || (format && !format.brush) ? lineKeyWidth : this.keyHeight
  }

  /** Returns the box of the legend. `titleHeight` is the height of a chart title above it, or 0. */
  getPosition(titleHeight: number): FillBox {
    const { width, height, metrics } = this
    const { legendPos, layout } = this.legend.props
    const [chartWidth, chartHeight] = [metrics.chartWidthPx / metrics.pxPerMm, metrics.chartHeightPx / metrics.pxPerMm]
    const half = metrics.standardGap / 2 / metrics.pxPerMm
    // Half a gap lies above the title and half below it: with a gap of 3 and a title of 8, the
    // legend starts at 11.
    const top = half + (titleHeight > 0 ? titleHeight + half : 0)
    const { b, l, t, tr } = LegendPosition
    const isAcross = legendPos === t || legendPos === b
    const x = isAcross ? (chartWidth - width) / 2 : legendPos === l ? half : chartWidth - half - width
    // A tall legend is moved down from the centre rather than overlap the title.
    const middle = Math.max((chartHeight - height) / 2, titleHeight > 0 ? half + titleHeight : 0)
    const y = legendPos === t || legendPos === tr ? top : legendPos === b ? chartHeight - half - height : middle
    const box = { x, y, width, height }
    if (!isPlacedByHand(layout)) return box
    const chart = { width: chartWidth, height: chartHeight }
    // Only the position is taken from the manual layout. The measured size stays, because the
    // columns and texts were fitted to it.
    return keepInside({ ...placeManually(layout, box, chart), width, height }, chart)
  }

  place(chart: CChartDrawing, box: FillBox): void {
    const { columns, columnWidth, entries, legend, lineHeight } = this
    // Clears what an earlier layout may have left in the legend.
    if (entries.length === 0) {
      Object.assign(legend, { box: undefined, entries: [] })
      return
    }
    const keys: Key[] = []
    entries.forEach(({ name, text, keyWidth }, index) => {
      // Entries fill row by row: with 5 columns, index 7 is in the third column of the second row.
      const x = box.x + padding + (index % columns) * columnWidth
      const y = box.y + padding + Math.floor(index / columns) * lineHeight
      const { keyHeight } = this
      keys.push({ name, x, y: y + (lineHeight - keyHeight) / 2, width: keyWidth, height: keyHeight })
      text.place(chart, x + keyWidth + keyGap, y + (lineHeight - text.height) / 2)
    })
    Object.assign(legend, { box, entries: [new LegendBox(legend, box, keys), ...entries.map(({ text }) => text)] })
  }
}

interface Key extends FillBox {
  readonly name: LegendName
}

/** Box and keys of the legend. They are drawn behind the names. */
class LegendBox implements ShownText {
  private readonly legend: CChartLegend
  private readonly box: FillBox
  private readonly keys: readonly Key[]

  constructor(legend: CChartLegend, box: FillBox, keys: readonly Key[]) {
    this.legend = legend
    this.box = box
    this.keys = keys
  }

  draw(renderer: RendererBase): void {
    // Brush and pen are read at each drawing, so changing them needs no new layout, unlike the box
    // and keys.
    const { brush, drawing, pen } = this.legend
    if (!drawing) return
    renderer.setIntegerGrid(false)
    drawBox(renderer, drawing, this.box, brush, pen)
    for (const key of this.keys) drawKey(renderer, drawing, key.name, key)
  }

  follow(): void {}
}
