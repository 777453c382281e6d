/** Filling in forms, and making them. Lists and calendars of the screens name a field by its id, as they do with controls of texts. */
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { formOf } from '../forms/form-of'
import type { PdfFieldType } from '../module/pdf-codes'
import { PdfEditor } from './pdf-editor'

const fillCommands = {
  /** An option, by what it exports. */
  zyl_selectControlItem(editor: PdfEditor, id: string, value: string): void {
    formOf(editor.document)?.fill(id, 'item', value)
  },

  zyl_setControlText(editor: PdfEditor, id: string, text: string): void {
    formOf(editor.document)?.fill(id, 'text', text)
  },

  /** A day such as "2026-12-24"; an empty text takes it away. */
  zyl_setControlDate(editor: PdfEditor, id: string, day: string): void {
    formOf(editor.document)?.fill(id, 'day', day)
  },
}

const editCommands = {
  /** While it is on, fields are moved and sized, and not filled in. */
  async zyl_setFormEditing(editor: PdfEditor, isOn: boolean): Promise<void> {
    const { setFormEditing } = await import('../forms/form-editing')
    setFormEditing(editor.document, isOn)
  },

  /** A new field in the middle of what is seen. */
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
