/** The sizes of rows and columns that have none of their own, and the units of column widths. */
import type { Worksheet } from './worksheet'

/** In points. */
export const standardRowHeight = 15
export const maxRowHeight = 409.5
/** In characters. */
const standardColumnCharacters = 8
const maxColumnWidth = 255

/** In pixels: the margins on both sides of a cell's text, and the grid line. */
const columnPadding = 5

export class SheetFormat {
  /** How many characters a column shows when neither it nor the sheet has a width. */
  baseColumnWidth = standardColumnCharacters
  private readonly sheet: Worksheet

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  /** In points; `allRows.height` is undefined when the sheet does not state one. */
  get defaultRowHeight(): number {
    return this.sheet.allRows.height ?? standardRowHeight
  }

  /** `allColumns.width` is undefined when the sheet does not state one. */
  get defaultColumnWidth(): number {
    return this.sheet.allColumns.width ?? widthOfCharacters(this.baseColumnWidth, this.sheet.workbook.maxDigitWidth)
  }
}

// Column widths are counted in digits of the default font, with the padding; `digitWidth` is that of the widest one in pixels.

/** The width of a column in which so many characters can be seen. */
export function widthOfCharacters(characters: number, digitWidth: number): number {
  return characters > 0 ? cutWidth((characters * digitWidth + columnPadding) / digitWidth) : 0
}

export function pixelsOfWidth(width: number, digitWidth: number): number {
  return Math.trunc(((256 * width + Math.trunc(128 / digitWidth)) / 256) * digitWidth)
}

/** How many characters can be seen in a column. */
export function charactersOfPixels(pixels: number, digitWidth: number): number {
  return Math.max(0, Math.trunc(((pixels - columnPadding) / digitWidth) * 100 + 0.5) / 100)
}

/** The width as files hold it. */
export function cutWidth(width: number): number {
  return Math.trunc(Math.min(Math.max(width, 0), maxColumnWidth) * 256) / 256
}
