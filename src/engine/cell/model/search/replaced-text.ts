/** Replacement of the matches of a search in a cell. */
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import type { Cell } from '../cells/cell'
import { TextRun } from '../cells/cell-access'
import { setRuns, setTypedText } from '../cells/cell-values'
import { readTypedText } from '../cells/typed-value'
import { editedText } from '../cells/displayed-text'
import { type SearchPattern, shownText } from './search-options'

/** The result of replacing all matches in one cell. */
export interface Replaced {
  /** New text to enter into the cell, or undefined if it doesn't change. */
  readonly text?: string
  /** Number of matches in the cell. */
  readonly count: number
}

const untouched: Replaced = { count: 0 }

/**
 * Replaces all matches in the text that a user would edit in the cell. A formula is only changed if the search looks in
 * formulas.
 */
export function replacedText(cell: Cell | undefined, pattern: SearchPattern, replacement: string): Replaced {
  if (!cell || (cell.formula && !pattern.options.inFormulas)) return untouched
  const edited = editedText(cell)
  const { text, count } = pattern.replace(edited, replacement)
  // The same letters can be another value now, for example a number in a cell that had the text format before.
  const hasText = cell.text !== undefined && !cell.formula
  const isUnchanged = text === edited && (!hasText || readTypedText(text, cell.format).value.isEqual(cell.value))
  if (count > 0) return isUnchanged ? { count } : { text, count }
  // A number can match as it is displayed, "1,900", although it is edited as "1900".
  const shown = cell.number === undefined ? '' : shownText(cell)
  return TypedNumberParser.parse(shown)?.value === cell.number ? pattern.replace(shown, replacement) : untouched
}

/** Enters the text in the font of the cell's first characters. Returns false if it is an invalid formula. */
export function typeReplacedText(cell: Cell, text: string): boolean {
  const font = cell.runs?.[0]?.font
  return font && !text.startsWith('=') ? setRuns(cell, [new TextRun(text, font)]) : setTypedText(cell, text)
}
