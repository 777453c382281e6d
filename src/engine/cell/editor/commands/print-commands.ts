/** Commands for the page options of sheets and for printed pages. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { getPrintTitles } from '../../model/page/print-titles'
import { closeCellEditor } from '../../view/book/cell-editing'
import { showPageMarks } from '../../view/print/page-marks'
import { applyPageOptions, type PageOptionsChange, setPrintArea, shownPageOptions } from '../../view/print/page-options'
import { calcPrintPages, drawPage, type PrintOptions, type PrintPages } from '../../view/print/print-pages'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const pageCommands = {
  /**
   * Returns the page options of a sheet, or undefined if there is no such sheet. Print titles are written as "$A:$B"
   * and "$1:$2".
   */
  zyl_getPageOptions(editor: SpreadsheetEditor, sheetIndex: number): Required<PageOptionsChange> | undefined {
    const sheet = editor.workbook.sheets[sheetIndex]
    return (
      sheet && { options: shownPageOptions(sheet), titles: getPrintTitles(sheet), headerFooter: sheet.headerFooter }
    )
  },

  /**
   * Calculates the printed pages of the workbook in its current state. Returns undefined if the cell editor can't be
   * closed.
   */
  zyl_calcPrintPages(editor: SpreadsheetEditor, options?: PrintOptions): PrintPages | undefined {
    const { view, workbook } = editor
    if (!view || !closeCellEditor(view)) return undefined
    const print = calcPrintPages(workbook, options, editor.documentTitle)
    if (print.isCut) editor.reportError(c_oZylError.ID.PrintPageLimitError)
    showPageMarks(view.activeSheetView)
    view.requestMarks()
    return print
  },

  /** Changes the page options of several sheets in one undo step. The keys are the indexes of the sheets. */
  zyl_setPageOptions(editor: SpreadsheetEditor, changes: ReadonlyMap<number, PageOptionsChange>): void {
    const { view, workbook } = editor
    if (!view || view.coEditing.isGloballyLocked || !closeCellEditor(view)) return
    const sheets = [...changes].flatMap(([index, change]) => {
      const sheet = workbook.sheets[index]
      return sheet ? { sheet, change } : []
    })
    // In read-only mode, the options only apply to the user's own view.
    const mayEdit = editor.permits('edit')
    const apply = (): void => sheets.forEach(({ sheet, change }) => applyPageOptions(sheet, change, !mayEdit))
    const show = (): void => {
      for (const { sheet } of sheets) showPageMarks(view.sheetViewOf(sheet.id))
      view.requestMarks()
    }
    if (!mayEdit) {
      apply()
      return show()
    }
    const locks = sheets.flatMap(({ sheet: { id }, change }) => [
      { sheetId: id, objectId: 'pageOptions' },
      ...(change.headerFooter ? [{ sheetId: id, objectId: 'headerFooter' }] : []),
    ])
    view.coEditing.lock(locks, isGranted => {
      if (!isGranted) return editor.reportError(c_oZylError.ID.LockRefusedError)
      workbook.history.runAction(ActionDescription.Unnamed, apply)
      show()
    })
  },

  /** Draws a printed page. `dotsPerMillimetre` is only needed if the renderer draws on a canvas. */
  zyl_drawPrintPage(
    _editor: SpreadsheetEditor,
    print: PrintPages,
    index: number,
    renderer: RendererBase,
    dotsPerMillimetre?: number,
  ): void {
    drawPage(print, index, renderer, dotsPerMillimetre)
  },
}

const printCommands = {
  /** Limits printing to the selected cells. With false, the whole sheet is printed again. */
  zyl_setPrintArea(editor: SpreadsheetEditor, isSet: boolean): void {
    const view = readySheetView(editor)
    if (!view || view.bookView.coEditing.isGloballyLocked) return
    setPrintArea(view.model, isSet ? view.model.selection.ranges : [])
    showPageMarks(view)
    editor.view?.requestMarks()
  },
}

registerCommands(SpreadsheetEditor, 'none', pageCommands)
registerCommands(SpreadsheetEditor, 'edit', printCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof pageCommands>, RestrictedCommandMethods<typeof printCommands> {}
}
