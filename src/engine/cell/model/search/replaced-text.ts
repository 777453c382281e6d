/** Another text takes the place of what was found in a cell. */
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import type { Cell } from '../cells/cell'
import { TextRun } from '../cells/cell-access'
import { setRuns, setTypedText } from '../cells/cell-values'
import { editedText } from '../cells/displayed-text'
import { type SearchPattern, shownText } from './search-options'

export interface Replaced {
  /** What has to be typed into the cell; undefined when it stays as it is. */
  readonly text?: string
  readonly count: number
}

const untouched: Replaced = { count: 0 }

/** Works on what a user would type into the cell. A formula is only changed by who looks for it. */
export function replacedText(cell: Cell | undefined, pattern: SearchPattern, replacement: string): Replaced {
  if (!cell || (cell.formula && !pattern.options.inFormulas)) return untouched
  const edited = editedText(cell)
  const { text, count } = pattern.replace(edited, replacement)
  if (count > 0) return text === edited ? { count } : { text, count }
  // "1,900" was found as it is shown, and would be edited as "1900".
  const shown = cell.number === undefined ? '' : shownText(cell)
  return TypedNumberParser.parse(shown)?.value === cell.number ? pattern.replace(shown, replacement) : untouched
}

/** In the font of the cell's first letters. False for a wrong formula. */
export function typeReplacedText(cell: Cell, text: string): boolean {
  const font = cell.runs?.[0]?.font
  return font && !text.startsWith('=') ? setRuns(cell, [new TextRun(text, font)]) : setTypedText(cell, text)
}
