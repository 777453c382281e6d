import type { WordEditor } from '../../../../engine/word/editor/word-editor'
import { type MenuRows, tableRows, TextMenu, textRows } from '../../common/mobile/view/text/text-menu'
import { wordEditorOf } from './controller/word-document'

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
    isOffered: ({ hasField = false }) => hasField,
    run: editor => editor.zyl_updateFields(),
  },
  ...tableRows,
}

/** Who fills in a form formats nothing. */
const { cut, copy, paste, openlink, delete: remove, selectall } = textRows
const formRows: MenuRows<WordEditor> = { cut, copy, paste, openlink, delete: remove, selectall }

/** The menu at a touched place of the text, and what its items do. */
export class TextContextMenuController extends TextMenu<WordEditor> {
  protected override get editor(): WordEditor | undefined {
    return wordEditorOf(this.services)
  }

  protected override rowsFor(editor: WordEditor): MenuRows<WordEditor> {
    return editor.isFillingForms ? formRows : rows
  }
}
