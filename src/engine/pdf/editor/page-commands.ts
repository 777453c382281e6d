import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { leaveActiveObject } from '../document/active-object'
import { doAction } from '../document/history-actions'
import { addPage, movePages, removePage } from '../document/page-operations'
import { PdfAction } from '../document/pdf-dfh'
import type { CPdfDocument } from '../document/pdf-document'
import { PdfEditor } from './pdf-editor'

/** Changes the pages in one undo step. Text that is being typed is applied first, and has its own step. */
function changePages({ document }: PdfEditor, change: (document: CPdfDocument) => void): void {
  leaveActiveObject(document)
  doAction(document, PdfAction.Pages, () => change(document))
}

const commands = {
  /**
   * Inserts a blank page at `index`, or at the end. It is as large as the page before it, or as the first page if it is
   * inserted before that.
   */
  zyl_addPage(editor: PdfEditor, index?: number): void {
    changePages(editor, document => addPage(document, index))
  },

  /** Deletes pages. Indexes without a page are ignored, and one page always remains. */
  zyl_removePages(editor: PdfEditor, indexes: readonly number[]): void {
    const falling = [...new Set(indexes)].sort((a, b) => b - a)
    changePages(editor, document => falling.forEach(index => removePage(document, index)))
  },

  /**
   * Moves pages to the index `target` and keeps their order. The last page that was before this index gets it, or the
   * first one if all were after it. Does nothing if one of the pages doesn't exist.
   */
  zyl_movePages(editor: PdfEditor, indexes: readonly number[], target: number): void {
    changePages(editor, document => movePages(document, indexes, target))
  },
}

registerCommands(PdfEditor, 'edit', commands)
declare module './pdf-editor' {
  interface PdfEditor extends RestrictedCommandMethods<typeof commands> {}
}
