import type { Worksheet } from '../worksheet'
import type { SheetFormattingLayers } from './layers'

type FormatSource = (sheet: Worksheet, layers: SheetFormattingLayers) => void

const sources: FormatSource[] = []

/**
 * Registers a source of formats, such as table styles or conditions. `fill` adds its formats for a sheet to the layers.
 * When the data that it reads changes, `outdateFormats` of the sheet has to be called.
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
