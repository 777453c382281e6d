import type { Direction } from '../text/item-contract'
import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { usualTextKey, type CommandKey } from '../../common/input/command-keys'
import { ownTextAround } from '../text/containers/item-rows'
import { cursorPlace, elementBefore, elementBehind } from '../text/cursor/text-walk'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledProps } from '../text/paragraph/compiled-props'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { refusesChange } from '../text/paragraph/locked-items'
import type { CRunProps } from '../text/props/run-props'
import { CTextPrItem } from '../text/run/text-pr-item'
import { stayInControl } from '../text/typing/typing'
import { typingRulesOf } from '../text/typing/typing-rules'
import type { CBlockContainer } from './block-container'
import {
  getCurrentContainer,
  getCurrentParagraph,
  moveCursorToElement,
  moveCursorLeft,
  moveCursorRight,
  moveCursorToEnd,
  moveCursorToStart,
} from './container-cursor'
import {
  editedText,
  isSelectionUse,
  removeSelection,
  selectedDrawings,
  setCurrentElement,
  setSelectedRange,
} from './container-selection'
import { removeSelected } from './enter-and-delete'
import { moveCursorDown, moveCursorToEndOfLine, moveCursorToStartOfLine, moveCursorUp } from './line-cursor'
import { getSelectionTextProps } from './property-queries'

/** Properties of a keyboard event. The command key counts as Ctrl, except with arrows in texts. */
export type KeyPress = CommandKey

interface Move {
  readonly extend: boolean
  readonly byWord?: boolean
}

type CursorMove = (text: CBlockContainer, move: Move) => unknown

/**
 * Returns whether the left or right arrow key leads forwards (1) or back (-1) at the cursor, or undefined for other
 * keys. Right-to-left paragraphs continue to the left, but equations in them don't.
 */
export function directionOfArrow(text: CBlockContainer, key: string): Direction | undefined {
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return undefined
  const paragraph = editedText(text) && getCurrentParagraph(text, { ignoresSelection: true })
  const isRightToLeft = paragraph && compiledProps(paragraph).ParaPr.Bidi === true
  const place = isRightToLeft && cursorPlace(paragraph)
  const isTurned = place && !ownTextAround(place.run)
  return (key === 'ArrowRight') === !isTurned ? 1 : -1
}

/** Returns what a key means in the text, as `usualTextKey` does. While drawings are selected, keys stay as they are. */
export function keyInText(text: CBlockContainer | undefined, press: KeyPress): KeyPress {
  return text && editedText(text) ? usualTextKey(press, directionOfArrow(text, 'ArrowLeft') === 1) : press
}

const arrow = (key: 'ArrowLeft' | 'ArrowRight', byWord: boolean): CursorMove => {
  return (text, move) =>
    (directionOfArrow(text, key) === 1 ? moveCursorRight : moveCursorLeft)(text, { ...move, byWord })
}

const moves: Readonly<Record<string, CursorMove>> = {
  ArrowLeft: arrow('ArrowLeft', false),
  ArrowRight: arrow('ArrowRight', false),
  ArrowUp: moveCursorUp,
  ArrowDown: moveCursorDown,
  Home: moveCursorToStartOfLine,
  End: moveCursorToEndOfLine,
}

const movesWithCtrl: typeof moves = {
  ArrowLeft: arrow('ArrowLeft', true),
  ArrowRight: arrow('ArrowRight', true),
  ArrowUp: (text, move) => moveByParagraph(text, -1, move),
  ArrowDown: (text, move) => moveByParagraph(text, 1, move),
  Home: (text, move) => moveToEdge(text, 'moveCursorToStart', move),
  End: (text, move) => moveToEdge(text, 'moveCursorToEnd', move),
}

/** Moves the cursor to the start or end of the text, or of the drawing's text if that is being edited. */
function moveToEdge(text: CBlockContainer, edge: 'moveCursorToStart' | 'moveCursorToEnd', move: Move): void {
  const drawings = selectedDrawings(text)
  if (drawings?.isEditingText()) drawings[edge](move)
  else if (edge === 'moveCursorToStart') moveCursorToStart(text, move)
  else moveCursorToEnd(text, move)
}

