import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { ScriptHost } from '../../common/scripting/script-hosts'
import { drawingAround } from '../../word/api/drawing-around'
import '../../word/api/hyperlink'
import '../../word/api/paragraph'
import '../../word/api/run'
import { type ChangedObject, type ScriptEditing, withScriptEditing } from '../../word/api/script-change'
import type { CParagraphNearPos } from '../../word/text/cursor/content-pos'
import type { SpreadsheetEditor } from '../editor/spreadsheet-editor'
import { SheetDrawings } from '../model/drawings/sheet-drawings'
import { withDataWorkbook } from '../model/external/current-data-workbook'
import type { Workbook } from '../model/workbook'
import { currentSheetScript, reportModelError, type SheetScript, withSheetScript } from './script-change'
import { SheetApi } from './sheet-api'
import { placesOnSheet } from './sheet-drawing'

/** Rules for changes that scripts make to drawings on sheets and to the text in them. */
class SheetDrawingEditing implements ScriptEditing {
  readonly kind = 'cell'
  readonly drawings = placesOnSheet
  private readonly workbook: Workbook
  private readonly heldPositions: CParagraphNearPos[] = []

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  mayChange(objects: readonly ChangedObject[]): boolean {
    if (!currentSheetScript()) return false
    return !coEditing.isLocked(check => {
      for (const object of objects) if (this.isLocked(object)) check.refuse()
    })
  }

  /** Whether another user or the protection of the sheet keeps the object from being changed. */
  private isLocked(object: ChangedObject): boolean {
    const drawing = drawingAround(object)
    if (!drawing) return false
    const { parent, lock, props } = outermostOf(drawing)
    if (lock === 'other') return true
    const isProtected =
      parent instanceof SheetDrawings && this.workbook.sheetsById.get(parent.sheetId)?.isForbidden('objects') === true
    const isOpen =
      object instanceof GraphicObjectBase
        ? props.clientData.fLocksWithSheet === false
        : drawing.props.fLocksText === false
    return isProtected && !isOpen
  }

  run<Result>(_objects: readonly ChangedObject[], step: () => Result): Result {
    return withDataWorkbook(this.workbook, step)
  }

  keepSelection<Result>(step: () => Result): Result {
    return step()
  }

  hold(position: CParagraphNearPos): CParagraphNearPos {
    this.heldPositions.push(position)
    return position
  }

  release(): void {
    for (const position of this.heldPositions) position.release()
  }
}

export const sheetScriptHost: ScriptHost<SpreadsheetEditor> = {
  root: ({ workbook }, code) => new SheetApi(workbook, code),
  mayEdit: editor => editor.permits('edit'),
  onError: reportModelError,
  update: ({ workbook }) => workbook.dependencyGraph.calculateNow(),

  runStep(editor, step) {
    // Input is committed without closing the cell editor. Otherwise the next letter would replace everything that was
    // typed before it.
    editor.commitPendingInput()
    const { workbook, user, view } = editor
    // The editor reports errors of the model, so that the script gets them as well.
    workbook.eventBus.handle('zyl_onError', (id, level) => editor.reportError(id, level))
    const typedCell = view?.cellEditor.options?.cell
    const typedText = (): string | undefined =>
      typedCell?.sheet.getRangeByIndexes(typedCell.row, typedCell.column).getValueText()
    const textBefore = typedText()
    const script: SheetScript = { user: user.id ? user : undefined, typedCell, onEnd: [] }
    const editing = new SheetDrawingEditing(workbook)
    const { history } = workbook
    history.runAction(ActionDescription.Script, () => {
      let isKept = false
      try {
        isKept = withSheetScript(script, () => withScriptEditing(editing, step))
      } finally {
        for (const end of script.onEnd.toReversed()) end(isKept)
        editing.release()
      }
      if (!isKept) history.refuseAction()
    })
    // If the script has changed the cell that is being edited, the new content replaces what was typed.
    if (typedText() !== textBefore && !editor.hasUnwrittenInput) editor.finishInput()
  },
}
