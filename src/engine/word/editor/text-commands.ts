/*
 * Adds commands to `WordEditor` that format the current text, clear its formatting, or type and
 * insert text. The formatting commands open a `FormatText` action themselves, and those that set a
 * property or the font size share `format` to reach the texts of selected drawings too. Typing and
 * inserting are handed straight to the document functions, whose boolean result goes back to the
 * caller.
 */
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { requestInDrawing } from '../../common/editor/drawn-text-commands'
import type { CBlockContainer } from '../blocks/block-container'
import { isSelectionUse, selectedDrawings } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import { changeFontSize, clearFormatting } from '../blocks/format-commands'
import { requestFor, type TextProperty, type TextPropertyValue } from '../blocks/text-properties'
import { runAction } from '../document/actions'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { typeText } from '../document/document-typing'
import { addMergeFormatToRefField } from '../document/fields/update-fields'
import { insertText, type InsertTextOptions } from '../document/insert-text'
import { currentText } from '../document/position-types'
import { CTextPrItem } from '../text/run/text-pr-item'
import { WordEditor } from './word-editor'

/** Formats the selected text, or the text of the selected drawings. Has to be called within `runAction`. */
function format(document: Document, change: (text: CBlockContainer) => void): void {
  change(currentText(document))
  // `change` can run for several texts in one call, so it must work from the text it is given and
  // not from the current one.
  if (selectedDrawings(currentText(document))) document.drawings?.formatOtherTexts(change)
}

const textCommands = {
  zyl_setTextProperty(editor: WordEditor, name: TextProperty, value: TextPropertyValue): void {
    const { document } = editor
    // The item is created anew for each text, because the text's `presentation` decides which
    // function builds the request. One item made up front would carry the wrong kind of request
    // for some texts.
    runAction(document, DocumentAction.FormatText, () => {
      // The texts of charts have the colours of drawings.
      format(document, text =>
        addToParagraph(text, new CTextPrItem((text.presentation ? requestInDrawing : requestFor)(name, value))),
      )
      // This stays inside the callback so that the change to the field belongs to the same action
      // as the formatting.
      if (isSelectionUse(currentText(document))) addMergeFormatToRefField(document)
    })
  },

  /** Increases or decreases the font size by one step. */
  zyl_changeFontSize(editor: WordEditor, increase: boolean): void {
    const { document } = editor
    runAction(document, DocumentAction.FormatText, () => format(document, text => changeFontSize(text, increase)))
  },

  zyl_clearFormatting(editor: WordEditor): void {
    runAction(editor.document, DocumentAction.FormatText, () => clearFormatting(currentText(editor.document)))
  },

  zyl_enterText(editor: WordEditor, text: string | readonly number[]): boolean {
    return typeText(editor.document, text)
  },

  zyl_insertText(editor: WordEditor, text: string, options?: InsertTextOptions): boolean {
    return insertText(editor.document, text, options)
  },
}

// The commands are installed when this module is imported. The interface below only adds their
// types, so both have to refer to the same table.
registerCommands(WordEditor, 'edit', textCommands)
declare module './word-editor' {
  interface WordEditor extends RestrictedCommandMethods<typeof textCommands> {}
}