/** Returns the function that moves the cursor for a key, or undefined for other keys. */
export function cursorMoveOf({ key, ctrlKey, metaKey }: KeyPress): CursorMove | undefined {
  return (ctrlKey || metaKey ? movesWithCtrl : moves)[key]
}

/** Moves the cursor to the start of the paragraph, or of the previous or next one. */
function moveByParagraph(text: CBlockContainer, direction: Direction, { extend }: Move): void {
  if (extend) {
    const step = direction < 0 ? moveCursorLeft : moveCursorRight
    step(text, { extend, byParagraph: true })
    return
  }
  if (direction < 0) moveCursorLeft(text)
  const paragraph = getCurrentParagraph(text, { ignoresSelection: true })
  if (direction < 0) paragraph?.moveCursorToStart()
  else {
    paragraph?.moveCursorToEnd()
    moveCursorRight(text)
  }
}

/** Handles Backspace and Delete: removes the selection, or a character or word beside the cursor. */
export function removeBesideCursor(text: CBlockContainer, direction: Direction, isWord: boolean): void {
  if (isWord && !isSelectionUse(text)) selectWordBeside(text, direction)
  removeSelected(text, direction < 0 ? 'backwards' : 'forwards')
}

/**
 * Selects the part of a word that is beside the cursor, so that it can be removed. Selects nothing at the edge of a
 * paragraph, beside a placeholder, and if a content control forbids removing the word: the key then does what it would
 * without Ctrl.
 */
function selectWordBeside(text: CBlockContainer, direction: Direction): void {
  const inner = getCurrentContainer(text)
  const { index } = inner.cursor
  const paragraph = inner.content[index]
  const cursor = isParagraph(paragraph) ? cursorPlace(paragraph) : undefined
  if (!isParagraph(paragraph) || !cursor) return
  const beside = direction < 0 ? elementBefore(cursor) : elementBehind(cursor)
  if (beside && typingRulesOf(beside.run)?.isPlaceholder()) return
  const move = { extend: true, byWord: true }
  if (!(direction < 0 ? paragraph.moveCursorLeft(move) : paragraph.moveCursorRight(move))) return
  stayInControl(paragraph)
  if (!refusesChange(paragraph, LockCheckKind.CheckRemove)) return setSelectedRange(inner, index, index)
  paragraph.removeSelection()
  moveCursorTo(paragraph, cursor)
}

/**
 * Moves the cursor to the next or previous cell of a table, as Tab does. After the last cell, `addRow` adds a row
 * first. Returns false outside of tables.
 */
export function moveToCellBeside(text: CBlockContainer, direction: Direction, addRow: () => unknown): boolean {
  let cell: CBlockContainer | undefined = getCurrentContainer(text)
  while (cell && cell.owner?.containerKind !== 'cell') cell = cell === text ? undefined : cell.outerContainer
  const currentCell = cell
  const table = currentCell?.outerContainer?.content.find(element => element.getContainers().includes(currentCell))
  if (!currentCell || !table) return false
  const index = table.getContainers().indexOf(currentCell) + direction
  if (index >= table.getContainers().length) addRow()
  const next = table.getContainers()[index]
  const first = next?.content[0]
  if (!next || !first) return true
  removeSelection(text)
  moveCursorToElement(next, first, 'start')
  setCurrentElement(next, 0)
  return true
}

const looks: ReadonlyMap<string, 'Bold' | 'Italic' | 'Underline'> = new Map([
  ['b', 'Bold'],
  ['i', 'Italic'],
  ['u', 'Underline'],
])

/**
 * Returns the text property that a letter with Ctrl toggles, or undefined for other letters. `shown` is the formatting
 * that all affected texts have in common.
 */
export function lookOfLetter(
  text: CBlockContainer,
  letter: string,
  shown: Readonly<CRunProps> | undefined = getSelectionTextProps(text),
): CTextPrItem | undefined {
  const look = looks.get(letter)
  return look && new CTextPrItem({ [look]: shown?.[look] !== true })
}
