/*
 * Sets the open workbook aside and brings it back later, either for the length of one step or for
 * good. The date system and the default styles are shared by the whole program, so each switch
 * replaces them together with the workbook and its undo history. Holding records the state at that
 * moment, and later switches start from this record.
 */
import { useHistory } from '../../common/base/history/history'
import type { HeldDocument } from '../../common/editor/document-io/shown-version'
import { DateSystemSetting } from '../format/numbers/serial-date'
import { DefaultStyles } from '../format/style-cache'
import type { Workbook } from '../model/workbook'
import type { BookView } from '../view/book/book-view'
import { scrollPosition, scrollTo } from '../view/sheet/visible-range'
import { SpreadsheetEditor } from './spreadsheet-editor'

/** Makes a workbook the current one, together with the date system and default formats that it was read with. */
function put(editor: SpreadsheetEditor, workbook: Workbook, defaults: typeof DefaultStyles): void {
  editor.workbook = workbook
  DateSystemSetting.uses1904 = workbook.uses1904
  Object.assign(DefaultStyles, defaults)
  useHistory(workbook.history)
}

/** Returns a function that restores the zoom and the visible part of the active sheet in a new view. */
function holdPlace({ zoom, activeSheetView }: BookView): (view: BookView) => void {
  const { horizontal, vertical } = scrollPosition(activeSheetView)
  const { x, y } = activeSheetView.scrollBesidePanel.positionWithoutPanel({ x: horizontal, y: vertical })
  return view => {
    view.setZoom(zoom)
    scrollTo(view.activeSheetView, { horizontal: x, vertical: y })
    view.sheetScrolled()
  }
}

SpreadsheetEditor.prototype.holdDocument = function (this: SpreadsheetEditor): HeldDocument {
  return hold(this)
}

function hold(editor: SpreadsheetEditor): HeldDocument {
  const { workbook, view } = editor
  const restorePlace = view && holdPlace(view)
  // This is a copy because `put` writes into the shared object itself, which would change the held
  // defaults too.
  const defaults = { ...DefaultStyles }
  return {
    history: workbook.history,
    use(step) {
      const shown = editor.workbook
      const shownDefaults = { ...DefaultStyles }
      put(editor, workbook, defaults)
      try {
        // The step must do its work synchronously: if it returns a promise, the other workbook is
        // back before that promise settles.
        return step()
      } finally {
        put(editor, shown, shownDefaults)
      }
    },
    async restore() {
      put(editor, workbook, defaults)
      await editor.documentOpened()
      // The view is read again after the wait, as another workbook may be open by then.
      if (editor.view?.workbook === workbook) restorePlace?.(editor.view)
    },
  }
}
