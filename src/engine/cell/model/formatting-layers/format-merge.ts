import { areCellColorsEqual } from '../../format/cell-colors'
import type { CellFormat } from '../../format/cell-format'
import { generalCode } from '../../format/numbers/format-tokens'
import { DefaultStyles } from '../../format/style-cache'

type Format = Readonly<CellFormat>

/**
 * Returns `merge` with a cache, which keeps each result for as long as both formats exist. Formats are shared, so there
 * are few different pairs. The results are shared too, but not in the style cache, because a colour scale can give each
 * cell its own format.
 */
function remembered(merge: (lower: Format, upper: Format) => CellFormat): (lower: Format, upper: Format) => Format {
  let merged = new WeakMap<Format, WeakMap<Format, Format>>()
  let defaults: Format = DefaultStyles.format
  return (lower, upper) => {
    if (defaults !== DefaultStyles.format) {
      defaults = DefaultStyles.format
      merged = new WeakMap()
    }
    let byUpper = merged.get(lower)
    if (byUpper === undefined) merged.set(lower, (byUpper = new WeakMap()))
    let result = byUpper.get(upper)
    if (result === undefined) byUpper.set(upper, (result = merge(lower, upper).share()))
    return result
  }
}

/** Combines two differential formats. The upper one takes precedence, except for the name and size of the font. */
export const overlay = remembered((lower, upper) => laidOver(lower, upper, lower.font))

/**
 * Applies a differential format to the format of a cell. If it changes the font, the font in the result is complete.
 */
export const overCell = remembered((cellFormat, upper) =>
  laidOver(cellFormat, upper, cellFormat.font ?? DefaultStyles.font),
)

function laidOver(lower: Format, upper: Format, lowerFont: Format['font']): CellFormat {
  const result: CellFormat = upper.over(lower)
  if (upper.font) {
    const font = upper.font.copy()
    font.name = font.scheme = font.size = undefined
    result.font = lowerFont ? font.over(lowerFont) : font
  }
  if (upper.fill?.isEmpty()) result.fill = lower.fill
  if (lower.border && upper.border) result.border = upper.border.over(lower.border)
  if (lower.align && upper.align) result.align = upper.align.over(lower.align)
  return result
}

/** Applies the format of a table to a cell. Formats that the user has set for the cell take precedence. */
export const underCell = remembered((table, cellFormat) => {
  const result: CellFormat = cellFormat.copy()
  if (table.font) {
    const font = cellFormat.font ?? DefaultStyles.font
    const hasDefaultColor = font.color === undefined || areCellColorsEqual(font.color, DefaultStyles.font.color)
    result.font = font.over(table.font, { lowerStyle: true, lowerColor: hasDefaultColor })
  }
  if (table.fill && !cellFormat.fill?.hasVisibleFill()) result.fill = table.fill
  if (table.border) result.border = cellFormat.border?.over(table.border) ?? table.border
  if (table.num && (cellFormat.num?.code ?? generalCode) === generalCode) result.num = table.num
  if (table.align) result.align = cellFormat.align?.over(table.align, DefaultStyles.align) ?? table.align
  return result
})
