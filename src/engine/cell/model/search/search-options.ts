/** Options of a search in cells, and the matching of texts. */
import { alikeSigns } from '../../../word/text/text-matcher'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { displayedText, editedText } from '../cells/displayed-text'
import { resolveCellFormat } from '../formatting-layers/layers'

export interface SearchOptions {
  readonly findText: string
  readonly isCaseSensitive?: boolean
  /** Whether the text must be the whole content of the cell. */
  readonly isWholeCell?: boolean
  readonly scope?: 'selection' | 'sheet' | 'workbook'
  /** Whether the search goes row by row instead of column by column. True by default. */
  readonly isByRows?: boolean
  /** Whether to search in formulas and typed texts instead of the displayed texts. */
  readonly inFormulas?: boolean
}

/** Position of a match in a text. */
export interface Match {
  readonly start: number
  readonly length: number
}

/**
 * Groups of signs that match each other in cells: spaces, because many languages group digits with no-break spaces, and
 * apostrophes, because phones type curly ones.
 */
const cellSigns = alikeSigns.slice(0, 2)

/** A literal search text. Characters such as "*" have no special meaning, but `cellSigns` match each other. */
export class SearchPattern {
  readonly options: SearchOptions
  private readonly pattern: RegExp
  private readonly whole: RegExp

  constructor(options: SearchOptions) {
    const { findText, isCaseSensitive = false } = options
    const escaped = Array.from(findText, sign => {
      const alike = cellSigns.find(signs => signs.includes(sign))
      return alike ? `[${alike}]` : sign.replace(/[\\^$.*+?()[\]{}|/]/, '\\$&')
    }).join('')
    const flags = isCaseSensitive ? 'gu' : 'giu'
    this.options = options
    this.pattern = new RegExp(escaped, flags)
    this.whole = new RegExp(`^${escaped}$`, flags.slice(1))
  }

  matches(text: string): boolean {
    const { isWholeCell = false, findText } = this.options
    if (findText === '') return false
    return isWholeCell ? this.whole.test(text) : text.search(this.pattern) >= 0
  }

  /** Returns the text with every match replaced, and the positions of the matches in the old text. */
  replace(text: string, replacement: string): { readonly text: string; readonly matches: readonly Match[] } {
    const matches: Match[] = []
    if (!this.matches(text)) return { text, matches }
    const changed = text.replace(this.pattern, (found, start: number) => {
      matches.push({ start, length: found.length })
      return replacement
    })
    return { text: changed, matches }
  }

  matchesCell(cell: CellAccess): boolean {
    if (cell.valueType === CellValueType.Empty && !cell.formula) return false
    return this.matches(this.options.inFormulas ? editedText(cell) : shownText(cell))
  }
}

/** Returns the text that the cell displays. */
export function shownText(cell: CellAccess): string {
  const { sheet, row, column } = cell
  return displayedText(cell, resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell }))
}
