/** Clipboard commands that are the same in several editors. Each editor registers them with its own commands. */
import { runWithCode } from '../../base/needs-code'
import {
  type ClipboardDataType,
  type ClipboardValues,
  type PastedContent,
  pastedContent,
} from '../../clipboard/clipboard-kinds'
import type { HtmlNode } from '../../clipboard/html/html-node'
import type { DocumentEditor } from '../document-io/document-editor'
import { ClipboardBase, type ClipboardClient } from './clipboard-base'
import { pasteOptionsOf } from './paste-offers'

/** Command object that can copy and paste. */
type ClipboardEditor = DocumentEditor & ClipboardClient

/** Command object that also has the commands of `pasteButtons`, which check the user's rights. */
type PastingEditor = ClipboardEditor & { zyl_Cut(): unknown; zyl_Paste(): unknown }

/** Command object of a text document or a presentation. */
type TextPastingEditor = ClipboardEditor & {
  loadPasteCode(): Promise<{
    pasteContent(editor: TextPastingEditor, pasted: PastedContent, selectAgain: () => void): Promise<void>
  }>
}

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

/** Pasting into text documents and presentations. */
export const textPasting = {
  async pasteData<Kind extends ClipboardDataType>(
    editor: TextPastingEditor,
    kind: Kind,
    data: ClipboardValues[Kind],
    element?: HtmlNode,
    text?: string,
  ): Promise<void> {
    pasteOptionsOf(editor).end()
    const selectAgain = editor.holdSelection()
    const { pasteContent } = await editor.loadPasteCode()
    return runWithCode(() => pasteContent(editor, pastedContent(kind, data, element, text), selectAgain))
  },
}
