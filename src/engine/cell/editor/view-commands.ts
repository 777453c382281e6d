/** How the sheet is shown. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { hasFrozenLines } from '../model/sheet-settings'
import { coverView } from '../view/book/covered-view'
import { freezePanes } from '../view/sheet/freeze-panes'
import { SpreadsheetEditor } from './spreadsheet-editor'

const smallestZoom = 0.1
const largestZoom = 5

const viewCommands = {
  /** A factor: 1 is the natural size. */
  zyl_setZoom(editor: SpreadsheetEditor, zoom: number): void {
    if (Number.isFinite(zoom)) editor.view?.setZoom(Math.max(smallestZoom, Math.min(zoom, largestZoom)))
  },
  zyl_getZoom: (editor: SpreadsheetEditor): number => editor.view?.zoom ?? 1,
  /** Whether rows or columns stay while the rest scrolls. */
  zyl_isPaneFrozen: (editor: SpreadsheetEditor): boolean =>
    editor.view !== undefined && hasFrozenLines(editor.view.activeSheetView.model),
  /**
   * So much of the lower part lies under a panel, or of the right one on a turned phone, in layout pixels. What is
   * selected moves into the rest.
   */
  zyl_setCoveredHeight(editor: SpreadsheetEditor, height: number, width?: number): void {
    if (editor.view) coverView(editor.view, height, width)
  },
  /** The page has given the editor another size without a notice. */
  zyl_Resize: (editor: SpreadsheetEditor): void => editor.areaResized(),
}

const paneCommands = {
  /** What lies in front of the active cell stays while the rest scrolls; a frozen sheet is free again. */
  zyl_freezePane(editor: SpreadsheetEditor): void {
    if (editor.view) freezePanes(editor.view.activeSheetView)
  },
}

registerCommands(SpreadsheetEditor, 'none', viewCommands)
registerCommands(SpreadsheetEditor, 'edit', paneCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof viewCommands>, RestrictedCommandMethods<typeof paneCommands> {}
}
