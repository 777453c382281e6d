import { millimetresPerInch } from '../../../common/base/constants/units'
import type { FontRecord } from '../../../common/libfont/font-types'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { layoutResolution } from './drawing-context'

/** Pixels at zoom 1 and 96 pixels an inch, on every screen: widths of columns are counted in them. */
interface DefaultFontMetrics {
  /** Of the widest digit. */
  readonly digitWidth: number
  /** Between the edge of a cell and its text. */
  readonly cellPadding: number
  /** What a column is wider than the digits that it shows. */
  readonly extraColumnWidth: number
}

const narrowestPadding = 2

/** What the default font of a workbook makes of its columns. */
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
