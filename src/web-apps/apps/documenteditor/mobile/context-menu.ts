/** The menu at a touched place of the text, and what its items do. */
import { openTarget } from '../../../../engine/common/base/links'
import type { SelectionFormat } from '../../../../engine/word/editor/selection-format'
import type { WordEditor } from '../../../../engine/word/editor/word-editor'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import type { MenuItem } from '../../common/mobile/view/context-menu'
import { SelectionMenu } from '../../common/mobile/view/selection-menu'
import { wordEditorOf } from './controller/word-document'

interface MenuRow {
  readonly text: string
  /** Only while the text can be changed. */
  readonly changes?: boolean
  readonly isOffered: (format: SelectionFormat, editor: WordEditor) => boolean
  readonly run: (editor: WordEditor, services: ApplicationServices) => void
}

const isCopied: MenuRow['isOffered'] = (_format, editor) => editor.canCopy() && editor.isCopyingAllowed

const isInTable = ({ table }: SelectionFormat): boolean => table !== undefined

/** The most likely ones first. */
const rows: Readonly<Record<string, MenuRow>> = {
  cut: { text: 'menuCut', changes: true, isOffered: isCopied, run: editor => void editor.zyl_Cut() },
  copy: { text: 'menuCopy', isOffered: isCopied, run: editor => void editor.zyl_Copy() },
  paste: { text: 'menuPaste', changes: true, isOffered: () => true, run: editor => void editor.zyl_Paste() },
  edit: {
    text: 'menuEdit',
    changes: true,
    isOffered: () => true,
    run: (_editor, { mainPanels }) => mainPanels.openOptions('edit'),
  },
  openlink: {
    text: 'menuOpenLink',
    isOffered: ({ link }) => link !== undefined,
    run(editor) {
      const { link } = editor.zyl_getSelectionFormat()
      if (link) openTarget(link)
    },
  },
  delete: {
    text: 'menuDelete',
    changes: true,
    isOffered: ({ hasSelection }) => hasSelection,
    run: editor => editor.zyl_removeSelected(),
  },
  selectall: { text: 'menuSelectAll', isOffered: () => true, run: editor => editor.zyl_selectAll() },
  updatefield: {
    text: 'menuUpdateField',
    changes: true,
    isOffered: ({ hasField }) => hasField,
    run: editor => editor.zyl_updateFields(),
  },
  insertrow: {
    text: 'menuInsertRow',
    changes: true,
    isOffered: isInTable,
    run: editor => editor.zyl_addTableRows('after'),
  },
  insertcolumn: {
    text: 'menuInsertColumn',
    changes: true,
    isOffered: isInTable,
    run: editor => editor.zyl_addTableColumns('after'),
  },
  deleterow: {
    text: 'menuDeleteRows',
    changes: true,
    isOffered: isInTable,
    run: editor => editor.zyl_removeTableRows(),
  },
  deletecolumn: {
    text: 'menuDeleteColumns',
    changes: true,
    isOffered: isInTable,
    run: editor => editor.zyl_removeTableColumns(),
  },
  merge: {
    text: 'menuMerge',
    changes: true,
    isOffered: ({ table }) => table?.canMerge === true,
    run: editor => editor.zyl_mergeTableCells(),
  },
  split: {
    text: 'menuSplit',
    changes: true,
    isOffered: ({ table }) => table?.canSplit === true,
    run: editor => editor.zyl_splitTableCell(2, 1),
  },
}

export class TextContextMenuController extends SelectionMenu {
  protected override findItems(): readonly MenuItem[] {
    const editor = wordEditorOf(this.services)
    if (!editor) return []
    const format = editor.zyl_getSelectionFormat()
    const mayChange = editor.permits('edit')
    return Object.entries(rows)
      .filter(([, { changes = false, isOffered }]) => (mayChange || !changes) && isOffered(format, editor))
      .map(([event, { text }]) => ({ event, caption: this.text(text) }))
  }

  override onMenuItemClick(event: string): void {
    const editor = wordEditorOf(this.services)
    if (editor) rows[event]?.run(editor, this.services)
  }
}
