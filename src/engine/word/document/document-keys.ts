import { getCurrentParagraph } from '../blocks/container-cursor'
import { commandLetter, isCommand, undoStepOf } from '../../common/input/command-keys'
import { isSelectionUse, selectedDrawings } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import { addNewParagraph } from '../blocks/enter-and-delete'
import { changeIndentLevel } from '../blocks/format-commands'
import {
  cursorMoveOf,
  directionOfArrow,
  keyInText,
  lookOfLetter,
  moveToCellBeside,
  removeBesideCursor,
  type KeyPress,
} from '../blocks/text-keys'
import { layOutToElement } from '../layout/layout-slices'
import { extendToEdgeOfNotes, leaveOtherNotes } from '../sections/notes/note-selection'
import { DocPosType } from '../text/block-element'
import { BreakKind, type Direction } from '../text/item-contract'
import { isCursorAtStart } from '../text/cursor/paragraph-selection'
import { CRunTab } from '../text/run/simple-elements'
import { ActionFlag, request, runAction } from './actions'
import type { Document } from './document'
import { leaveToBody } from './commands/header-footer-commands'
import { addTableRows } from './commands/table-steps'
import { DocumentAction } from './document-dfh'
import { moveCursorToEndOfDocument, moveCursorToStartOfDocument } from './document-selection'
import { selectAllOrForm, tickBoxAtCursor } from './form-filling'
import { stepThroughForm } from './form-moves'
import { insertBreak } from './insert-break'
import { moveByView } from './page-moves'
import { currentText } from './position-types'
import { notesWithCursor } from './selected-texts'
import { scrollToCursor } from './selection-display'

/** Handles a key. Returns whether it had an effect here. */
export function pressKey(document: Document, pressed: KeyPress): boolean {
  const press = keyInText(currentText(document), pressed)
  const { key, shiftKey: extend } = press
  // A key ends a running drag at its current position.
  const { pointer } = document.editor ?? {}
  if (pointer?.isPressed) {
    if (key === 'Escape') {
      pointer.cancel()
      return true
    }
    pointer.up()
  }
  const hasCtrl = press.ctrlKey || press.metaKey
  const move = cursorMoveOf(press)
  if (move || key === 'PageUp' || key === 'PageDown') {
    // Lays out the text that the cursor can reach, including the element after it.
    layOutToElement(document, key === 'End' && hasCtrl ? document.content.length - 1 : document.cursor.index + 1)
    if (move) {
      const isMoved = moveAmongNotes(document, press) || moveAmongForms(document, press)
      if (!isMoved) move(currentText(document), { extend })
    } else moveByView(document, key === 'PageUp' ? -1 : 1, { extend })
    request(document, ActionFlag.All)
    // Scrolls to the end of the selection that moves.
    if (extend) scrollToCursor(document)
    return true
  }
  const step = undoStepOf(press)
  if (step) {
    document.editor?.[`zyl_${step}`]()
    return true
  }
  if (isCommand(press) && key.length === 1) return pressLetter(document, commandLetter(press))
  const edit = edits[key]
  return edit !== undefined && edit(document, { shiftKey: extend, ctrlKey: hasCtrl })
}

/** Moves to another part of a form with an arrow key while forms are filled in. Returns whether the key was handled. */
function moveAmongForms(document: Document, { key, shiftKey, ctrlKey, metaKey }: KeyPress): boolean {
  const direction = directionOfArrow(currentText(document), key)
  return direction !== undefined && !shiftKey && !ctrlKey && !metaKey && stepThroughForm(document, direction)
}

/**
 * Moves out of a note, or removes the selection in other notes. Returns false if the cursor has to move within its
 * text.
 */
