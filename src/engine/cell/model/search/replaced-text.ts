/** Replacement of the matches of a search in a cell. */
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import type { Cell } from '../cells/cell'
import { TextRun } from '../cells/cell-access'
import { sliceRuns } from '../cells/cell-text-runs'
import { textOfRuns } from '../cells/cell-value'
import { setRuns, setTypedText } from '../cells/cell-values'
import { readTypedText } from '../cells/typed-value'
import { editedText } from '../cells/displayed-text'
import { type Match, type SearchPattern, shownText } from './search-options'

/** The result of replacing all matches in one cell. */
export interface Replaced {
  /** New text to enter into the cell, or undefined if it doesn't change. */
  readonly text?: string
  /** The new text with the fonts of its words. Undefined if all of it has the cell's font. */
  readonly runs?: readonly TextRun[]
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
  const { text, matches } = pattern.replace(edited, replacement)
  const count = matches.length
  // The same letters can be another value now, for example a number in a cell that had the text format before.
  const hasText = cell.text !== undefined && !cell.formula
  const isUnchanged = text === edited && (!hasText || readTypedText(text, cell.format).value.isEqual(cell.value))
  if (count > 0 && isUnchanged) return { count }
  // An apostrophe that marks the text as such is not part of the runs.
  const runs =
    cell.runs && textOfRuns(cell.runs) === edited ? replaceInRuns(cell.runs, matches, replacement) : undefined
  if (count > 0) return { text, count, ...(runs && { runs }) }
  // A number can match as it is displayed, "1,900", although it is edited as "1900".
  const shown = cell.number === undefined ? undefined : shownText(cell)
  if (shown === undefined || TypedNumberParser.parse(shown)?.value !== cell.number) return untouched
  const changed = pattern.replace(shown, replacement)
  return changed.matches.length > 0 ? { text: changed.text, count: changed.matches.length } : untouched
}

/** Replaces the matches in a text with several fonts. Each replacement has the font in which its match began. */
function replaceInRuns(runs: readonly TextRun[], matches: readonly Match[], replacement: string): readonly TextRun[] {
  const replaced: TextRun[] = []
  const add = ({ text, font }: TextRun): void => {
    const last = replaced.at(-1)
    if (last && last.font === font) replaced[replaced.length - 1] = new TextRun(last.text + text, font)
    else if (text !== '') replaced.push(new TextRun(text, font))
  }
  let rest = 0
  for (const { start, length } of matches) {
    sliceRuns(runs, rest, start - rest).forEach(add)
    add(new TextRun(replacement, sliceRuns(runs, start, 1)[0]?.font))
    rest = start + length
  }
  sliceRuns(runs, rest).forEach(add)
  return replaced
}

/** Enters the new text into its cell. Returns false if it is an invalid formula. */
export function typeReplacedText(cell: Cell, { text = '', runs }: Replaced): boolean {
  return runs && runs.length > 0 && !text.startsWith('=') ? setRuns(cell, runs) : setTypedText(cell, text)
}
