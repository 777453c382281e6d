/** Handlers for requests between the parts of the view, and from the workbook to the view. */
import { platform } from '../../../common/base/platform'
import { needsNewCopies } from '../../model/external/link-updates'
import type { SheetSelection } from '../../model/sheet-selection'
import type { WorkbookEvents } from '../../model/book/workbook-events'
import { pickingPlace } from '../cell-editor/formula-help'
import { writePicked } from '../cell-editor/picked-references'
import {
  pressDrawingsKey,
  restoreDrawingSelection,
  selectedDrawingName,
  saveDrawingSelection,
} from '../drawings/drawing-requests'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { slicerAnswers } from '../filters/slicer-answers'
import { findSearchOf } from '../search/book-search'
import { selectionNameText } from '../selection/name-box'
import { cellsChanged, recalcPendingRanges } from '../sheet/automatic-row-heights'
import { widenForTexts } from '../sheet/fitted-width'
import { linesChanged, viewSettingChanged } from '../sheet/sheet-updates'
import type { ViewEvents } from '../view-events'
import { type AutoCorrectState, isAutoCorrectState } from './auto-correct-options'
import type { BookView } from './book-view'
import { drawTouchHandles } from './selection-rect'
import { SlicedWork } from '../../../common/base/sliced-work'

declare module '../view-events' {
  interface ViewEvents {
    /** Whether the user may change the document. */
    canEdit(): boolean
    /** Whether the workbook is only viewed, so that changes are not recorded. */
    getViewMode(): boolean
    /** Whether a dialog is open for which the user selects cells. */
    getWizard(): boolean
  }
}

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised with the names that complete the word typed in a formula. Empty if no name is being typed. */
    zyl_onFunctionCompletion: [names: readonly string[]]
    /** Raised with the function whose arguments are being typed, or undefined, and the index of the argument from 0. */
    zyl_onFunctionHint: [name: string | undefined, argument: number]
    /**
     * Raised when the name box changes. `text` is a name or an address or, while cells are being selected, the size of
     * the selection, such as "3R x 2C".
     */
    zyl_onSelectionNameChanged: [text: string]
  }
}

type Answers<Events> = { readonly [Name in keyof Events]?: Events[Name] }

/** Returns the name of the selection, or the address of the active cell. */
export function shownName(view: BookView): string {
  const { activeSheetView, cellEditor } = view
  // While cells of another sheet are picked for a formula, that sheet shows no other selection.
  const isElsewhere = cellEditor.isOpen && cellEditor.options?.cell?.sheet !== activeSheetView.model
  const selection = isElsewhere ? view.shownSelection : activeSheetView.model.selection
  return selectedDrawingName(view) ?? selectionNameText(activeSheetView, false, selection)
}

function viewAnswers(view: BookView): Answers<ViewEvents> {
  return {
    canEdit: () => view.editor.permits('edit'),
    getViewMode: () => false,
    getWizard: () => view.dialogSelection !== undefined,
    getLockDefNameManagerStatus: () => true,
    hasNamedSheetView: sheetId => view.workbook.sheetsById.get(sheetId)?.activeNamedViewId !== undefined,

    selectionMoved(hasScrolled) {
      // Selecting cells deselects the drawings.
      drawingObjectsOf(view).deselect()
      if (hasScrolled) view.sheetScrolled()
      else view.requestMarks()
    },
    selectionChanged: () => view.refreshSelectionInfo(),
    selectionNameChanged: text => view.editor.raise('zyl_onSelectionNameChanged', text),
    refreshSelectionName: () => view.editor.raise('zyl_onSelectionNameChanged', shownName(view)),
    graphicObjectWindowKeyDown: event => pressDrawingsKey(view, event),
    selectionRangeChanged(text) {
      if (view.dialogSelection) view.editor.raise('zyl_onSelectionRangeChanged', text)
      else if (view.picked) writePicked(view.cellEditor, view.picked)
    },
    onErrorEvent: (id, level) => view.editor.raise('zyl_onError', id, level),

    toggleAutoCorrectOptions: (isShown, state) => view.autoCorrectOptions.toggle(isShown, readOptions(state)),
    onSelectionEnd: () => view.selectionLink.sendEditorState(),
    drawMobileSelection(overlay, color) {
      view.markedRanges.draw(view.activeSheetView)
      // The edited cell needs no handles, but cells that are picked for its formula do.
      const isEdited = view.cellEditor.isOpen && !view.pickedSelection
      if (overlay && platform.screen.isTouch && !isEdited) drawTouchHandles(view, overlay, color)
    },
    getFormulaRangesOnSheet(sheetId) {
      const { cellEditor } = view
      if (!cellEditor.isOpen || !cellEditor.isFormula) return undefined
      const references = cellEditor.formula?.references ?? []
      return references.filter(({ sheet }) => sheet.id === sheetId)
    },
    updated(text, _caret, names) {
      view.editedTextChanged(text)
      view.editor.raise('zyl_onFunctionCompletion', names?.names ?? [])
      if (!pickingPlace(view.cellEditor)) view.picked = undefined
    },
    updatedEditableFunction: (name, argument) => view.editor.raise('zyl_onFunctionHint', name, argument),
  }
}

