/** Filling in forms with the lists and calendars of the screens. They name a field by its id, as content controls of texts are. */
import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { formOf } from '../forms/form-of'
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

registerCommands(PdfEditor, 'fillForm', fillCommands)
declare module './pdf-editor' {
  interface PdfEditor extends RestrictedCommandMethods<typeof fillCommands> {}
}
