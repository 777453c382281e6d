/** What is looked for in cells, and what takes its place. */
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { displayedText, editedText } from '../cells/displayed-text'
import { resolveCellFormat } from '../formatting-layers/layers'

export interface SearchOptions {
  readonly findText: string
  readonly isCaseSensitive?: boolean
  /** The text has to be all that the cell holds. */
  readonly isWholeCell?: boolean
  readonly scope?: 'selection' | 'sheet' | 'workbook'
  /** Along rows, one after the other; otherwise down the columns. */
  readonly isByRows?: boolean
  /** In formulas and typed texts; otherwise in what cells show. */
  readonly inFormulas?: boolean
}

/** Finds a text as it stands: none of its letters has another meaning. */
export class SearchPattern {
  readonly options: SearchOptions
  private readonly pattern: RegExp
  private readonly whole: RegExp

  constructor(options: SearchOptions) {
    const { findText, isCaseSensitive = false } = options
    const escaped = findText.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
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

  /** The text with every match replaced, and how many there were. */
  replace(text: string, replacement: string): { readonly text: string; readonly count: number } {
    if (!this.matches(text)) return { text, count: 0 }
    let count = 0
    const changed = text.replace(this.pattern, () => {
      count++
      return replacement
    })
    return { text: changed, count }
  }

  /** Whether the cell is one that is looked for. */
  matchesCell(cell: CellAccess): boolean {
    if (cell.valueType === CellValueType.Empty && !cell.formula) return false
    return this.matches(this.options.inFormulas ? editedText(cell) : shownText(cell))
  }
}

/** As the cell shows it. */
export function shownText(cell: CellAccess): string {
  const { sheet, row, column } = cell
  return displayedText(cell, resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell }))
}
