import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { type DateTimeRequest, insertDateTime } from '../document/commands/date-time'
import type { CTableOfContentsPr } from '../document/fields/contents-settings'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import {
  addTableOfContents,
  changeTableOfContents,
  findTableOfContents,
  getTableOfContentsPr,
  removeTableOfContents,
  updateTableOfContents,
} from '../document/fields/contents-tables'
import { insertFieldAtCursor } from '../document/fields/insert-field'
import { recomputeFields, updateFields } from '../document/fields/update-fields'
import { defaultTableFormula, findTableFormula, setTableFormula } from '../document/formulas/table-formula'
import { WordEditor } from './word-editor'

/** Formula of the table cell at the cursor. */
interface TableFormula {
  /** Text of the formula, including the equals sign. */
  readonly formula: string
  /** Number format of the result, such as "#,##0.00". Empty if the result isn't formatted. */
  readonly format: string
  /** Whether the cell has no formula yet, so that `formula` is only a suggestion. */
  readonly isNew: boolean
}

const fieldQueries = {
  /** Returns the settings of the table of contents at the cursor, or else of the first one in the document. */
  zyl_GetTableOfContentsPr(editor: WordEditor): CTableOfContentsPr | undefined {
    return getTableOfContentsPr(editor.document)
  },

  zyl_getTableFormula(editor: WordEditor): TableFormula {
    const known = findTableFormula(editor.document)
    return {
      formula: defaultTableFormula(editor.document),
      format: known?.instruction.argumentOf('#') ?? '',
      isNew: !known,
    }
  },
}

const fieldCommands = {
  /** Changes the existing table of contents, or inserts one at the cursor. A null `title` means no title. */
  zyl_AddTableOfContents(editor: WordEditor, title: string | null, settings?: CTableOfContentsPr): void {
    const { document } = editor
    addTableOfContents(document, { title: title ?? undefined, settings, existing: findTableOfContents(document) })
  },

  /** Changes the settings of the table of contents at the cursor. */
  zyl_changeTableOfContents(editor: WordEditor, settings: CTableOfContentsPr): boolean {
    return changeTableOfContents(editor.document, settings)
  },
  /** Updates the table of contents at the cursor, or only its page numbers. */
  zyl_updateTableOfContents(editor: WordEditor, isOfPagesOnly: boolean): boolean {
    return updateTableOfContents(editor.document, isOfPagesOnly)
  },
  /** Removes the table of contents at the cursor. */
  zyl_removeTableOfContents(editor: WordEditor): boolean {
    return removeTableOfContents(editor.document)
  },

  /** Updates the selected fields, or the field at the cursor. */
  zyl_updateFields(editor: WordEditor): boolean {
    return updateFields(editor.document)
  },

  /** Inserts a field with the current page number at the cursor. Returns false if no field is possible there. */
  zyl_addPageNumberAtCursor(editor: WordEditor): boolean {
    const { document } = editor
    let isAdded = false
    runAction(document, DocumentAction.Fields, () => {
      const field = insertFieldAtCursor(document, ' PAGE ')
      if (field) recomputeFields(document, [field])
      isAdded = field !== undefined
    })
    return isAdded
  },

  /** Inserts the date or time, either fixed or always up to date. */
  zyl_addDateTime(editor: WordEditor, request: DateTimeRequest): void {
    insertDateTime(editor.document, request)
  },

  zyl_setTableFormula(editor: WordEditor, formula: string, format?: string): boolean {
    return setTableFormula(editor.document, formula, format)
  },
}

registerCommands(WordEditor, 'none', fieldQueries)
registerCommands(WordEditor, 'edit', fieldCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof fieldQueries>, RestrictedCommandMethods<typeof fieldCommands> {}
}
