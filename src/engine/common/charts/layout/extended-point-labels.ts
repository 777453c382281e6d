import type { RendererBase } from '../../graphics/renderer-base'
import { LabelPosition } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartText } from '../model/text/chart-text'
import { getExtendedLabel } from '../model/labels/extended-labels'
import type { CExtendedPlotArea } from '../model/parts/extended-parts'
import type { ShownText } from '../model/labels/shown-texts'
import type { CChartPainter, ExtendedPainter } from '../painters/chart-painter'
import { getPointFormat } from '../styles/point-format'
import { readableOn } from '../styles/readable-text'
import { calculateLook, type ComputedLook } from '../styles/style-numbers'
import type { ChartTexts } from './chart-texts'
import { drawBox } from './shown-boxes'

/** Distance between the text of a label and its box, in mm. */
const inset = 0.5
/** Largest number of labels that a series shows. */
const mostLabels = 1000
/** Smallest possible label. The text is only measured if such a label fits. */
const leastLabel = { width: 2, height: 2, position: undefined }

/** A label with its box. */
class BoxedText implements ShownText {
  private readonly chart: CChartDrawing
  private readonly text: ChartText
  private readonly look: ComputedLook

  constructor(chart: CChartDrawing, text: ChartText, look: ComputedLook) {
    this.chart = chart
    this.text = text
    this.look = look
  }

  draw(renderer: RendererBase): void {
    const { x, y, width, height } = this.text
    const box = { x: x - inset, y: y - inset, width: width + 2 * inset, height: height + 2 * inset }
    renderer.setIntegerGrid(false)
    drawBox(renderer, this.chart, box, this.look.brush, this.look.pen)
    this.text.draw(renderer)
  }

  follow(chart: CChartDrawing): void {
    this.text.follow(chart)
  }
}

const namesPoints = (painter: CChartPainter): painter is ExtendedPainter => 'points' in painter

/** Adds labels to the points of an extended chart's first series, as far as the painter has space for them. */
export function placeExtendedLabels(
  chart: CChartDrawing,
  region: CExtendedPlotArea,
  painter: CChartPainter,
  texts: ChartTexts,
): void {
  for (const series of region.series) series.pointLabels = []
  const [series] = region.series
  if (!series?.props.dataLabels || !namesPoints(painter)) return
  series.pointLabels = painter.points.slice(0, mostLabels).flatMap((point, index) => {
    if (!painter.getDataLabelPosition(0, index, leastLabel)) return []
    const label = getExtendedLabel(series, point.index, point)
    if (!label?.text) return []
    const { position, settings } = label
    // Labels of treemaps and funnels are on top of their points, so their colour must differ from the point's fill.
    const isOnPoint = position === LabelPosition.ctr && !settings.spPr?.fill
    const txPr = isOnPoint ? readableOn(chart, settings.txPr, getPointFormat(series, point.index).brush) : settings.txPr
    const text = texts.get(label.text, txPr)
    const size = { width: text.width + 2 * inset, height: text.height + 2 * inset, position }
    const at = painter.getDataLabelPosition(0, index, size)
    if (!at) return []
    text.place(chart, at.x + inset, at.y + inset)
    return new BoxedText(chart, text, calculateLook(chart, settings.spPr))
  })
}
