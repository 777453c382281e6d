import { millimetresPerInch } from '../../../common/base/constants/units'
import type { FontRecord } from '../../../common/libfont/font-types'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { layoutResolution } from './drawing-context'

/**
 * Sizes that the default font gives to columns, in pixels at zoom 1 and 96 pixels per inch. They are the same on every
 * screen.
 */
interface DefaultFontMetrics {
  /** Width of the widest digit. */
  readonly digitWidth: number
  /** Space between the edge of a cell and its text. */
  readonly cellPadding: number
  /** Difference between the width of a column and that of the digits that fit into it. */
  readonly extraColumnWidth: number
}

const narrowestPadding = 2

/** Measures the default font of a workbook, which determines the widths of its columns. */
export function measureDefaultFont(font: Readonly<FontRecord>): DefaultFontMetrics {
  const measurer = new FontTextMeasurer()
  measurer.setFont(font)
  const widths = Array.from('0123456789', digit => measurer.measureCodePoint(digit.charCodeAt(0)))
  return metricsOfDigits(Math.round((Math.max(...widths) * layoutResolution) / millimetresPerInch))
}

function metricsOfDigits(digitWidth: number): DefaultFontMetrics {
  if (!(digitWidth > 0)) throw new Error("Error: can't measure text string")
  const cellPadding = Math.max(Math.ceil(digitWidth / 4), narrowestPadding)
  return { digitWidth, cellPadding, extraColumnWidth: 2 * cellPadding + 1 }
}
