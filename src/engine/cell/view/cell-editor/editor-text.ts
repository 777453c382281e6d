/** Changes of the edited text. Positions and lengths are in UTF-16 units. */
import { platform } from '../../../common/base/platform'
import { MaxCellTextLength } from '../../model/cells/cell-value'
import { currentLocale } from '../../format/numbers/locales'
import { generalCode } from '../../format/numbers/format-tokens'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { findCompletion } from './completion'
import type { CellTextEditor } from './cell-text-editor'
import { fontAt, replaceRuns, type StyledRun, styledRun } from './editor-runs'
import { type ChangeGroup, stateOf } from './editor-undo'
import { withOrdinarySigns } from './ordinary-signs'

/**
 * Replaces a span with text, which is cut if the cell can't hold all of it. Returns the length of the inserted text.
 */
export function replaceText(
  editor: CellTextEditor,
  start: number,
  count: number,
  text: string,
  group?: ChangeGroup,
): number {
  const { runs, pendingFont } = editor
  if (text === '%' && count === 0 && editor.percentSign === 'added' && editor.text[start] === '%') {
    // The user types the percent sign that was already added.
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

/**
 * Inserts text at `position`, or replaces the selection if `position` is undefined. Returns the length of the inserted
 * text.
 */
export function insertText(editor: CellTextEditor, text: string, position?: number): number {
  if (position !== undefined) return replaceText(editor, position, 0, text)
  const { start, end } = editor.selected
  return replaceText(editor, start, end - start, text)
}

/** Replaces the selection with pasted text that has fonts. Returns false if there is no space for any of it. */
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
  if (editor.percentSign === 'typed' && count === editor.text.length) editor.percentSign = 'pending'
  editor.runs = replaceRuns(editor.runs, start, count, inserted)
  // If all text was deleted, text that is typed next keeps its font.
  editor.pendingFont = inserted.length === 0 && editor.text === '' ? (editor.pendingFont ?? font) : undefined
  editor.caret = start + inserted.reduce((length, run) => length + run.text.length, 0)
  editor.anchor = undefined
  followPercentSign(editor)
  editor.textChanged()
}

/** Converts all line breaks to "\n", the only form that cells contain. */
export function plainText(text: string): string {
  return text.includes('\r') ? text.replaceAll(/\r\n?/g, '\n') : text
}

/** Shortens a text without splitting a surrogate pair. */
function cutText(text: string, length: number): string {
  if (text.length <= length) return text
  const end = Math.max(0, length)
  return text.slice(0, end > 0 && /[\uD800-\uDBFF]/.test(text[end - 1]!) ? end - 1 : end)
}

// Typing

/**
 * Inserts text that the user has typed, and completes it with a word of the column. Not for text that is still being
 * composed.
 */
export function typeText(editor: CellTextEditor, text: string): void {
  if (withOrdinarySigns(text) === ')' && isClosedAlready(editor)) return editor.moveTo(editor.caret + 1)
  const { start, end } = editor.selected
  replaceText(editor, start, end - start, text, 'typing')
  // The end of a word also ends the undo step.
  if (/\s$/.test(text)) editor.history.endGroup()
  completeWord(editor)
}

/**
 * Whether the parenthesis that the user types is already there, because functions are inserted with both parentheses.
 */
function isClosedAlready({ isFormula, selected, text, caret }: CellTextEditor): boolean {
  if (!isFormula || selected.start !== selected.end || text[caret] !== ')') return false
  const signs = withOrdinarySigns(text).replaceAll(/"[^"]*"?|'[^']*'/g, '')
  return signs.split('(').length <= signs.split(')').length
}

/**
 * Updates the percent sign in a percentage cell. It is added after the first digits, and removed again if the text
 * before it is no longer a number. It belongs to the undo step of the typed text, and is only added after the end of a
 * composition.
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
    const isTyped = /^[-+(.,]*\d+$/.test(text) || TypedNumberParser.parse(text)?.code === generalCode
    const isNumber = isTyped && caret === text.length
    editor.percentSign = isNumber ? 'added' : 'typed'
    if (isNumber) editor.runs = replaceRuns(runs, caret, 0, [styledRun('%', fontAt(runs, caret))])
    return
  }
  const number = text.endsWith('%') ? text.slice(0, -1) : text
  if (number !== text && /^[-+(.,]*\d[\d.,\s]*\)?$/.test(number) && !isDateWithDots(number)) return
  editor.percentSign = number === '' ? 'pending' : 'typed'
  if (number === text) return
  editor.runs = replaceRuns(runs, number.length, 1, [])
  editor.caret = Math.min(caret, number.length)
}

/** Whether the text is a date such as "3.2.2026", which begins like a number. */
function isDateWithDots(text: string): boolean {
  return /\..*\./.test(text) && !TypedNumberParser.parse(`${text}%`) && TypedNumberParser.parse(text) !== undefined
}

/** Types characters that are given as codes. Two surrogate halves that follow each other are joined. */
export function typeCharacterCodes(editor: CellTextEditor, codes: number | readonly number[]): void {
  typeText(editor, String.fromCodePoint(...[codes].flat()))
}

/**
 * Adds the rest of the only word in the column that begins with the text. The rest is selected, so that typing replaces
 * it.
 */
function completeWord(editor: CellTextEditor): void {
  const { text, caret } = editor
  if (!editor.isCompletionOn || caret !== text.length || text === '' || editor.isFormula) return
  if (TypedNumberParser.parse(text)) return
  const word = findCompletion(editor, text)
  if (word === undefined || word.length <= text.length) return
  replaceText(editor, caret, 0, word.slice(text.length), 'typing')
  editor.select(caret, editor.text.length)
}

/**
 * Time that a user needs to see a completion, in ms. Keyboards end a composition with the same key or tap that writes
 * the value.
 */
const timeToSee = 200

/** Completes the text at the end of a composition. */
export function completeComposed(editor: CellTextEditor): void {
  const { text } = editor
  completeWord(editor)
  if (editor.text !== text) editor.completionSeenAt = platform.now() + timeToSee
}

/** Removes a completion that the user can't have seen yet. Called before the value is written. */
export function dropUnseenCompletion(editor: CellTextEditor): void {
  const { start, end } = editor.selected
  if (platform.now() < editor.completionSeenAt) deleteSpan(editor, start, end)
}

/**
 * Remembers the text if a keyboard has added a word with a space after it, which is a suggestion or a swiped word.
 * Called after each piece of text from a keyboard.
 */
export function noteKeyboardSpace(editor: CellTextEditor, piece: string): void {
  if (/\S $/.test(piece) && editor.text.endsWith(piece)) editor.spacedByKeyboard = editor.runs
}

/**
 * Removes the space that the keyboard has added after the last word, because lookups would not find the text with it.
 * Called before the value is written.
 */
export function dropKeyboardSpace(editor: CellTextEditor): void {
  const { text, runs, spacedByKeyboard } = editor
  if (runs === spacedByKeyboard) deleteSpan(editor, text.length - 1, text.length)
}

// Functions and names

/** Matches text after which a function can follow without an operator. */
const operatorPattern = /[=+\-*/^&<>(,;:{\\]$/

/**
 * Matches a number as it is written in formulas. A date, or a text with spaces, would have a different meaning there.
 */
const plainNumber = /^-?\d+(?:[.,]\d+)?%?$/

/**
 * Returns the number that is kept when a formula is started in the edited value. Undefined if the text isn't a plain
 * number, or is selected as a whole.
 */
function keptNumber({ text, selected }: CellTextEditor): string | undefined {
  const isReplaced = selected.end - selected.start === text.length
  return !isReplaced && plainNumber.test(text) && TypedNumberParser.parse(text) ? text : undefined
}

/**
 * Inserts a function with its parentheses, or a name. If the text isn't a formula yet, it becomes one, which contains
 * the previous number or replaces the previous text. Returns the span of the arguments, or undefined if there is no
 * space.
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

/** Replaces the text `expected` directly before the caret. Returns false if there is a different text. */
export function replaceTextBeforeCaret(editor: CellTextEditor, expected: string, replacement: string): boolean {
  if (expected === '') {
    typeText(editor, replacement)
    return true
  }
  const start = editor.caret - expected.length
  if (start < 0 || editor.text.slice(start, editor.caret) !== expected) return false
  replaceText(editor, start, expected.length, replacement)
  return true
}

/** Returns the span of the word at a position. A number with decimals is a single word. */
export function wordAt(editor: CellTextEditor, position: number): { readonly start: number; readonly end: number } {
  const { text } = editor
  const isNumber = text.includes(currentLocale().decimalSeparator) && TypedNumberParser.parse(text) !== undefined
  if (isNumber) return { start: 0, end: text.length }
  const end = editor.wordEnd(position)
  return { start: editor.wordStart(end), end: end - (/\s*$/.exec(text.slice(position, end))?.[0].length ?? 0) }
}
