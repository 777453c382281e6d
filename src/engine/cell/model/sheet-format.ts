/** Default sizes of rows and columns, and conversions between the units of column widths. */
import type { Worksheet } from './worksheet'

/** Row height if neither the row nor the sheet has one, in points. */
export const standardRowHeight = 15
/** Largest possible row height, in points. */
export const maxRowHeight = 409.5
/** Number of characters that fit in a column of default width. */
const standardColumnCharacters = 8
/** Largest possible column width, in characters. */
const maxColumnWidth = 255

/** Margins on both sides of a cell's text plus the grid line, in pixels. */
const columnPadding = 5

export class SheetFormat {
  /** Number of characters that fit in a column if neither the column nor the sheet has a width. */
  baseColumnWidth = standardColumnCharacters
  private readonly sheet: Worksheet

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  /**
   * Height of rows that have none of their own, in points. To find out whether the sheet sets it, check
   * `allRows.height`.
   */
  get defaultRowHeight(): number {
    return this.sheet.allRows.height ?? standardRowHeight
  }

  /** Width of columns that have none of their own. To find out whether the sheet sets it, check `allColumns.width`. */
  get defaultColumnWidth(): number {
    return this.sheet.allColumns.width ?? widthOfCharacters(this.baseColumnWidth, this.sheet.workbook.maxDigitWidth)
  }
}

// Column widths are measured in digits of the default font and include the padding. `digitWidth` is the width of the
// widest digit, in pixels.

/** Returns the width of a column, padding included, in which `characters` characters fit. `digitWidth` is in pixels. */
export function widthOfCharacters(characters: number, digitWidth: number): number {
  return characters > 0 ? cutWidth((characters * digitWidth + columnPadding) / digitWidth) : 0
}

/** Converts a column width to pixels. `digitWidth` is the width of the widest digit in the default font, in pixels. */
export function pixelsOfWidth(width: number, digitWidth: number): number {
  return Math.trunc(((256 * width + Math.trunc(128 / digitWidth)) / 256) * digitWidth)
}

/** Returns how many characters fit in a column that is `pixels` wide. */
export function charactersOfPixels(pixels: number, digitWidth: number): number {
  return Math.max(0, Math.trunc(((pixels - columnPadding) / digitWidth) * 100 + 0.5) / 100)
}

/** Limits a column width to the possible range and rounds it down to 1/256, the precision of files. */
export function cutWidth(width: number): number {
  return Math.trunc(Math.min(Math.max(width, 0), maxColumnWidth) * 256) / 256
}
