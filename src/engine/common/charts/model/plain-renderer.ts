import { solidFillFromRgb } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import type { Point } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import { ShapePainter } from '../../graphics/shape-painter'
import type { CChartDrawing } from './chart-drawing'
import type { ChartRenderer } from './chart-renderer'
import { layOutPartText } from './text/part-text'
import type { ChartPart } from './parts/chart-part'
import { ChartTextPart } from './parts/text-part'
import { getDefaultText } from './text/title-text'

const paleFill = solidFillFromRgb(0xee, 0xf0, 0xf4).calculate({}).share()
const paleLine = new CLineSpec({ fill: solidFillFromRgb(0xc4, 0xc9, 0xd2) }).calculate({}).share()

/** Distance between the top edge of the chart and its title, in mm. */
const gap = 1.5

/** Shows a chart as a box with its title. Used if the code that paints charts isn't loaded. */
export class PlainRenderer implements ChartRenderer {
  recalculate(chart: CChartDrawing): void {
    const { title } = chart.chart?.props ?? {}
    const text = title && layOutPartText(title, getDefaultText(title))
    text?.place(chart, (chart.extX - text.width) / 2, gap)
  }

  draw(chart: CChartDrawing, renderer: RendererBase): void {
    const { brush = paleFill, pen = paleLine } = chart
    new ShapePainter(renderer, chart, brush, pen).draw()
  }

  getObjectPosition(part: ChartPart): Point | undefined {
    return part instanceof ChartTextPart ? part.text : undefined
  }
}
