/** How sheets are printed, and their pages. */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { getPrintTitles } from '../model/page/print-titles'
import { closeCellEditor } from '../view/book/cell-editing'
import { showPageMarks } from '../view/print/page-marks'
import { applyPageOptions, type PageOptionsChange, setPrintArea, shownPageOptions } from '../view/print/page-options'
import { calcPrintPages, drawPage, type PrintOptions, type PrintPages } from '../view/print/print-pages'
import { readySheetView } from './sheet-changes'
import { SpreadsheetEditor } from './spreadsheet-editor'

/**
 * These commands are registered under 'none' because viewers may use them too. zyl_setPageOptions
 * therefore checks the permission to edit by itself, while the table below leaves that to its
 * registration.
 */
const pageCommands = {
  /** Of the sheet with the position; the titles are written as "$A:$B" and "$1:$2". */
  zyl_getPageOptions(editor: SpreadsheetEditor, sheetIndex: number): Required<PageOptionsChange> | undefined {
    // A position without a sheet gives undefined instead of an error.
    const sheet = editor.workbook.sheets[sheetIndex]
    return (
      sheet && { options: shownPageOptions(sheet), titles: getPrintTitles(sheet), headerFooter: sheet.headerFooter }
    )
  },

  /** The pages as the workbook is now. */
  zyl_calcPrintPages(editor: SpreadsheetEditor, options?: PrintOptions): PrintPages | undefined {
    const { view, workbook } = editor
    if (!view || !closeCellEditor(view)) return undefined
    // The cell editor has to be closed by now. If it stays open, the command ends without pages.
    const print = calcPrintPages(workbook, options, editor.documentTitle)
    // The pages are returned even when they are cut, so the error only informs the user.
    if (print.isCut) editor.reportError(c_oZylError.ID.PrintPageLimitError)
    showPageMarks(view.activeSheetView)
    view.requestMarks()
    return print
  },

  /** By the positions of the sheets. One step of undo for all. */
  zyl_setPageOptions(editor: SpreadsheetEditor, changes: ReadonlyMap<number, PageOptionsChange>): void {
    const { view, workbook } = editor
    if (!view || view.coEditing.isGloballyLocked || !closeCellEditor(view)) return
    // Positions become sheet objects before the lock is requested, so the callback doesn't depend
    // on positions that may change meanwhile. Positions without a sheet are skipped.
    const sheets = [...changes].flatMap(([index, change]) => {
      const sheet = workbook.sheets[index]
      return sheet ? { sheet, change } : []
    })
    // Who may only look at the workbook chooses for himself.
    const mayEdit = editor.permits('edit')
    const apply = (): void => sheets.forEach(({ sheet, change }) => applyPageOptions(sheet, change, !mayEdit))
    const show = (): void => {
      for (const { sheet } of sheets) showPageMarks(view.sheetViewOf(sheet.id))
      view.requestMarks()
    }
    // Without permission to edit, the options are applied at once, with no lock and no step of
    // undo.
    if (!mayEdit) {
      apply()
      return show()
    }
    // Changes to two sheets, one of them with a headerFooter, need three locks: two for page
    // options and one for the header and footer.
    const locks = sheets.flatMap(({ sheet: { id }, change }) => [
      { sheetId: id, objectId: 'pageOptions' },
      ...(change.headerFooter ? [{ sheetId: id, objectId: 'headerFooter' }] : []),
    ])
    // All locks are requested together. If they are refused, no sheet changes, not even some of
    // them.
    view.coEditing.lock(locks, isGranted => {
      if (!isGranted) return editor.reportError(c_oZylError.ID.LockRefusedError)
      workbook.history.runAction(ActionDescription.Unnamed, apply)
      show()
    })
  },

  /** Draws one of them. `dotsPerMillimetre`: of a canvas. */
  zyl_drawPrintPage(
    _editor: SpreadsheetEditor,
    print: PrintPages,
    index: number,
    renderer: RendererBase,
    dotsPerMillimetre?: number,
  ): void {
    // The pages are passed in by the caller and aren't calculated again here, so later changes to
    // the workbook don't renumber them.
    drawPage(print, index, renderer, dotsPerMillimetre)
  },
}

const printCommands = {
  /** Only the selected cells are printed from now on; false prints all of the sheet again. */
  zyl_setPrintArea(editor: SpreadsheetEditor, isSet: boolean): void {
    const view = readySheetView(editor)
    if (!view || view.bookView.coEditing.isGloballyLocked) return
    // An empty list of ranges removes the print area.
    setPrintArea(view.model, isSet ? view.model.selection.ranges : [])
    showPageMarks(view)
    editor.view?.requestMarks()
  },
}

registerCommands(SpreadsheetEditor, 'none', pageCommands)
registerCommands(SpreadsheetEditor, 'edit', printCommands)

/**
 * registerCommands adds the methods at run time, so TypeScript knows them only through this merged
 * interface. A new table of commands has to be added here too.
 */
declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof pageCommands>, RestrictedCommandMethods<typeof printCommands> {}
}
