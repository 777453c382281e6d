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

/** Of the cell with the cursor. */
interface TableFormula {
  /** With its sign of equality. */
  readonly formula: string
  /** How the number is written, such as "#,##0.00"; empty for as it is. */
  readonly format: string
  /** It is only proposed. */
  readonly isNew: boolean
}

const fieldQueries = {
  /** Of the table of contents at the cursor, or else the first one. */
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
  /** The table of contents that is there becomes another; without one, it stands at the cursor. Null is no title. */
  zyl_AddTableOfContents(editor: WordEditor, title: string | null, settings?: CTableOfContentsPr): void {
    const { document } = editor
    addTableOfContents(document, { title: title ?? undefined, settings, existing: findTableOfContents(document) })
  },

  /** These are about the table of contents around the cursor. */
  zyl_changeTableOfContents(editor: WordEditor, settings: CTableOfContentsPr): boolean {
    return changeTableOfContents(editor.document, settings)
  },
  zyl_updateTableOfContents(editor: WordEditor, isOfPagesOnly: boolean): boolean {
    return updateTableOfContents(editor.document, isOfPagesOnly)
  },
  zyl_removeTableOfContents(editor: WordEditor): boolean {
    return removeTableOfContents(editor.document)
  },

  /** Those that are selected, or the one around the cursor. */
  zyl_updateFields(editor: WordEditor): boolean {
    return updateFields(editor.document)
  },

  /** The number of its page, where the cursor stands. */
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
