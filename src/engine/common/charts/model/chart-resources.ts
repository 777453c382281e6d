import { CRunFonts, runFontSlots } from '../../../word/text/props/run-fonts'
import type { FieldRecord } from '../../base/records/records'
import { StoredRecord } from '../../base/records/stored-record'
import { CPictureFillSpec } from '../../drawing/format/fills'
import { replaceThemeFontPlaceholders } from '../../drawing/format/theme-fonts'
import { CDrawingTheme } from '../../drawing/format/theme'
import type { CChartDrawing } from './chart-drawing'
import { ChartPart } from './parts/chart-part'

/** Visits the records that the chart and its parts hold, however deep. */
function visitRecords(chart: CChartDrawing, visit: (record: FieldRecord) => void): void {
  const visitValue = (value: unknown): void => {
    if (value instanceof ChartPart) visitValue(value.props)
    else if (Array.isArray(value)) value.forEach(visitValue)
    else if (value instanceof StoredRecord) {
      visit(value)
      for (const { get } of value.$table.fields) visitValue(get(value))
    }
  }
  visitValue(chart.props.spPr)
  visitValue(chart.chartSpace)
}

/** Adds the ids of all pictures that something in the chart is filled with. */
export function collectImageSources(chart: CChartDrawing, ids: string[]): void {
  visitRecords(chart, record => {
    if (record instanceof CPictureFillSpec && record.rasterImageId) ids.push(record.rasterImageId)
  })
}

/** Adds the names of the fonts that the chart's texts are to have, and of those of the theme. */
export function collectStyleFonts(chart: CChartDrawing, fonts: Set<string>): void {
  for (const name of ['+mn-lt', '+mn-ea', '+mn-cs']) fonts.add(name)
  visitRecords(chart, record => {
    if (!(record instanceof CRunFonts)) return
    for (const slot of runFontSlots) {
      const name = record[slot]?.Name
      if (name) fonts.add(name)
    }
  })
  const { theme } = chart.colorContext
  if (theme instanceof CDrawingTheme) replaceThemeFontPlaceholders(fonts, theme.props.fontScheme)
}
