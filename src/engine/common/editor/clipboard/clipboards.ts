/** The clipboard and the paste options of a command object, which has them once its first command of that kind was called. */
import { PasteOptionsManager, type ButtonPlace } from '../../clipboard/paste-options-manager'
import type { DocumentEditor } from '../document-io/document-editor'
import { ClipboardBase, type ClipboardClient } from './clipboard-base'

declare module '../event-registry' {
  interface EngineEvents {
    /** What was pasted can be had in other ways: their names, the one that holds, and where the content ends in layout pixels. */
    zyl_onShowSpecialPasteOptions: [options: readonly string[], chosen: string, place: ButtonPlace | undefined]
    zyl_onHideSpecialPasteOptions: []
  }
}

/** A command object that can copy and paste. */
export type ClipboardEditor = DocumentEditor & ClipboardClient

const clipboards = new WeakMap<DocumentEditor, ClipboardBase>()

export function clipboardOf(editor: ClipboardEditor): ClipboardBase {
  let clipboard = clipboards.get(editor)
  if (!clipboard) clipboards.set(editor, (clipboard = new ClipboardBase(editor)))
  return clipboard
}

const managers = new WeakMap<DocumentEditor, PasteOptionsManager>()

export function pasteOptionsOf(editor: DocumentEditor): PasteOptionsManager {
  let manager = managers.get(editor)
  if (!manager) {
    manager = new PasteOptionsManager({
      show: (options, chosen, place) => editor.raise('zyl_onShowSpecialPasteOptions', options, chosen, place),
      hide: () => editor.raise('zyl_onHideSpecialPasteOptions'),
    })
    managers.set(editor, manager)
  }
  return manager
}
