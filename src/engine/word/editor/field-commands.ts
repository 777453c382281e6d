import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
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

/** The formula of the table cell with the cursor. */
interface TableFormula {
  /** The text with its sign of equality. */
  readonly formula: string
  /** How the result is written, such as "#,##0.00"; empty for as it is. */
  readonly format: string
  /** The cell has none yet: this one is proposed. */
  readonly isNew: boolean
}

const fieldQueries = {
  /** The settings of the table of contents at the cursor, or else of the document's first one. */
  zyl_GetTableOfContentsPr(editor: WordEditor): CTableOfContentsPr | undefined {
    return getTableOfContentsPr(editor.document)
  },

  zyl_getTableFormula(editor: WordEditor): TableFormula {
    const known = findTableFormula(editor.document)
    return {
      formula: defaultTableFormula(editor.document),
      format: known?.instruction.given('#') ?? '',
      isNew: !known,
    }
  },
}

const fieldCommands = {
  /** Changes the table of contents that is there, or inserts one at the cursor. A null title is none. */
  zyl_AddTableOfContents(editor: WordEditor, title: string | null, settings?: CTableOfContentsPr): void {
    const { document } = editor
    addTableOfContents(document, { title: title ?? undefined, settings, existing: findTableOfContents(document) })
  },

  /** Changes, updates and removal concern the table of contents around the cursor. */
  zyl_changeTableOfContents(editor: WordEditor, settings: CTableOfContentsPr): boolean {
    return changeTableOfContents(editor.document, settings)
  },
  zyl_updateTableOfContents(editor: WordEditor, isOfPagesOnly: boolean): boolean {
    return updateTableOfContents(editor.document, isOfPagesOnly)
  },
  zyl_removeTableOfContents(editor: WordEditor): boolean {
    return removeTableOfContents(editor.document)
  },

  /** Updates the selected fields, or the one around the cursor. */
  zyl_updateFields(editor: WordEditor): boolean {
    return updateFields(editor.document)
  },

  /** Inserts a field that shows the number of its page. */
  zyl_addPageNumberAtCursor(editor: WordEditor): boolean {
    const { document } = editor
    return runAction(document, DocumentAction.Fields, () => {
      const field = insertFieldAtCursor(document, ' PAGE ')
      if (field) recomputeFields(document, [field])
    })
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
