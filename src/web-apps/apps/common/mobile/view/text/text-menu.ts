/** Common part of the context menus of text documents and presentations. */
import { openTarget } from '../../../../../../engine/common/base/links'
import type { SelectionFormat } from '../../../../../../engine/word/editor/selection-format'
import type { WordEditor } from '../../../../../../engine/word/editor/word-editor'
import type { ApplicationServices } from '../../services/application-services'
import type { MenuItem } from '../context-menu'
import { SelectionMenu } from '../selection-menu'
import type { TextEditor } from './text-editor'

/**
 * Members of the Word editor that the menu rows need in addition to the commands for text and
 * tables. A row that calls another one needs its name added here.
 */
type MenuCommand =
  | 'canCopy'
  | 'isCopyingAllowed'
  | 'zyl_Cut'
  | 'zyl_Copy'
  | 'zyl_Paste'
  | 'zyl_removeSelected'
  | 'zyl_selectAll'

export interface TextMenuEditor extends TextEditor, Pick<WordEditor, MenuCommand> {}

/**
 * One entry of a context menu. `findItems` decides with `changes` and `isOffered` whether it
 * appears, and `onMenuItemClick` calls `run`.
 */
export interface MenuRow<Editor> {
  /**
   * Key of the caption, which the menu translates when it builds its items.
   */
  readonly text: string
  /** Whether the command is only offered while the text can be changed. */
  readonly changes?: boolean
  /** Whether the command is offered for the selection. `format` contains only what is known. */
  readonly isOffered: (format: Partial<SelectionFormat>, editor: Editor) => boolean
  /**
   * The services are passed along for rows that act on the application instead of the document,
   * such as `editRow`, which opens a panel.
   */
  readonly run: (editor: Editor, services: ApplicationServices) => void
}

/** Commands by their events, the most likely ones first. */
export type MenuRows<Editor> = Readonly<Record<string, MenuRow<Editor>>>

const always = () => true
/**
 * Something must be copyable, and copying must be allowed for the document. Cutting depends on the
 * same condition, since it also fills the clipboard.
 */
const isCopied: MenuRow<TextMenuEditor>['isOffered'] = (_format, editor) => editor.canCopy() && editor.isCopyingAllowed

const isInTable = ({ table }: Partial<SelectionFormat>): boolean => table !== undefined

/**
 * `satisfies` checks the rows but keeps their exact keys in the type, so they can be spread into
 * other tables. `void` drops the results of the commands, because `run` returns nothing.
 */
export const clipboardRows = {
  cut: { text: 'menuCut', changes: true, isOffered: isCopied, run: editor => void editor.zyl_Cut() },
  copy: { text: 'menuCopy', isOffered: isCopied, run: editor => void editor.zyl_Copy() },
  paste: { text: 'menuPaste', changes: true, isOffered: always, run: editor => void editor.zyl_Paste() },
} as const satisfies MenuRows<TextMenuEditor>

export const editRow: MenuRow<TextMenuEditor> = {
  text: 'menuEdit',
  changes: true,
  isOffered: always,
  run: (_editor, { mainPanels }) => mainPanels.openOptions('edit'),
}

/**
 * The order of the keys is the order of the items in the menu, since `Object.entries` keeps the
 * order in which string keys were added.
 */
export const textRows = {
  ...clipboardRows,
  openlink: {
    text: 'menuOpenLink',
    isOffered: ({ link }) => link !== undefined,
    run(editor) {
      // The link is read again at the click, because `run` doesn't receive the format with which
      // the menu was built. If it is gone by then, nothing opens.
      const { link } = editor.zyl_getSelectionFormat() ?? {}
      if (link) openTarget(link)
    },
  },
  edit: editRow,
  delete: {
    text: 'menuDelete',
    changes: true,
    // An unknown selection counts as none, so deleting isn't offered for it.
    isOffered: ({ hasSelection = false }) => hasSelection,
    run: editor => editor.zyl_removeSelected(),
  },
  selectall: { text: 'menuSelectAll', isOffered: always, run: editor => editor.zyl_selectAll() },
} as const satisfies MenuRows<TextMenuEditor>

export const tableRows: MenuRows<TextMenuEditor> = {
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
    // The comparison with `true` also turns a missing table into false.
    isOffered: ({ table }) => table?.canMerge === true,
    run: editor => editor.zyl_mergeTableCells(),
  },
  split: {
    text: 'menuSplit',
    changes: true,
    isOffered: ({ table }) => table?.canSplit === true,
    // Splits into two columns and one row without asking. The page for splitting lets the user
    // choose other numbers.
    run: editor => editor.zyl_splitTableCell(2, 1),
  },
}

/** Context menu whose items come from tables of commands. */
export abstract class TextMenu<Editor extends TextMenuEditor> extends SelectionMenu {
  /** Command object, or undefined if it doesn't exist yet. */
  protected abstract get editor(): Editor | undefined

  /** Returns the commands for the current selection. */
  protected abstract rowsFor(editor: Editor): MenuRows<Editor>

  /**
   * Builds the items in three steps: get the format, drop the rows that don't apply, and translate
   * the captions. The key of each row becomes the event that comes back to `onMenuItemClick`.
   */
  protected override findItems(): readonly MenuItem[] {
    const { editor } = this
    if (!editor) return []
    // If no text is selected, for example a selected object, only `hasSelection` is known. Rows
    // that need a table or a link then disappear, while deleting is offered if there is something
    // to copy.
    const format = editor.zyl_getSelectionFormat() ?? { hasSelection: editor.canCopy() }
    // Without the permission to edit, only rows without `changes` remain, such as copying and
    // selecting all.
    const mayChange = editor.permits('edit')
    return Object.entries(this.rowsFor(editor))
      .filter(([, { changes = false, isOffered }]) => (mayChange || !changes) && isOffered(format, editor))
      .map(([event, { text }]) => ({ event, caption: this.text(text) }))
  }

  /**
   * Asks for the rows again, so `rowsFor` must still contain the key that `findItems` gave out. An
   * event without a row is ignored.
   */
  override onMenuItemClick(event: string): void {
    const { editor } = this
    if (editor) this.rowsFor(editor)[event]?.run(editor, this.services)
  }
}
