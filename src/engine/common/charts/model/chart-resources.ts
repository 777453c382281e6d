import { CRunFonts, runFontSlots } from '../../../word/text/props/run-fonts'
import type { FieldRecord } from '../../base/records/records'
import { StoredRecord } from '../../base/records/stored-record'
import { CPictureFillSpec } from '../../drawing/format/fills'
import { replaceThemeFontPlaceholders } from '../../drawing/format/theme-fonts'
import { CDrawingTheme } from '../../drawing/format/theme'
import type { CChartDrawing } from './chart-drawing'
import { ChartPart } from './parts/chart-part'

/** Calls `visit` for all records in the chart and its parts, at any depth. */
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

/** Adds the ids of all pictures in the fills of the chart to `ids`. */
export function collectImageSources(chart: CChartDrawing, ids: string[]): void {
  visitRecords(chart, record => {
    if (record instanceof CPictureFillSpec && record.rasterImageId) ids.push(record.rasterImageId)
  })
}

/** Adds the names of all fonts of the chart's texts and theme to `fonts`. */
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