/** Selection on a sheet, which undo and redo restore. */
interface SelectionState {
  readonly sheetId: string
  readonly selection: SheetSelection
  readonly drawings: ReturnType<typeof saveDrawingSelection>
}

function workbookAnswers(view: BookView): Answers<WorkbookEvents> {
  const { workbook } = view
  return {
    cleanCellCache(sheetId, ranges) {
      const sheetView = view.findSheetView(sheetId)
      if (sheetView) cellsChanged(sheetView, ranges)
      findSearchOf(view)?.cellsChanged(sheetId, ranges)
      view.requestDraw()
      if (view.editor.permits('edit') && needsNewCopies(workbook, sheetId, ranges)) {
        view.editor.raise('zyl_onNeedUpdateExternalReference')
      }
    },
    linesChanged(sheetId, first) {
      const sheetView = view.findSheetView(sheetId)
      if (sheetView) linesChanged(sheetView, first)
      findSearchOf(view)?.visibilityChanged()
      view.requestDraw()
    },
    pivotTableWritten(sheetId, cells, buttons) {
      const sheetView = view.findSheetView(sheetId)
      if (sheetView) widenForTexts(sheetView, cells, buttons)
    },
    changeSheetViewSettings(sheetId, kind) {
      const sheetView = view.findSheetView(sheetId)
      if (sheetView) viewSettingChanged(sheetView, kind)
      view.requestDraw()
    },
    redrawSheet: () => view.requestDraw(),
    applySlicerValues: (slicer, values) => slicerAnswers.apply(view, slicer, values),
    workInPieces(steps) {
      new SlicedWork().start(steps, () => {})
      return true
    },
    hasView: () => true,
    undoRedoHideSheet: () => view.sheetShown(),
    getSelectionState(): SelectionState | undefined {
      const sheet = workbook.activeSheet
      return sheet && { sheetId: sheet.id, selection: sheet.selection.copy(), drawings: saveDrawingSelection(view) }
    },
    setSelectionState(state) {
      if (!isSelectionState(state)) return
      const sheet = workbook.sheetsById.get(state.sheetId)
      if (sheet) Object.assign(sheet.selection, state.selection)
      if (sheet === workbook.activeSheet) restoreDrawingSelection(view, state.drawings)
    },
    leaveDrawings(state) {
      const hadOnlyCells = isSelectionState(state) && state.drawings[0]?.drawings?.length === 0
      if (hadOnlyCells) restoreDrawingSelection(view, state.drawings)
    },
    toggleAutoCorrectOptions: (isShown, state) => view.autoCorrectOptions.toggle(isShown, readOptions(state)),
    EndTransactionCheckSize: () => view.actionEnded(),
  }
}

function readOptions(state: unknown): AutoCorrectState | boolean | undefined {
  return typeof state === 'boolean' || isAutoCorrectState(state) ? state : undefined
}

function isSelectionState(state: unknown): state is SelectionState {
  return typeof state === 'object' && state !== null && 'sheetId' in state && 'drawings' in state
}

/** Registers the view's handlers for requests from its parts and from the workbook. */
export function answerRequests(view: BookView): void {
  handleAll(view.bus, viewAnswers(view))
  handleAll(view.workbook.eventBus, workbookAnswers(view))
}

function handleAll<Names>(
  bus: { handle<Name extends keyof Names>(name: Name, handler: Names[Name]): void },
  answers: Answers<Names>,
): void {
  for (const name of Object.keys(answers) as (keyof Names)[]) {
    const answer = answers[name]
    if (answer) bus.handle(name, answer as Names[typeof name])
  }
}

/** Finishes pending updates of row heights, which is necessary before something reads the whole workbook. */
export function finishPendingHeights(view: BookView): void {
  for (const { id } of view.workbook.sheets) {
    const sheetView = view.findSheetView(id)
    if (sheetView) recalcPendingRanges(sheetView)
  }
}
