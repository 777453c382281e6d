/*
 * Lets the PDF editor change and query tables that are drawings on its pages. Most commands hand a
 * step to `change`, which runs it through `changeDrawnTable` on the table in question, while the
 * work on rows, columns and cells is done by the table code of text documents. The commands are
 * registered under the "edit" permission and the queries under "none", so the format of a table
 * can be read without the right to change it.
 */
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { objectRegistry } from '../../common/base/object-registry'
import { changeDrawnTable, findTextWithTable } from '../../common/drawing/control/commands/table-changes'
import { setTableFrameProps } from '../../common/drawing/control/commands/table-frame-props'
import { addColumns, addRows, type TableSide } from '../../word/blocks/container-table-commands'
import { mergeSelectedCells, splitSelectedCells } from '../../word/tables/merge-and-split'
import { removeColumns, removeRows } from '../../word/tables/rows-and-columns'
import { getTableLines, type TableLinesFormat } from '../../word/tables/table-format'
import {
  setTableLook,
  type TableLookPart,
  type TableProperty,
  type TablePropertyValue,
} from '../../word/tables/table-properties'
import { distributeRows } from '../../word/tables/table-sizes'
import { TableStylePreview } from '../../word/editor/table-style-preview'
import { pageLook } from '../../word/tables/table-look'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CStyleCollection } from '../../word/text/styles/style-collection'
import { PdfAction } from '../document/pdf-dfh'
import { setStyle } from '../drawings/insert-table'
import { offeredTableStyles } from '../../slide/model/offered-table-styles'
import { tableStyleNamed } from '../drawings/table-styles'
import { PdfEditor } from './pdf-editor'

/**
 * Runs `step` with the table and the text that contains it. A step that returns false has the
 * table removed, so steps whose results mean something else discard them with `void`. Merging is
 * the only command that sets `selectsAll`.
 */
function change(editor: PdfEditor, step: Parameters<typeof changeDrawnTable>[1], selectsAll = false): void {
  changeDrawnTable(editor.drawings, step, { selectsAll, description: PdfAction.Drawings })
}

/** Commands for the table that contains the cursor or selected cells, or for the only selected table. */
const commands = {
  zyl_addTableRows(editor: PdfEditor, side: TableSide, count = 1): void {
    change(editor, (_table, text) => void addRows(text, side, count))
  },

  zyl_addTableColumns(editor: PdfEditor, side: TableSide, count = 1): void {
    change(editor, (_table, text) => void addColumns(text, side, count))
  },

  /** Removes the selected rows. If no row is left, the table is removed. */
  zyl_removeTableRows(editor: PdfEditor): void {
    // The result of `removeRows` is passed on rather than discarded, because it decides whether
    // the table itself goes too.
    change(editor, removeRows)
  },

  zyl_removeTableColumns(editor: PdfEditor): void {
    change(editor, removeColumns)
  },

  zyl_removeTable(editor: PdfEditor): void {
    // Changes nothing itself: the result false is what removes the table.
    change(editor, () => false)
  },

  zyl_mergeTableCells(editor: PdfEditor): void {
    change(editor, table => void mergeSelectedCells(table), true)
  },

  zyl_splitTableCell(editor: PdfEditor, columns: number, rows: number): void {
    change(editor, table => void splitSelectedCells(table, columns, rows))
  },

  /** Gives the selected rows, or all of them, the same height. */
  zyl_distributeTableRows(editor: PdfEditor): void {
    change(editor, table => void distributeRows(table))
  },

  zyl_setTableStyle(editor: PdfEditor, name: string): void {
    // The name is looked up before any step starts. An unknown name therefore leaves both the
    // table and the history alone.
    const id = tableStyleNamed(editor.document.surroundings.styles, name)
    if (id !== undefined) change(editor, table => setStyle(table, id))
  },

  /** Sets whether the table shows a part of its style, such as banded rows. */
  zyl_setTableLook(editor: PdfEditor, part: TableLookPart, isOn: boolean): void {
    change(editor, table => setTableLook(table, part, isOn))
  },

  zyl_setTableProperty(editor: PdfEditor, name: TableProperty, value: TablePropertyValue): void {
    // These two properties are set through the frame of the table instead of `change`. For
    // "background" the call passes `{ properties: { background: value } }`. Other names have no
    // effect.
    if (name === 'background' || name === 'borders') {
      setTableFrameProps(editor.drawings, { properties: { [name]: value } })
    }
  },
}

const queries = {
  // Uses the same search as `zyl_getTableLines`, so that one returns undefined whenever this is
  // false.
  canChangeTable: (editor: PdfEditor): boolean => findTextWithTable(editor.drawings) !== undefined,

  /** Returns the format of the table's lines, or undefined outside of tables. */
  zyl_getTableLines(editor: PdfEditor): TableLinesFormat | undefined {
    const text = findTextWithTable(editor.drawings)
    return text && getTableLines(text)
  },

  zyl_getTableStylesPreviews(editor: PdfEditor): readonly TableStylePreview[] {
    const { theme } = editor.document.colorContext
    // The previews get a style collection of their own, which keeps the offered styles out of the
    // document. It is created without registration, as it isn't part of the document's content.
    const styles = objectRegistry.withoutRegistration(() => new CStyleCollection())
    // Called for its effect: it puts the style into the collection if it isn't there yet. This has
    // to happen before the previews below look for their styles by name.
    for (const name of offeredTableStyles) tableStyleNamed(styles, name)
    // The theme is the document's own, so the previews show the colours that the table would get.
    const surroundings = new TextSurroundings({ styles, theme })
    return offeredTableStyles.map(name => new TableStylePreview(name, surroundings, pageLook))
  },
}

registerCommands(PdfEditor, 'edit', commands)
registerCommands(PdfEditor, 'none', queries)
/**
 * Tells TypeScript about the methods that `registerCommands` adds. They exist at run time only
 * after this module has been imported.
 */
declare module './pdf-editor' {
  interface PdfEditor extends RestrictedCommandMethods<typeof commands>, CommandMethods<typeof queries> {}
}
