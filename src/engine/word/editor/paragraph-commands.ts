import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { changeIndentLevel } from '../blocks/format-commands'
import {
  setParagraphProperty,
  type ParagraphProperty,
  type ParagraphPropertyValue,
} from '../blocks/paragraph-properties'
import { runAction } from '../document/actions'
import { continuePreviousList } from '../document/commands/continue-list'
import { applyFrameProps } from '../document/commands/frame-props'
import { DocumentAction } from '../document/document-dfh'
import { insertBreak } from '../document/insert-break'
import { setList } from '../document/list-presets'
import { setParagraphStyleByName, toggleParagraphAlign } from '../document/paragraph-style-commands'
import { currentText } from '../document/position-types'
import type { BreakKind } from '../text/item-contract'
import type { CFramePr } from '../text/props/frame-props'
import type { Jc } from '../text/props/paragraph-props'
import { WordEditor } from './word-editor'

export type { ParagraphProperty }

const paragraphCommands = {
  zyl_setParagraphProperty(editor: WordEditor, name: ParagraphProperty, value: ParagraphPropertyValue): void {
    runAction(editor.document, DocumentAction.FormatParagraphs, () =>
      setParagraphProperty(currentText(editor.document), name, value),
    )
  },

  /** Sets the alignment of the selected paragraphs, or removes it if they already have it. */
  zyl_toggleAlignment(editor: WordEditor, alignment: Jc): void {
    toggleParagraphAlign(editor.document, alignment)
  },

  zyl_setParagraphStyle(editor: WordEditor, name: string): void {
    setParagraphStyleByName(editor.document, name, true)
  },

  zyl_changeIndent(editor: WordEditor, increase: boolean): void {
    runAction(editor.document, DocumentAction.FormatParagraphs, () =>
      changeIndentLevel(currentText(editor.document), increase),
    )
  },

  /**
   * Turns the selected paragraphs into a list. `preset` is the first marker, such as "•", "1.", "a)" or, for numbers of
   * all levels, "1.1.". An empty string removes the paragraphs from their list.
   */
  zyl_setList(editor: WordEditor, preset: string): void {
    runAction(editor.document, DocumentAction.FormatParagraphs, () => setList(editor.document, preset))
  },

  /** Continues the numbering of the previous list in the list at the cursor. */
  zyl_continueList(editor: WordEditor): void {
    continuePreviousList(editor.document)
  },

  /** Sets the properties of the frame at the cursor. Undefined turns the frame into ordinary text. */
  zyl_setFrameProps(editor: WordEditor, frame: Readonly<CFramePr> | undefined): void {
    applyFrameProps(editor.document, frame)
  },

  zyl_addBreak(editor: WordEditor, kind: BreakKind): void {
    runAction(editor.document, DocumentAction.InsertBreak, () => insertBreak(editor.document, kind))
  },
}

registerCommands(WordEditor, 'edit', paragraphCommands)
declare module './word-editor' {
  interface WordEditor extends RestrictedCommandMethods<typeof paragraphCommands> {}
}
