/** Finding and replacing in the workbook. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { searchOf } from '../view/search/book-search'
import { startReplace } from '../view/search/replace-pass'
import '../view/search/result-marks'
import type { SearchOptions } from '../model/search/search-options'
import { readySheetView } from './sheet-changes'
import { SpreadsheetEditor } from './spreadsheet-editor'

const searchQueries = {
  /** Selects the first place from the active cell on; "zyl_onSearchCount" tells how many there are. */
  zyl_findText(editor: SpreadsheetEditor, options: SearchOptions): void {
    if (readySheetView(editor)) searchOf(editor.view!).start(options, { select: 'first' })
  },

  /** The next place, or the one before. */
  zyl_findNext(editor: SpreadsheetEditor, isForward: boolean): void {
    if (readySheetView(editor)) searchOf(editor.view!).step(isForward)
  },

  zyl_endFindText(editor: SpreadsheetEditor): void {
    if (editor.view) searchOf(editor.view).stop()
  },

  /** Sends all results, row by row, as "zyl_onSearchResults". */
  zyl_listSearchResults(editor: SpreadsheetEditor): void {
    if (editor.view) searchOf(editor.view).streamResults()
  },
}

const replaceCommands = {
  /** In the selected place alone, or everywhere. `done` is called when it is over. */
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

registerCommands(SpreadsheetEditor, 'none', searchQueries)
registerCommands(SpreadsheetEditor, 'edit', replaceCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof searchQueries>, RestrictedCommandMethods<typeof replaceCommands> {}
}
