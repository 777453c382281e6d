/** Clipboard commands that are the same in all editors. Each editor registers them with its own commands. */
import type { DocumentEditor } from '../document-io/document-editor'
import { ClipboardBase, type ClipboardClient } from './clipboard-base'
import { pasteOptionsOf } from './paste-offers'

/** Command object that can copy and paste. */
type ClipboardEditor = DocumentEditor & ClipboardClient

/** Command object that also has the commands of `pasteButtons`, which check the user's rights. */
type PastingEditor = ClipboardEditor & { zyl_Cut(): unknown; zyl_Paste(): unknown }

const clipboards = new WeakMap<DocumentEditor, ClipboardBase>()

export function clipboardOf(editor: ClipboardEditor): ClipboardBase {
  let clipboard = clipboards.get(editor)
  if (!clipboard) clipboards.set(editor, (clipboard = new ClipboardBase(editor)))
  return clipboard
}

export const copyButtons = {
  zyl_Copy: (editor: ClipboardEditor): Promise<boolean> => clipboardOf(editor).buttonCopy(),

  /**
   * Handles a key that copies ("c"), cuts ("x") or pastes ("v"). Returns false if the page receives clipboard events
   * for these keys.
   */
  zyl_pressClipboardKey(editor: PastingEditor, letter: string): boolean {
    const clipboard = clipboardOf(editor)
    if (!clipboard.handlesKeys) return false
    if (letter === 'c') void clipboard.buttonCopy()
    else if (letter === 'x') void editor.zyl_Cut()
    else void editor.zyl_Paste()
    return true
  },
}

export const pasteButtons = {
  zyl_Cut: (editor: ClipboardEditor): Promise<boolean> => clipboardOf(editor).buttonCut(),
  zyl_Paste: (editor: ClipboardEditor): Promise<boolean> => clipboardOf(editor).buttonPaste(),

  /** Repeats the last paste in another way. */
  zyl_SpecialPaste(editor: ClipboardEditor, option: string): void {
    pasteOptionsOf(editor).choose(option)
  },
}
