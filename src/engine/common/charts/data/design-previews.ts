import { runWithoutHistory } from '../../base/history/run-without-history'
import { c_oZylFill } from '../../base/constants/drawing-codes'
import { drawingFields, shapeFields } from '../../drawing/objects/drawing-props'
import type { ColorContext } from '../../drawing/format/colors'
import { CPictureFillSpec, CRelativeRect, CStretch, type CFillSpec } from '../../drawing/format/fills'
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
    const background = backgroundBehind(chart)
    const isBare = copy.props.spPr.fill?.type === c_oZylFill.FILL_TYPE_NOFILL
    if (isBare && background) shapeFields.fill.set(copy, background)
    return copy
  })
  return zyl_getPreview(sample, pictureSize)
}

/** Returns a fill that looks like the slide behind the chart. If the slide has a picture, the fill shows a part of it. */
function backgroundBehind({ parent, bounds }: CChartDrawing): Readonly<CFillSpec> | undefined {
  const { backgroundFill, size } = parent ?? {}
  const { fill } = backgroundFill ?? {}
  const { left, top, right, bottom } = bounds
  if (!backgroundFill || !size || !(fill instanceof CPictureFillSpec) || right <= left || bottom <= top)
    return backgroundFill
  const { l = 0, t = 0, r = 100, b = 100 } = fill.stretch?.fillRect ?? {}
  const across = (side: number): number => (side * size.width - 100 * left) / (right - left)
  const down = (side: number): number => (side * size.height - 100 * top) / (bottom - top)
  const fillRect = new CRelativeRect({ l: across(l), t: down(t), r: across(r), b: down(b) })
  const part = Object.assign(fill.copy(), { stretch: new CStretch({ fillRect }) })
  return Object.assign(backgroundFill.copy(), { fill: part }).share()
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