function moveAmongNotes(document: Document, { key, shiftKey, ctrlKey, metaKey }: KeyPress): boolean {
  const holder = notesWithCursor(document)
  if (!holder) return false
  const isToStart = key === 'Home'
  if ((isToStart || key === 'End') && (ctrlKey || metaKey)) {
    if (shiftKey) extendToEdgeOfNotes(holder, isToStart ? 'start' : 'end')
    else {
      document.removeSelection()
      if (isToStart) moveCursorToStartOfDocument(document)
      else moveCursorToEndOfDocument(document)
    }
    return true
  }
  const direction = directionOfArrow(currentText(document), key) ?? (key === 'ArrowUp' || isToStart ? -1 : 1)
  if (!shiftKey) leaveOtherNotes(holder, direction)
  return false
}

type Edit = (document: Document, modifiers: Pick<KeyPress, 'shiftKey' | 'ctrlKey'>) => boolean

const edits: Readonly<Record<string, Edit>> = {
  Enter(document, { shiftKey, ctrlKey }) {
    const kind = shiftKey ? (ctrlKey ? BreakKind.Column : BreakKind.Line) : ctrlKey ? BreakKind.Page : undefined
    const description = kind === undefined ? DocumentAction.InsertParagraph : DocumentAction.InsertBreak
    runAction(document, description, () => {
      if (kind === undefined) addNewParagraph(currentText(document))
      else insertBreak(document, kind)
    })
    return true
  },
  Backspace: (document, { ctrlKey }) => remove(document, -1, ctrlKey),
  Delete: (document, { ctrlKey }) => remove(document, 1, ctrlKey),
  Tab: (document, { shiftKey }) => pressTab(document, shiftKey ? -1 : 1),
  Escape: leaveText,
  ' ': tickBoxAtCursor,
}

/**
 * Moves the cursor from a drawing to the text around it, or from a header, footer or note to the body. Returns false if
 * the cursor is already in the body.
 */
function leaveText(document: Document): boolean {
  if (selectedDrawings(currentText(document))) {
    document.drawings?.leave()
    request(document, ActionFlag.All)
    return true
  }
  if (document.cursor.type === DocPosType.Content) return false
  document.removeSelection()
  if (document.cursor.type === DocPosType.HdrFtr) {
    leaveToBody(document)
    return true
  }
  document.cursor.type = DocPosType.Content
  request(document, ActionFlag.All)
  return true
}

function remove(document: Document, direction: Direction, ofWord: boolean): boolean {
  // If only parts of the text can be changed, deleting a whole word could affect text outside them.
  const isWord = ofWord && document.editor?.isLimitedToRanges !== true
  const description = direction < 0 ? DocumentAction.Remove : DocumentAction.RemoveBehind
  runAction(document, description, () => removeBesideCursor(currentText(document), direction, isWord))
  return true
}

/**
 * Moves to the next or previous cell of a table, changes the level of list items, or else inserts a tab. With Shift, no
 * tab is inserted.
 */
function pressTab(document: Document, direction: Direction): boolean {
  const text = currentText(document)
  if (moveToCellBeside(text, direction, () => addTableRows(document, 'after', 1))) {
    request(document, ActionFlag.All)
    return true
  }
  const paragraph = getCurrentParagraph(text)
  const isInList = paragraph?.numPr !== undefined && !paragraph.numPr.isNone
  if (isInList && (isSelectionUse(text) || isCursorAtStart(paragraph))) {
    runAction(document, DocumentAction.FormatParagraphs, () => changeIndentLevel(currentText(document), direction > 0))
  } else if (direction > 0) {
    runAction(document, DocumentAction.InsertText, () => addToParagraph(currentText(document), new CRunTab()))
  }
  return true
}

function pressLetter(document: Document, letter: string): boolean {
  const { editor } = document
  const look = lookOfLetter(currentText(document), letter)
  if (look) {
    runAction(document, DocumentAction.FormatText, () => addToParagraph(currentText(document), look))
    return true
  }
  switch (letter) {
    case 'a':
      selectAllOrForm(document)
      request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface | ActionFlag.UpdateRulers)
      return true
    case 'c':
    case 'x':
    case 'v':
      return editor?.zyl_pressClipboardKey(letter) ?? false
    default:
      return false
  }
}
