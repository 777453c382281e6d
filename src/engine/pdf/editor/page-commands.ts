import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { doAction } from '../document/history-actions'
import { addPage, movePages, removePage } from '../document/page-operations'
import { PdfAction } from '../document/pdf-dfh'
import { PdfEditor } from './pdf-editor'

const commands = {
  /** Inserts a blank page at `index`, or at the end. It is as large as the page before it. */
  zyl_addPage(editor: PdfEditor, index?: number): void {
    const { document } = editor
    doAction(document, PdfAction.Pages, () => addPage(document, index))
  },

  /** Deletes pages. Indexes without a page are ignored, and one page always remains. */
  zyl_removePages(editor: PdfEditor, indexes: readonly number[]): void {
    const { document } = editor
    const falling = [...new Set(indexes)].sort((a, b) => b - a)
    doAction(document, PdfAction.Pages, () => falling.forEach(index => removePage(document, index)))
  },

  /**
   * Moves pages to the index `target`, in their order. Pages that come from before this index end there, and pages that
   * come from after it begin there.
   */
  zyl_movePages(editor: PdfEditor, indexes: readonly number[], target: number): void {
    const { document } = editor
    doAction(document, PdfAction.Pages, () => movePages(document, indexes, target))
  },
}

registerCommands(PdfEditor, 'edit', commands)
declare module './pdf-editor' {
  interface PdfEditor extends RestrictedCommandMethods<typeof commands> {}
}
