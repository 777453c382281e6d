/*
 * Puts together the commands of the context menu for a text document. The class supplies the
 * editor and, depending on whether forms are being filled in, one of two tables of rows.
 */
import type { WordEditor } from '../../../../engine/word/editor/word-editor'
import { type MenuRows, tableRows, TextMenu, textRows } from '../../common/mobile/view/text/text-menu'
import { wordEditorOf } from './controller/word-document'

/**
 * A key that tableRows shares with an earlier entry would replace it, because the later spread
 * wins.
 */
const rows: MenuRows<WordEditor> = {
  ...textRows,
  reviewchanges: {
    text: 'menuReviewChange',
    isOffered: (_format, editor) => editor.zyl_hasChangeAtCursor(),
    run: (_editor, { mainPanels }) => mainPanels.openOptions('coauth', { path: '/review-change/' }),
  },
  updatefield: {
    text: 'menuUpdateField',
    changes: true,
    // A format that doesn't mention a field counts as having none.
    isOffered: ({ hasField = false }) => hasField,
    run: editor => editor.zyl_updateFields(),
  },
  ...tableRows,
}

/** Commands for users who fill in a form. They can't format anything. */
const { cut, copy, paste, openlink, delete: remove, selectall } = textRows
/**
 * Naming each row keeps one that is later added to textRows out of forms.
 */
const formRows: MenuRows<WordEditor> = { cut, copy, paste, openlink, delete: remove, selectall }

/** Context menu for a touched place in the text. */
export class TextContextMenuController extends TextMenu<WordEditor> {
  protected override get editor(): WordEditor | undefined {
    return wordEditorOf(this.services)
  }

  protected override rowsFor(editor: WordEditor): MenuRows<WordEditor> {
    return editor.isFillingForms ? formRows : rows
  }
}
