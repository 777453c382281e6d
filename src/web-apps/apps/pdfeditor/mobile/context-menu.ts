/*
 * Offers and runs the context menu of the PDF editor from one table, in which each row has a
 * caption, a condition and a command. When the menu is built, the conditions are checked against
 * the current editor, and the rows that pass become items in the order of the table. A tapped item
 * comes back as its key in the table, which leads to the command.
 */
import type { PdfEditor } from '../../../../engine/pdf/editor/pdf-editor'
import type { MenuItem } from '../../common/mobile/view/context-menu'
import { SelectionMenu } from '../../common/mobile/view/selection-menu'
import { pdfEditorOf } from './controller/pdf-file'

interface MenuRow {
  readonly text: string
  readonly isOffered: (editor: PdfEditor) => boolean
  /**
   * The result is ignored, so commands may return anything.
   */
  readonly run: (editor: PdfEditor) => unknown
}

/**
 * The strict comparison also gives false when no file is open and the value is undefined.
 */
const hasText = (editor: PdfEditor): boolean => editor.viewer.file?.hasSelection === true
const mayMark = (editor: PdfEditor): boolean => hasText(editor) && editor.canMark()

/**
 * The four table commands share one condition: a table that can be changed, and the permission to
 * edit.
 */
const tableRow = (text: string, run: MenuRow['run']): MenuRow => ({
  text,
  isOffered: editor => editor.canChangeTable() && editor.permits('edit'),
  run,
})

/**
 * The keys double as the events of the menu items, so a renamed key changes the event too. Their
 * order here is the order in the menu.
 */
const rows: Readonly<Record<string, MenuRow>> = {
  /** Shown for an area that is already marked for blacking out. */
  blackOutMarked: {
    text: 'menuBlackOut',
    isOffered: editor => editor.isRedactionMarkSelected() && editor.permits('edit'),
    run: editor => editor.zyl_applyRedaction(),
  },
  copy: {
    text: 'menuCopy',
    isOffered: editor => editor.canCopy() && editor.isCopyingAllowed,
    run: editor => editor.zyl_Copy(),
  },
  cut: {
    text: 'menuCut',
    // Cutting copies and then removes, so both must be possible. Selected text on the page rules
    // the item out; it can only be copied.
    isOffered: editor => !hasText(editor) && editor.canCopy() && editor.isCopyingAllowed && editor.canRemoveSelected(),
    run: editor => editor.zyl_Cut(),
  },
  paste: {
    text: 'menuPaste',
    isOffered: editor => !hasText(editor) && editor.canPaste(),
    run: editor => editor.zyl_Paste(),
  },
  highlight: {
    text: 'menuHighlight',
    isOffered: mayMark,
    run: editor => editor.zyl_addMarkup('highlight', { r: 255, g: 221, b: 51, a: 100 }),
  },
  underline: {
    text: 'menuUnderline',
    isOffered: mayMark,
    run: editor => editor.zyl_addMarkup('underline', { r: 22, g: 128, b: 57, a: 100 }),
  },
  strikeout: {
    text: 'menuStrikeOut',
    isOffered: mayMark,
    run: editor => editor.zyl_addMarkup('strikeout', { r: 200, g: 30, b: 30, a: 100 }),
  },
  blackOut: {
    text: 'menuBlackOut',
    // Has the same caption as `blackOutMarked` but starts from selected text, where the other
    // applies a mark that already exists.
    isOffered: editor => hasText(editor) && editor.permits('edit'),
    run: editor => editor.zyl_blackOutSelected(),
  },
  delete: {
    text: 'menuDelete',
    // Beside a caret, the item would seem to delete text, and not the whole object.
    isOffered: editor => editor.canRemoveSelected() && (editor.canCopy() || !editor.isWriting()),
    run: editor => editor.zyl_removeSelected(),
  },
  selectall: {
    text: 'menuSelectAll',
    // Needs a text to work in: either some of it is selected, or the user is writing.
    isOffered: editor => hasText(editor) || editor.isWriting(),
    run: editor => editor.zyl_selectAll(),
  },
  insertrow: tableRow('menuInsertRow', editor => editor.zyl_addTableRows('after')),
  insertcolumn: tableRow('menuInsertColumn', editor => editor.zyl_addTableColumns('after')),
  deleterow: tableRow('menuDeleteRows', editor => editor.zyl_removeTableRows()),
  deletecolumn: tableRow('menuDeleteColumns', editor => editor.zyl_removeTableColumns()),
}

/** Context menu for selected text and for objects on the pages. */
export class PdfContextMenuController extends SelectionMenu {
  protected override findItems(): readonly MenuItem[] {
    const editor = pdfEditorOf(this.services)
    if (!editor) return []
    // A row that isn't offered yields an empty array, which `flatMap` drops; an offered one yields
    // a single item.
    return Object.entries(rows).flatMap(([event, { text, isOffered }]) =>
      isOffered(editor) ? { event, caption: this.text(text) } : [],
    )
  }

  override onMenuItemClick(event: string): void {
    const editor = pdfEditorOf(this.services)
    // The editor is looked up again rather than kept from the time the menu was built. An event
    // without a row does nothing.
    if (editor) rows[event]?.run(editor)
  }
}
