import { runWithoutHistory } from '../../base/history/run-without-history'
import { c_oZylFill } from '../../base/constants/drawing-codes'
import { drawingFields, shapeFields } from '../../drawing/objects/drawing-props'
import type { ColorContext } from '../../drawing/format/colors'
import type { EventRegistry } from '../../editor/event-registry'
import type { CChartDrawing } from '../model/chart-drawing'
import { zyl_getPreview } from '../model/chart-preview'
import { LegendChoice } from '../model/chart-codes'
import { CChartSettings } from '../model/chart-settings'
import type { ChartType } from '../model/types/chart-type'
import { getChartType } from '../model/types/plot-type'
import { applyDesign, designsOf } from '../styles/style-presets'
import { makeChartForType } from './new-chart'

declare module '../../editor/event-registry' {
  interface EngineEvents {
    /** Raised before the designs of a chart type are painted. `count` is the number of designs. */
    zyl_onBeginChartStylesPreview: [count: number]
  }
}

/** Size of a preview, in pixels. Two previews fit next to each other on a phone. */
const pictureSize = { width: 180, height: 108 }

/**
 * Returns a picture of the chart with the design, as a data URL. If the chart has no fill, the background of its slide
 * is behind it.
 */
export function paintDesign(chart: CChartDrawing, design: number): string {
  const sample = runWithoutHistory(() => {
    const copy = chart.copy()
    drawingFields.parent.set(copy, chart.parent)
    applyDesign(copy, getChartType(chart.plotArea), design)
    const { backgroundFill } = chart.parent ?? {}
    const isBare = copy.props.spPr.fill?.type === c_oZylFill.FILL_TYPE_NOFILL
    if (isBare && backgroundFill) shapeFields.fill.set(copy, backgroundFill)
    return copy
  })
  return zyl_getPreview(sample, pictureSize)
}

interface DesignPreview {
  /** Index of the design among those of the chart type. */
  readonly index: number
  readonly picture: string
}

interface StylesPreview {
  /** Paints the next design. Returns undefined if all have been painted. */
  nextChartStylePreview(): DesignPreview | undefined
}

interface PreviewOptions {
  /** Designs to paint first, by their numbers from 1. */
  readonly preferred?: readonly number[]
  readonly colorContext?: ColorContext | undefined
}

/** Returns the previews of a chart type's designs. Each one is painted when it is requested. */
export function beginChartStylesPreview(
  events: Pick<EventRegistry, 'raise'>,
  type: ChartType,
  { preferred = [], colorContext }: PreviewOptions = {},
): StylesPreview {
  const designs = designsOf(type)
  const first = preferred.map(number => number - 1).filter(index => designs[index] !== undefined)
  const order = [...new Set([...first, ...designs.keys()])]
  let sample: CChartDrawing | undefined
  events.raise('zyl_onBeginChartStylesPreview', designs.length)
  return {
    nextChartStylePreview() {
      const index = order.shift()
      sample ??= createSample(type, colorContext)
      if (index === undefined || !sample) return undefined
      return { index, picture: paintDesign(sample, designs[index]!) }
    },
  }
}

function createSample(type: ChartType, colorContext: ColorContext | undefined): CChartDrawing | undefined {
  const settings = Object.assign(new CChartSettings(), { type, legendPos: LegendChoice.bottom })
  const chart = makeChartForType(settings, { width: Infinity, height: Infinity })
  const parent = { id: 'chart designs', drawingParentKind: 'sheet', colorContext, onDrawingChanged() {} } as const
  if (chart) runWithoutHistory(() => drawingFields.parent.set(chart, parent))
  return chart
}
