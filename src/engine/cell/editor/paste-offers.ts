/** The other ways to paste are offered until the user goes on. */
import { pasteOptionsOf } from '../../common/editor/clipboard/clipboards'
import { markCopiedCells } from '../view/clipboard/copy-marks'
import type { SpreadsheetEditor } from './spreadsheet-editor'

/** The button stays beside what was pasted. */
export function followOffer(editor: SpreadsheetEditor): void {
  editor.view?.bus.handle('updateSpecialPaste', () => pasteOptionsOf(editor).update())
  followSteps(editor)
}

/** What the user does next ends the offer, and the frame around copied cells. A paste leaves both. */
export function followSteps(editor: SpreadsheetEditor): void {
  const { history } = editor.workbook
  if (watched.has(history)) return
  watched.add(history)
  history.stepListeners.add(() => {
    const manager = pasteOptionsOf(editor)
    if (manager.isPasting) return
    manager.end()
    if (editor.view) markCopiedCells(editor.view, undefined)
  })
}

const watched = new WeakSet<object>()
