/** Changes of the edited text. Places are UTF-16 units, lengths too. */
import { platform } from '../../../common/base/platform'
import { MaxCellTextLength } from '../../model/cells/cell-value'
import { currentLocale } from '../../format/numbers/locales'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { findCompletion } from './completion'
import type { CellTextEditor } from './cell-text-editor'
import { fontAt, replaceRuns, type StyledRun, styledRun } from './editor-runs'
import { type ChangeGroup, stateOf } from './editor-undo'

/** Puts text in place of a span. Answers how much of it had room in the cell. */
export function replaceText(
  editor: CellTextEditor,
  start: number,
  count: number,
  text: string,
  group?: ChangeGroup,
): number {
  const { runs, pendingFont } = editor
  if (text === '%' && count === 0 && editor.percentSign === 'added' && editor.text[start] === '%') {
    // Who types the sign means the one that is there, and not one too many.
    editor.percentSign = 'typed'
    editor.moveTo(start + 1)
    return 1
  }
  const font = pendingFont ?? (count > 0 ? fontAt(runs, start + 1) : fontAt(runs, start))
  const inserted = cutText(plainText(text), MaxCellTextLength - editor.text.length + count)
  if (inserted === '' && (count === 0 || text !== '')) return 0
  putRuns(editor, start, count, inserted === '' ? [] : [styledRun(inserted, font)], group)
  return inserted.length
}

/** At the caret, or at another place. What is selected is replaced. */
export function insertText(editor: CellTextEditor, text: string, position?: number): number {
  if (position !== undefined) return replaceText(editor, position, 0, text)
  const { start, end } = editor.selected
  return replaceText(editor, start, end - start, text)
}

/** Text with fonts, as it is pasted. False when there is no room for any of it. */
export function insertFragments(editor: CellTextEditor, fragments: readonly StyledRun[], caret?: number): boolean {
  const { start, end } = editor.selected
  let room = MaxCellTextLength - editor.text.length + end - start
  const inserted = fragments.flatMap(({ text, font }) => {
    const cut = cutText(plainText(text), room)
    room -= cut.length
    return cut === '' ? [] : styledRun(cut, font)
  })
  if (inserted.length === 0) return false
  putRuns(editor, start, end - start, inserted)
  if (caret !== undefined) editor.moveTo(caret)
  return true
}

export function deleteSpan(editor: CellTextEditor, start: number, end: number, group?: ChangeGroup): void {
  if (end > start) putRuns(editor, start, end - start, [], group)
}

function putRuns(
  editor: CellTextEditor,
  start: number,
  count: number,
  inserted: readonly StyledRun[],
  group?: ChangeGroup,
): void {
  editor.history.record(stateOf(editor), group)
  const font = fontAt(editor.runs, start + 1)
  editor.runs = replaceRuns(editor.runs, start, count, inserted)
  // Typed over, an emptied text keeps the font that it had.
  editor.pendingFont = inserted.length === 0 && editor.text === '' ? (editor.pendingFont ?? font) : undefined
  editor.caret = start + inserted.reduce((length, run) => length + run.text.length, 0)
  editor.anchor = undefined
  followPercentSign(editor)
  editor.textChanged()
}

/** Cells know one sign for the end of a line. */
export function plainText(text: string): string {
  return text.includes('\r') ? text.replaceAll(/\r\n?/g, '\n') : text
}

/** Never leaves half a character. */
function cutText(text: string, length: number): string {
  if (text.length <= length) return text
  const end = Math.max(0, length)
  return text.slice(0, end > 0 && /[\uD800-\uDBFF]/.test(text[end - 1]!) ? end - 1 : end)
}

// Typing

/** What the user has typed, a character or more. Words of the column are completed, unless they are being composed. */
export function typeText(editor: CellTextEditor, text: string): void {
  if (text === ')' && isClosedAlready(editor)) return editor.moveTo(editor.caret + 1)
  const { start, end } = editor.selected
  replaceText(editor, start, end - start, text, 'typing')
  // A word has ended: what follows is a step of its own.
  if (/\s$/.test(text)) editor.history.endGroup()
  completeWord(editor)
}

/** Functions come with both parentheses. Who types the second one means that, and not one too many. */
function isClosedAlready({ isFormula, selected, text, caret }: CellTextEditor): boolean {
  if (!isFormula || selected.start !== selected.end || text[caret] !== ')') return false
  const signs = text.replaceAll(/"[^"]*"?|'[^']*'/g, '')
  return signs.split('(').length <= signs.split(')').length
}

/**
 * The first digits of a percentage get their sign, which goes again when what stands in front of it is no number. It belongs to the
 * step of what was typed, and waits for the end of a composition.
 */
