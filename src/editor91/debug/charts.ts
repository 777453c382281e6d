/** Developer page with a sample of every chart type, all in the same design. */

import { installPlatform } from '../../engine/common/base/platform'
import { buildChartFromSeries } from '../../engine/common/charts/model/build-chart'
import { TitleChoice } from '../../engine/common/charts/model/chart-codes'
import type { CChartDrawing } from '../../engine/common/charts/model/chart-drawing'
import { CChartSettings } from '../../engine/common/charts/model/chart-settings'
import { ChartType } from '../../engine/common/charts/model/types/chart-type'
import { chartModelFields } from '../../engine/common/charts/model/parts/chart-model'
import { sampleSeries } from '../../engine/common/charts/model/data/sample-series'
import '../../engine/common/charts/painters/all-painters'
import { applyDesign, designsOf } from '../../engine/common/charts/styles/style-presets'
import { createDefaultTheme } from '../../engine/common/drawing/format/default-theme'
import type { DrawingParent } from '../../engine/common/drawing/objects/drawing-parent'
import { drawingFields } from '../../engine/common/drawing/objects/drawing-props'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { loadFontsForText } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/word/text/registrations'
import { chartVariants, type ChartVariant } from './sample-files/chart-variants'
import { showFigures } from './support/drawing-figures'
import { element } from './support/text-page'

installPlatform(pagePlatform)

/**
 * Takes the place of a real sheet as the parent of each chart and supplies the theme for its
 * colors. Changes need no answer here, because `show` builds all charts anew.
 */
const sheet: DrawingParent = {
  id: 'charts',
  drawingParentKind: 'sheet',
  colorContext: { theme: createDefaultTheme() },
  onDrawingChanged() {},
}

const design = element('design') as HTMLSelectElement
/**
 * The list is as long as the longest set of designs of any chart type. The 1 keeps one entry in it
 * even if no type has designs.
 */
const mostDesigns = Math.max(1, ...Object.values(ChartType).map(type => designsOf(type).length))
// Labels count from 1 and values from 0, so the entry "3" has the value "2", which is the index
// into the designs of a type.
design.append(...Array.from({ length: mostDesigns }, (_, index) => new Option(String(index + 1), String(index))))

const turn = element('turn') as HTMLSelectElement

/** Turns a 3-D chart by the chosen angle. Drawing it in perspective shows it from all sides. */
function turnChart({ chart }: CChartDrawing): void {
  // An empty choice keeps the angle that the chart has, and a chart without a 3-D view is left
  // alone. The angle is changed on a copy, which then replaces the view through its field.
  const view = turn.value === '' || !chart?.props.view3D ? undefined : chart.props.view3D.copy()
  if (!view || !chart) return
  view.rotY = Number(turn.value)
  view.rAngAx = false
  chartModelFields.view3D.put(chart, view)
}

/**
 * Builds one chart from the data of the variant, or else from the sample data of the type. The
 * result is undefined if no chart can be built from them.
 */
function createChart(type: ChartType, variant?: ChartVariant): CChartDrawing | undefined {
  const settings = new CChartSettings({ type, title: TitleChoice.noOverlay })
  const chart = buildChartFromSeries(variant?.data ?? sampleSeries(type), settings)
  if (!chart) return undefined
  drawingFields.deleted.put(chart, false)
  drawingFields.parent.put(chart, sheet)
  // The number comes from the longest set of designs. For a type with fewer, the lookup gives
  // undefined, and `applyDesign` is called with that.
  applyDesign(chart, type, designsOf(type)[Number(design.value)])
  // The variant comes after the design, so that the design cannot overwrite what the variant
  // changes. The recalculation comes last and takes in the design, the variant and the turn.
  variant?.change?.(chart)
  turnChart(chart)
  chart.recalculate()
  return chart
}

function show(): void {
  const types = Object.entries(ChartType).map(([name, type]) => [name, createChart(type)] as const)
  const variants = chartVariants.map(variant => [variant.name, createChart(variant.type, variant)] as const)
  // Leaves out the entries for which no chart could be built.
  const charts = [...types, ...variants].flatMap(([name, chart]) => (chart ? [[name, chart] as const] : []))
  showFigures(element('charts'), charts)
}

design.addEventListener('change', show)
turn.addEventListener('change', show)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: show })
loadFontsForText('', show)
// Draws at once instead of waiting for fonts. The same function is also given to the font settings
// and the font loader as their callback, so it has to be repeatable at any time.
show()
