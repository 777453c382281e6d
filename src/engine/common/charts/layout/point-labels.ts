import type { RendererBase } from '../../graphics/renderer-base'
import type { Point } from '../../graphics/matrix-2d'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartText } from '../model/text/chart-text'
import { labelOfPoint, getLabelText, linkedTextOf, type LabelSettings } from '../model/labels/label-text'
import { usualLabelPosition } from '../model/labels/label-positions'
import type { LabelPosition } from '../model/chart-codes'
import { layOutPartText } from '../model/text/part-text'
import type { CDataLabel } from '../model/parts/data-labels'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { ShownText } from '../model/labels/shown-texts'
import type { LabelBox } from '../painters/chart-painter'
import { calculateLook } from '../styles/style-numbers'
import type { ChartTexts } from './chart-texts'
import { drawBox, drawKey } from './shown-boxes'
import { isPlacedByHand, keepInside, placeManually } from './manual-layout'

/** Largest number of labels in a plot. If it has more points, labels are only shown at regular intervals. */
const mostLabels = 1000
/** Distance between the text of a label and its box, in mm. */
const inset = 0.5
/** Distance between the key of the series and the text, in mm. */
const keyGap = 0.5
/** Longest line of a label, as a share of the chart's width. Longer texts have several lines. */
const longestLine = 1 / 5
/** Units of 1/60,000 degree in half a turn. */
const unitsPerHalfTurn = 10_800_000

/** Label of a point. It is measured first, then placed by the painter of its plot. */
export class PointLabel implements ShownText, LabelBox {
  readonly index: number
  readonly position: LabelPosition | undefined
  private readonly series: ChartSeries
  private readonly settings: LabelSettings
  private readonly ownLabel: CDataLabel | undefined
  private readonly text: ChartText
  private box = { x: 0, y: 0, width: 0, height: 0 }

  constructor(
    series: ChartSeries,
    index: number,
    { ownLabel, settings, text }: { ownLabel: CDataLabel | undefined; settings: LabelSettings; text: ChartText },
    usual: LabelPosition,
  ) {
    this.series = series
    this.index = index
    this.ownLabel = ownLabel
    this.settings = settings
    this.text = text
    this.position = settings.dLblPos ?? usual
  }

  /** Width of the key of the series, which is to the left of the text. 0 if the label shows no key. */
  private get keyWidth(): number {
    return this.settings.showLegendKey ? this.text.firstLineMiddle : 0
  }

  get width(): number {
    const { keyWidth } = this
    return this.text.width + 2 * inset + (keyWidth > 0 ? keyWidth + keyGap : 0)
  }

  get height(): number {
    return this.text.height + 2 * inset
  }

  /** Whether the user has moved the label away from its point. */
  get isMoved(): boolean {
    return isPlacedByHand(this.ownLabel?.props.layout)
  }

  /** Centre of the label's box. */
  get middle(): Point {
    const { x, y, width, height } = this.box
    return { x: x + width / 2, y: y + height / 2 }
  }

  /**
   * Places the label. `automatic` is the upper left corner that the painter has calculated. If the user has moved the
   * label of a negative point, its vertical distance from there is reversed.
   */
  place(chart: CChartDrawing, automatic: Point): void {
    const { ownLabel, width, height } = this
    const size = { width: chart.extX, height: chart.extY }
    this.box = { ...automatic, width, height }
    if (isPlacedByHand(ownLabel?.props.layout)) {
      const layout = ownLabel.props.layout.copy()
      const isNegative = (this.series.values?.numbers?.at(this.index) ?? 0) < 0
      if (isNegative && layout.y !== undefined) layout.y = -layout.y
      this.box = keepInside({ ...placeManually(layout, this.box, size), width, height }, size)
    }
    this.text.place(chart, this.box.x + width - inset - this.text.width, this.box.y + inset)
  }

  /** Called if the point isn't painted. */
  hide(): void {
    if (this.ownLabel) this.ownLabel.text = undefined
  }

  draw(renderer: RendererBase): void {
    const { box, keyWidth, series, settings, text } = this
    const { drawing } = series
    renderer.setIntegerGrid(false)
    if (drawing && settings.spPr) {
      const { brush, pen } = calculateLook(drawing, settings.spPr)
      drawBox(renderer, drawing, box, brush, pen)
    }
    if (drawing && keyWidth > 0) {
      const y = box.y + inset + text.firstLineMiddle - keyWidth / 2
      drawKey(
        renderer,
        drawing,
        { series, index: this.index },
        { x: box.x + inset, y, width: keyWidth, height: keyWidth },
      )
    }
    text.draw(renderer)
  }

  follow(chart: CChartDrawing): void {
    this.text.follow(chart)
  }
}

/** Returns the labels of a plot for each of its series. */
export function measurePointLabels(plot: ChartPlot, texts: ChartTexts): readonly (readonly PointLabel[])[] {
  const counts = plot.series.map(
    series => ((series.props.dLbls ?? plot.props.dLbls) ? series.values?.numbers?.count : 0) ?? 0,
  )
  const skip = Math.max(1, Math.ceil(counts.reduce((sum, count) => sum + count, 0) / mostLabels))
  const maxWidth = (plot.drawing?.extX ?? 0) * longestLine
  return plot.series.map((series, seriesIndex) => {
    const labels: PointLabel[] = []
    const hidden = new Set<CDataLabel>(series.props.dLbls?.props.dLbl)
    const { dLblPos = usualLabelPosition(plot) } = (series.props.dLbls ?? plot.props.dLbls)?.props ?? {}
    for (let index = 0; index < (counts[seriesIndex] ?? 0); index += skip) {
      if (series.values?.numbers?.at(index) === undefined) continue
      const label = labelOfPoint(series, index)
      if (!label) continue
      const { ownLabel, settings } = label
      const shown = linkedTextOf(ownLabel) || getLabelText(settings, series, index)
      const turn = ((settings.txPr?.bodyPr.rot ?? 0) / unitsPerHalfTurn) * Math.PI
      const text = ownLabel
        ? layOutPartText(ownLabel, shown)
        : shown
          ? texts.get(shown, settings.txPr, turn, maxWidth)
          : undefined
      if (!text) continue
      labels.push(new PointLabel(series, index, { ownLabel, settings, text }, dLblPos))
      if (ownLabel) hidden.delete(ownLabel)
    }
    for (const ownLabel of hidden) ownLabel.text = undefined
    return labels
  })
}
