/** Handles keys in the cell editor. */
import { commandLetter, isCommand, undoStepOf, usualTextKey } from '../../../common/input/command-keys'
import { resolveBidi } from '../../../common/libfont/bidi-queue'
import type { CellMove } from '../book/cell-editing'
import { keyIsTaken, mirroredKey, type KeyInput } from '../input/key-flags'
import type { CaretMove, CellTextEditor } from './cell-text-editor'
import { applyTextStyle } from './editor-formats'
import { deleteSpan, replaceText } from './editor-text'
import { pickingPlace } from './formula-help'

/** Commands of the cell editor that its owner carries out. */
export interface EditorCommands {
  /** Whether the columns of the sheet continue to the left. */
  readonly isSheetRightToLeft: boolean
  /** Writes the value, and then moves the selection by `move`. */
  commit(move?: CellMove): void
  /** Discards the typed text. */
  cancel(): void
  undo(): void
  redo(): void
  /** Moves the cells that are picked for the formula, as the pressed arrow key moves the selection of a sheet. */
  pick(): void
}

/** Caret movements by key, alone and with Ctrl. */
const caretKeys: Readonly<Partial<Record<string, readonly [alone: CaretMove, withCommand: CaretMove]>>> = {
  ArrowLeft: ['previousCharacter', 'previousWord'],
  ArrowRight: ['nextCharacter', 'nextWord'],
  ArrowUp: ['lineAbove', 'start'],
  ArrowDown: ['lineBelow', 'end'],
  Home: ['lineStart', 'start'],
  End: ['lineEnd', 'end'],
}

const arrowMoves: Readonly<Partial<Record<string, CellMove>>> = {
  ArrowLeft: { columns: -1, rows: 0 },
  ArrowRight: { columns: 1, rows: 0 },
  ArrowUp: { columns: 0, rows: -1 },
  ArrowDown: { columns: 0, rows: 1 },
}

/** Handles a key and returns a sum of `KeyFlag` values. */
export function handleEditorKey(editor: CellTextEditor, event: KeyInput, commands: EditorCommands): number {
  const { key, shiftKey, altKey } = event
  const withCommand = isCommand(event)
  const isMirrored = isRightToLeft(editor)
  const textKey = usualTextKey(event, isMirrored)
  const isFar = textKey.ctrlKey || textKey.metaKey
  const caretMove = caretKeys[isMirrored ? mirroredKey(textKey.key) : textKey.key]
  if (caretMove) {
    const move = arrowMoves[commands.isSheetRightToLeft ? mirroredKey(key) : key]
    const leavesText = move && !altKey && editor.options?.edit.isTyping && !editor.isInBar && editor.composing === 0
    if (leavesText && isReferenceExpected(editor)) commands.pick()
    else if (leavesText && !editor.isFormula && !shiftKey && !withCommand) commands.commit(move)
    else moveCaret(editor, caretMove[isFar ? 1 : 0], shiftKey)
    return keyIsTaken
  }
  const step = undoStepOf(event)
  if (step) {
    commands[step]()
    return keyIsTaken
  }
  if (withCommand) return handleCommand(editor, commandLetter(event)) || handleDeletion(editor, key, true)
  switch (key) {
    case 'Enter':
      if (altKey || !editor.options?.cell) replaceSelection(editor, '\n')
      else commands.commit({ columns: 0, rows: shiftKey ? -1 : 1, isRound: true })
      return keyIsTaken
    case 'Tab':
      commands.commit({ columns: shiftKey ? -1 : 1, rows: 0, isRound: true })
      return keyIsTaken
    case 'Escape':
      commands.cancel()
      return keyIsTaken
    default:
      return handleDeletion(editor, key, isFar)
  }
}

function isRightToLeft({ layout: { codePoints, flags } }: CellTextEditor): boolean {
  return resolveBidi(codePoints, flags.direction).direction === 'rtl'
}

/**
 * Whether the formula ends where the next reference belongs. In the middle of a formula, where somebody is correcting
 * it, only cells that were just picked count.
 */
function isReferenceExpected(editor: CellTextEditor): boolean {
  const isAtEnd = /^[\s)]*$/.test(editor.text.slice(editor.selected.end))
  return pickingPlace(editor) !== undefined && (isAtEnd || editor.picked !== undefined)
}

/** Moves the caret. Without Shift, a left or right arrow first moves it to the end of the selection on that side. */
export function moveCaret(editor: CellTextEditor, move: CaretMove, selects: boolean): void {
  const { start, end } = editor.selected
  const isStep = move === 'previousCharacter' || move === 'nextCharacter'
  if (isStep && !selects && start < end) editor.moveTo(move === 'previousCharacter' ? start : end)
  else editor.moveCaret(move, { selects })
}

function replaceSelection(editor: CellTextEditor, text: string): void {
  const { start, end } = editor.selected
  replaceText(editor, start, end - start, text)
}

function handleDeletion(editor: CellTextEditor, key: string, byWords: boolean): number {
  if (key !== 'Backspace' && key !== 'Delete') return 0
  const { start, end } = editor.selected
  if (start < end) deleteSpan(editor, start, end)
  else if (key === 'Backspace') {
    deleteSpan(editor, editor.placeAfter(byWords ? 'previousWord' : 'previousCharacter'), start, 'deleting')
  } else {
    deleteSpan(editor, start, editor.placeAfter(byWords ? 'nextWord' : 'nextCharacter'), 'deleting')
  }
  return keyIsTaken
}

function handleCommand(editor: CellTextEditor, letter: string): number {
  switch (letter) {
    case 'a':
      editor.select(0, editor.text.length)
      break
    case 'b':
    case 'i':
    case 'u':
      applyTextStyle(editor, letter, null)
      break
    case '5':
      applyTextStyle(editor, 's', null)
      break
    default:
      return 0
  }
  return keyIsTaken
}
