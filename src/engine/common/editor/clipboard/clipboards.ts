/** What all editors have of the clipboard: each registers the commands with its own. */
import type { DocumentEditor } from '../document-io/document-editor'
import { ClipboardBase, type ClipboardClient } from './clipboard-base'
import { pasteOptionsOf } from './paste-offers'

/** A command object that can copy and paste. */
type ClipboardEditor = DocumentEditor & ClipboardClient

const clipboards = new WeakMap<DocumentEditor, ClipboardBase>()

export function clipboardOf(editor: ClipboardEditor): ClipboardBase {
  let clipboard = clipboards.get(editor)
  if (!clipboard) clipboards.set(editor, (clipboard = new ClipboardBase(editor)))
  return clipboard
}

export const copyButtons = {
  zyl_Copy: (editor: ClipboardEditor): Promise<boolean> => clipboardOf(editor).buttonCopy(),

  /** Letters of the keys that copy, cut and paste. False where the page brings the clipboard's events itself. */
  zyl_pressClipboardKey(editor: ClipboardEditor, letter: string): boolean {
    const clipboard = clipboardOf(editor)
    if (!clipboard.takesKeys) return false
    if (letter === 'c') void clipboard.buttonCopy()
    else if (!editor.permits('edit')) editor.refuse()
    else if (letter === 'x') void clipboard.buttonCut()
    else void clipboard.buttonPaste()
    return true
  },
}

export const pasteButtons = {
  zyl_Cut: (editor: ClipboardEditor): Promise<boolean> => clipboardOf(editor).buttonCut(),
  zyl_Paste: (editor: ClipboardEditor): Promise<boolean> => clipboardOf(editor).buttonPaste(),

  /** Does the last paste once more in another way. */
  zyl_SpecialPaste(editor: ClipboardEditor, option: string): void {
    pasteOptionsOf(editor).choose(option)
  },
}
