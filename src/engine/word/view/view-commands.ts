import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { CoveredEdges } from '../../common/page/covered-edges'
import { HandTool } from '../../common/page/hand-tool'
import { goToPage } from '../../common/page/page-scroll'
import { setFixedZoom, zoomToFit } from '../../common/page/page-zoom'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import type { RulerUnit } from '../../common/rulers/ruler-marks'
import { moveCursorToPage } from '../document/commands/cursor-commands'
import { WordEditor } from '../editor/word-editor'
import { layOutToPage } from '../layout/layout-slices'

const viewCommands = {
  /** Sets the zoom. A `factor` of 1 is 100 %. */
  zyl_setZoom(editor: WordEditor, factor: number): void {
    if (editor.page && Number.isFinite(factor)) setFixedZoom(editor.page, factor)
  },

  zyl_zoomToFitWidth(editor: WordEditor): void {
    if (editor.page) zoomToFit(editor.page, ZoomFitMode.Width)
  },

  zyl_zoomToFitPage(editor: WordEditor): void {
    if (editor.page) zoomToFit(editor.page, ZoomFitMode.Page)
  },

  /** Scrolls to the top of a page and moves the cursor there. `index` is counted from 0. */
  zyl_goToPage(editor: WordEditor, index: number): void {
    const { page, document } = editor
    if (!page || !Number.isInteger(index) || index < 0) return
    layOutToPage(document, index)
    if (index >= page.view.places.count) return
    moveCursorToPage(document, index)
    goToPage(page, index)
  },

  /**
   * Sets which parts of the view a panel covers. The selection is scrolled into the rest, unless it is higher than that
   * and partly visible.
   */
  zyl_setCoveredEdges(editor: WordEditor, edges: CoveredEdges): void {
    editor.page?.coverEdges(edges)
  },

  /** Removes the highlight from the picture form that the user has touched. */
  zyl_UncheckContentControlButtons(editor: WordEditor): void {
    editor.page?.marks.pictureForms.press(undefined)
  },

  /** Sets the unit of the rulers. */
  zyl_setDocumentUnits(editor: WordEditor, unit: RulerUnit): void {
    if (!editor.page) return
    editor.page.rulers.unit = unit
    editor.page.rulersChanged()
  },

  /** Sets whether a mouse moves the pages instead of selecting text. */
  zyl_setHandTool(editor: WordEditor, isOn: boolean): void {
    if (editor.page) editor.page.handTool = isOn ? new HandTool(editor.page) : undefined
  },
}

registerCommands(WordEditor, 'none', viewCommands)
declare module '../editor/word-editor' {
  interface WordEditor extends CommandMethods<typeof viewCommands> {}
}
