/**
 * Commands for filling in and editing forms. Lists and calendars identify a field by its id, as they do with controls
 * in text documents.
 */
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { formOf } from '../forms/form-of'
import type { PdfFieldType } from '../module/pdf-codes'
import { PdfEditor } from './pdf-editor'

const fillCommands = {
  /** Selects an option of a field. `index` is its place in the list, as a text. */
  zyl_selectControlItem(editor: PdfEditor, id: string, index: string): void {
    formOf(editor.document)?.fill(id, 'item', index)
  },

  zyl_setControlText(editor: PdfEditor, id: string, text: string): void {
    formOf(editor.document)?.fill(id, 'text', text)
  },

  /** Sets a date such as "2026-12-24". An empty text removes the date. */
  zyl_setControlDate(editor: PdfEditor, id: string, day: string): void {
    formOf(editor.document)?.fill(id, 'day', day)
  },
}

const editCommands = {
  /** Turns form editing on or off. While it is on, fields can be moved and resized, but not filled in. */
  async zyl_setFormEditing(editor: PdfEditor, isOn: boolean): Promise<void> {
    const { setFormEditing } = await import('../forms/form-editing')
    setFormEditing(editor.document, isOn)
  },

  /** Adds a field in the visible part of the page, centred in the upper half. */
  async zyl_addFormField(editor: PdfEditor, kind: PdfFieldType): Promise<boolean> {
    const { addNewField } = await import('../forms/form-editing')
    return addNewField(editor.document, kind)
  },
}

registerCommands(PdfEditor, 'fillForm', fillCommands)
registerCommands(PdfEditor, 'edit', editCommands)
declare module './pdf-editor' {
  interface PdfEditor
    extends RestrictedCommandMethods<typeof fillCommands>, RestrictedCommandMethods<typeof editCommands> {}
}
