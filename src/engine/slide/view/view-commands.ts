import { getTouchAnswers } from '../../common/drawing/control/gestures/touch-answers'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { CoveredEdges } from '../../common/page/covered-edges'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import type { RulerUnit } from '../../common/rulers/ruler-marks'
import { PresentationEditor } from '../editor/presentation-editor'
import { getContextMenuKind } from './context-menu-kind'
import { setZoom, zoomToFit } from './slide-zoom'

type MenuKind = ReturnType<typeof getContextMenuKind> | 'Thumbnail' | 'Layout' | 'Master'

const viewCommands = {
  /** Sets the zoom. A `factor` of 1 is 100 %. */
  zyl_setZoom(editor: PresentationEditor, factor: number): void {
    if (editor.page) setZoom(editor.page.slide, factor * 100)
  },

  zyl_zoomToFitWidth(editor: PresentationEditor): void {
    if (editor.page) zoomToFit(editor.page.slide, ZoomFitMode.Width)
  },

  /** Shows the whole slide. */
  zyl_zoomToFitPage(editor: PresentationEditor): void {
    if (editor.page) zoomToFit(editor.page.slide, ZoomFitMode.Page)
  },

  /** Sets which parts of the page a panel covers. The slide is fitted into the rest, or the selection scrolled into it. */
  zyl_setCoveredEdges(editor: PresentationEditor, edges: CoveredEdges): void {
    editor.page?.coverEdges(edges)
  },

  /** Sets the unit of the rulers. */
  zyl_setDocumentUnits(editor: PresentationEditor, unit: RulerUnit): void {
    if (!editor.page) return
    editor.page.rulers.unit = unit
    editor.page.rulersChanged()
  },

  /**
   * Returns the kind of context menu that fits the selection, for hosts that show one when `zyl_onShowPopMenu` is
   * raised.
   */
  zyl_getContextMenuKind(editor: PresentationEditor): MenuKind {
    const { currentPage, currentDrawings, focus, selectedPages } = editor.presentation
    if (focus === 'thumbnails') {
      const { drawingParentKind: kind } = selectedPages[0] ?? {}
      return kind === 'layout' ? 'Layout' : kind === 'master' ? 'Master' : 'Thumbnail'
    }
    const controller = currentDrawings?.controller
    const { selection } = controller ? getTouchAnswers(controller) : {}
    const { selectedDrawings = [] } = controller ?? {}
    return getContextMenuKind({
      hasSlide: currentPage !== undefined,
      isEditingText: controller !== undefined && getEditedText(controller) !== undefined,
      selectedObjects: selectedDrawings.length,
      ...(selection && { text: selection }),
      hasTable: selectedDrawings.some(drawing => drawing instanceof CTableFrame),
    })
  },
}

registerCommands(PresentationEditor, 'none', viewCommands)
declare module '../editor/presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof viewCommands> {}
}
