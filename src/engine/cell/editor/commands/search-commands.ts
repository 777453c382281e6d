/** Commands that find and replace texts in the workbook. */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { searchOf } from '../../view/search/book-search'
import { startReplace } from '../../view/search/replace-pass'
import '../../view/search/result-marks'
import type { SearchOptions } from '../../model/search/search-options'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const unrestricted = {
  /**
   * Starts a search and selects the first result from the active cell on. The event "zyl_onSearchCount" reports the
   * number of results.
   */
  zyl_findText(editor: SpreadsheetEditor, options: SearchOptions): void {
    if (readySheetView(editor)) searchOf(editor.view!).start(options, { select: 'first' })
  },

  /** Selects the next or the previous result. */
  zyl_findNext(editor: SpreadsheetEditor, isForward: boolean): void {
    if (readySheetView(editor)) searchOf(editor.view!).step(isForward)
  },

  zyl_endFindText(editor: SpreadsheetEditor): void {
    if (editor.view) searchOf(editor.view).stop()
  },

  /** Sends all results in batches with the event "zyl_onSearchResults". The event "zyl_onSearchResultsEnd" follows. */
  zyl_listSearchResults(editor: SpreadsheetEditor): void {
    if (editor.view) searchOf(editor.view).streamResults()
  },
}

const replaceCommands = {
  /** Replaces the text in the selected result or, with `replacesAll`, in all results. `done` is called at the end. */
  zyl_replaceText(
    editor: SpreadsheetEditor,
    options: SearchOptions,
    replacement: string,
    replacesAll: boolean,
    done?: () => void,
  ): void {
    const view = readySheetView(editor) && editor.view
    if (view && options.findText !== '')
      startReplace(view, options, replacement, { replacesAll, ...(done && { done }) })
    else done?.()
  },
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'edit', replaceCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof replaceCommands> {}
}
