import type { Worksheet } from '../worksheet'
import type { SheetFormattingLayers } from './layers'

type FormatSource = (sheet: Worksheet, layers: SheetFormattingLayers) => void

const sources: FormatSource[] = []

/**
 * `fill` puts its formats for a sheet's cells into the layers, which are empty: table styles, or conditions. Whoever changes what
 * it reads calls `formatsOutdated` of the sheet.
 */
export function registerFormatSource(fill: FormatSource): void {
  sources.push(fill)
}

export function fillFormattingLayers(sheet: Worksheet): void {
  const { formattingLayers } = sheet
  formattingLayers.removeTableStyles()
  formattingLayers.setConditions([])
  for (const fill of sources) fill(sheet, formattingLayers)
}
