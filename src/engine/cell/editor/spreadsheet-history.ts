import type { EditorHistory } from '../../common/editor/editor-base'
import type { SpreadsheetEditor } from './spreadsheet-editor'

/**
 * Undo and redo for the cell editor while it is open, and otherwise for the workbook. `currentState` and `sentState`
 * always belong to the workbook.
 */
export class SpreadsheetHistory implements EditorHistory {
  private readonly editor: SpreadsheetEditor

  constructor(editor: SpreadsheetEditor) {
    this.editor = editor
  }

  private get typing() {
    const cellEditor = this.editor.view?.cellEditor
    return cellEditor?.isOpen ? cellEditor : undefined
  }

  private get workbookHistory() {
    return this.editor.workbook.history
  }

  canUndo(): boolean {
    const { typing } = this
    return typing ? typing.history.undoList.length > 0 : this.workbookHistory.canUndo()
  }

  canRedo(): boolean {
    const { typing } = this
    return typing ? typing.history.redoList.length > 0 : this.workbookHistory.canRedo()
  }

  undo(): boolean {
    return this.typing?.undo() ?? this.workbookHistory.undo()
  }

  redo(): boolean {
    return this.typing?.redo() ?? this.workbookHistory.redo()
  }

  /** Description of the workbook's step that was undone or redone last. Undefined while a cell is edited. */
  get replayedAction(): number | undefined {
    return this.typing ? undefined : this.workbookHistory.replayedAction
  }

  get heldStep(): object | undefined {
    return this.workbookHistory.heldStep
  }

  set heldStep(step: object | undefined) {
    this.workbookHistory.heldStep = step
    const { cellEditor } = this.editor.view ?? {}
    if (cellEditor) cellEditor.history.heldStep = step
  }

  get isInHeldStep(): boolean {
    return !this.typing && this.workbookHistory.isInHeldStep
  }

  get currentState(): object | undefined {
    return this.workbookHistory.currentState
  }

  get sentState(): object | undefined {
    return this.workbookHistory.sentState
  }

  set sentState(state: object | undefined) {
    this.workbookHistory.sentState = state
  }
}
