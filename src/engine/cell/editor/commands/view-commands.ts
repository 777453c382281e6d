/** Commands that change how the sheet is shown. */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import type { CoveredEdges } from '../../../common/page/covered-edges'
import { hasFrozenLines } from '../../model/sheet-settings'
import { coverView } from '../../view/book/covered-view'
import { freezePanes } from '../../view/sheet/freeze-panes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const smallestZoom = 0.1
const largestZoom = 5

const viewCommands = {
  /** Sets the zoom factor. 1 is the natural size. */
  zyl_setZoom(editor: SpreadsheetEditor, zoom: number): void {
    if (Number.isFinite(zoom)) editor.view?.setZoom(Math.max(smallestZoom, Math.min(zoom, largestZoom)))
  },
  zyl_getZoom: (editor: SpreadsheetEditor): number => editor.view?.zoom ?? 1,
  /** Whether rows or columns are frozen, which means that they stay in place while the rest scrolls. */
  zyl_isPaneFrozen: (editor: SpreadsheetEditor): boolean =>
    editor.view !== undefined && hasFrozenLines(editor.view.activeSheetView.model),
  /**
   * Sets which parts of the view a panel covers. The selected cells are scrolled into the rest. A panel at the left is
   * ignored, because nothing can be scrolled out from under it.
   */
  zyl_setCoveredEdges(editor: SpreadsheetEditor, { right, bottom }: CoveredEdges): void {
    if (editor.view) coverView(editor.view, bottom, right)
  },
  /** Adapts the view after the page has resized the editor without notifying it. */
  zyl_Resize: (editor: SpreadsheetEditor): void => editor.areaResized(),
}

const paneCommands = {
  /** Freezes the rows and columns in front of the active cell. If the sheet is frozen already, unfreezes it. */
  zyl_freezePane(editor: SpreadsheetEditor): void {
    if (editor.view) freezePanes(editor.view.activeSheetView)
  },
}

registerCommands(SpreadsheetEditor, 'none', viewCommands)
registerCommands(SpreadsheetEditor, 'edit', paneCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof viewCommands>, RestrictedCommandMethods<typeof paneCommands> {}
}