export function followPercentSign(editor: CellTextEditor): void {
  const { text, caret, runs, percentSign, composing } = editor
  if (!percentSign || composing > 0) return
  if (percentSign === 'typed') {
    if (text === '') editor.percentSign = 'pending'
    return
  }
  if (percentSign === 'pending') {
    if (/^[-+(.,]*$/.test(text)) return
    const isNumber = /^[-+(.,]*\d+$/.test(text) && caret === text.length
    editor.percentSign = isNumber ? 'added' : 'typed'
    if (isNumber) editor.runs = replaceRuns(runs, caret, 0, [styledRun('%', fontAt(runs, caret))])
    return
  }
  const number = text.endsWith('%') ? text.slice(0, -1) : text
  if (number !== text && /^[-+(.,]*\d[\d.,\s]*\)?$/.test(number)) return
  editor.percentSign = number === '' ? 'pending' : 'typed'
  if (number === text) return
  editor.runs = replaceRuns(runs, number.length, 1, [])
  editor.caret = Math.min(caret, number.length)
}

/** Typed codes; two halves of a character that come one after the other are joined. */
export function enterText(editor: CellTextEditor, codes: number | readonly number[]): void {
  typeText(editor, String.fromCodePoint(...[codes].flat()))
}

/** The rest of the only word that goes on like this is added and selected, so that typing replaces it. */
function completeWord(editor: CellTextEditor): void {
  const { text, caret } = editor
  if (!editor.isCompletionOn || caret !== text.length || text === '' || editor.isFormula) return
  if (TypedNumberParser.parse(text)) return
  const word = findCompletion(editor, text)
  if (word === undefined || word.length <= text.length) return
  replaceText(editor, caret, 0, word.slice(text.length), 'typing')
  editor.select(caret, editor.text.length)
  editor.completion = word
  editor.completionSeenAt = 0
}

/** In milliseconds; keyboards end a composition with the very key or tap that writes the value. */
const timeToSee = 200

/** The same at the end of a composition. */
export function completeComposed(editor: CellTextEditor): void {
  completeWord(editor)
  if (editor.completion !== undefined) editor.completionSeenAt = platform.now() + timeToSee
}

/** Before the value is written: the user wants what he has seen. */
export function dropUnseenCompletion(editor: CellTextEditor): void {
  const { start, end } = editor.selected
  if (editor.completion !== undefined && platform.now() < editor.completionSeenAt) deleteSpan(editor, start, end)
}

/** To be called behind each piece of text that came from a keyboard. One that brings a word with a space is a suggestion, or swiped. */
export function noteKeyboardSpace(editor: CellTextEditor, piece: string): void {
  if (/\S $/.test(piece) && editor.text.endsWith(piece)) editor.spacedByKeyboard = editor.runs
}

/** Before the value is written: nobody has typed the space behind the last word, and lookups would miss it. */
export function dropKeyboardSpace(editor: CellTextEditor): void {
  const { text, runs, spacedByKeyboard } = editor
  if (runs === spacedByKeyboard) deleteSpan(editor, text.length - 1, text.length)
}

// Functions and names

/** Signs behind which a function can stand as it is. */
const operatorPattern = /[=+\-*/^&<>(,;:{\\]$/

/** A plain number as formulas have it: a date or a text with blanks would mean something else there. */
const plainNumber = /^-?\d+(?:[.,]\d+)?%?$/

/** What a formula that begins at an edited value keeps of that: a number that is not selected as a whole. */
function keptNumber({ text, selected }: CellTextEditor): string | undefined {
  const isReplaced = selected.end - selected.start === text.length
  return !isReplaced && plainNumber.test(text) && TypedNumberParser.parse(text) ? text : undefined
}

/**
 * A function with its parentheses, or a name. It goes on with a formula, or begins one: with the number that stands there, or in place
 * of a text. Answers where its arguments stand; undefined when there was no room.
 */
export function insertFunctionText(
  editor: CellTextEditor,
  name: string,
  noParentheses = false,
  argumentText = '',
): { readonly start: number; readonly length: number } | undefined {
  let { start, end } = editor.selected
  let prefix = name && !operatorPattern.test(editor.text.slice(0, start).trimEnd()) ? '+' : ''
  let suffix = ''
  if (!editor.isFormula) {
    const number = keptNumber(editor)
    prefix = number !== undefined && end > 0 ? `=${number}+` : '='
    suffix = number !== undefined && end === 0 ? `+${number}` : ''
    start = 0
    end = editor.text.length
  }
  const item = noParentheses ? name : `${name}(${argumentText})`
  const text = prefix + item + suffix
  const wasOn = editor.isCompletionOn
  editor.isCompletionOn = false
  try {
    if (replaceText(editor, start, end - start, text) < text.length) return undefined
    const itemEnd = start + prefix.length + item.length
    editor.moveTo(noParentheses ? itemEnd : itemEnd - 1)
    return noParentheses
      ? { start: itemEnd, length: 0 }
      : { start: editor.caret - argumentText.length, length: argumentText.length }
  } finally {
    editor.isCompletionOn = wasOn
  }
}

/** Replaces a text that stands right before the caret; false when another one does. */
export function replaceTextBeforeCaret(editor: CellTextEditor, wanted: string, replacement: string): boolean {
  if (wanted === '') {
    typeText(editor, replacement)
    return true
  }
  const start = editor.caret - wanted.length
  if (start < 0 || editor.text.slice(start, editor.caret) !== wanted) return false
  replaceText(editor, start, wanted.length, replacement)
  return true
}

/** The word at a place: of a number with decimals, all of it. */
export function wordAt(editor: CellTextEditor, place: number): { readonly start: number; readonly end: number } {
  const { text } = editor
  const isNumber = text.includes(currentLocale().decimalSeparator) && TypedNumberParser.parse(text) !== undefined
  if (isNumber) return { start: 0, end: text.length }
  const end = editor.wordEnd(place)
  return { start: editor.wordStart(end), end: end - (/\s*$/.exec(text.slice(place, end))?.[0].length ?? 0) }
}
