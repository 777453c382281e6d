/*
 * Makes charts of any given type from one small table of harvests, with sorts as series and years
 * as categories. The same table is also offered as rows of text for a sheet, so charts and cells
 * agree as long as both come from the constants here.
 */
import '../../../engine/common/charts/data/cell-source'
import { createChartFromValues } from '../../../engine/common/charts/model/data/chart-from-values'
import type { CChartDrawing } from '../../../engine/common/charts/model/chart-drawing'
import type { ChartType } from '../../../engine/common/charts/model/types/chart-type'
import { chartModelFields } from '../../../engine/common/charts/model/parts/chart-model'
import { CDataSource } from '../../../engine/common/charts/model/parts/records'
import { CLabelText } from '../../../engine/common/charts/model/parts/text-part'
import { CChartTitle, CChartTitleProps } from '../../../engine/common/charts/model/parts/title'
import { TextCache } from '../../../engine/common/charts/model/data/value-cache'
import { CNvCommonProps } from '../../../engine/common/drawing/format/non-visual-properties'
import { nonVisualFields } from '../../../engine/common/drawing/objects/drawing-props'

const years = ['2022', '2023', '2024', '2025']
/**
 * Each row needs as many numbers as there are years, currently four. The type doesn't check this.
 */
const harvest: readonly (readonly [string, ...number[]])[] = [
  ['Apples', 42, 55, 38, 61],
  ['Pears', 18, 24, 30, 27],
  ['Plums', 9, 14, 7, 12],
  ['Nuts', 25, 20, 33, 36],
]

/** Texts of the sheet to which the charts refer, by rows, from its first cell on. */
export const harvestRows: readonly (readonly string[])[] = [['', ...years], ...harvest.map(row => row.map(String))]

/**
 * Splits each row into its name and its numbers, so Apples becomes a series with 42, 55, 38 and
 * 61. The name given by the caller becomes both the drawing's name and the chart's title. A type
 * for which no chart can be created leads to an error instead of an empty place.
 */
export function createHarvestChart(
  type: ChartType,
  name: string,
  size: { readonly width: number; readonly height: number },
): CChartDrawing {
  const names = harvest.map(([sort]) => sort)
  const values = harvest.map(([, ...numbers]) => numbers)
  const chart = createChartFromValues({ ...size, type, categories: years, names, values })
  if (!chart) throw new Error(`There is no chart for ${name}`)
  nonVisualFields.cNvPr.set(chart, new CNvCommonProps({ name }))
  // The title takes its text from a cache alone, with no reference to a cell.
  const strRef = new CDataSource({ cache: TextCache.of(name) })
  const title = new CChartTitle(new CChartTitleProps({ tx: new CLabelText({ strRef }) }))
  if (chart.chart) chartModelFields.title.set(chart.chart, title)
  return chart
}
