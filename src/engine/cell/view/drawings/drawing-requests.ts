/** Passes keys and typed text to the selected drawings. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType, type SelectionType } from '../../../common/base/constants/selection-type'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import { pressDrawingKey } from '../../../common/drawing/control/gestures/drawing-keys'
import { getHyperlinkAtCursor } from '../../../common/drawing/control/commands/hyperlink-commands'
import { getSelectedDrawings, isObjectProtected } from '../../../common/drawing/control/selection/selection'
import {
  restoreSelectionSnapshot,
  takeSelectionSnapshot,
  type SelectionEntry,
} from '../../../common/drawing/control/selection/selection-snapshot'
import { DrawingInput } from '../../../common/drawing/control/text/text-input'
import {
  getTextTargetDrawing,
  removeTextCursor,
  syncTextCursor,
  textOf,
} from '../../../common/drawing/control/text/text-target'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { leavesOf } from '../../../common/drawing/objects/shape/shape-group'
import { Composition } from '../../../common/input/text-input/composition'
import type { InputTarget, TextInputTarget } from '../../../common/input/text-input/input-target'
import { CellRectangle } from '../../model/cell-rectangle'
import { anchorOf } from '../../model/drawings/sheet-drawings'
import type { BookView } from '../book/book-view'
import type { DrawingSelection } from '../book/selection-info'
import { dispatchKeyDown } from '../book/key-chain'
import { keyIsTaken, type KeyInput, KeyFlag } from '../input/key-flags'
import { drawingObjectsOf, type SheetDrawingObjects } from './sheet-drawing-objects'

/** Passes a key to the selected drawings. Returns a sum of `KeyFlag` values, or 0 if no drawing handles the key. */
export function pressDrawingsKey(book: BookView, event: KeyInput): number {
  const objects = drawingObjectsOf(book)
  const { controller } = objects
  if (!objects.hasSelection && controller.isIdle) return 0
  const { key } = event
  const isRemoval = key === 'Delete' || key === 'Backspace'
  if (isRemoval && !getTextTargetDrawing(controller) && objects.canEdit && isObjectProtected(controller)) {
    book.editor.reportError(c_oZylError.ID.ProtectedSheetCellError)
    return keyIsTaken
  }
  if (key.toLowerCase() === 'a' && (event.ctrlKey || event.metaKey)) objects.layOutAll()
  return pressDrawingKey(controller, event) ? keyIsTaken : 0
}

/** Returns an input target that passes text to the selected drawings, or to the cells if no drawing is selected. */
export function drawingsBefore(book: BookView, cells: TextInputTarget): InputTarget {
  const inputs = new WeakMap<SheetDrawingObjects, DrawingInput>()
  const current = (): TextInputTarget => {
    const objects = drawingObjectsOf(book)
    if (!book.isDrawingSelected || book.cellEditor.isOpen) return cells
    let input = inputs.get(objects)
    if (!input) inputs.set(objects, (input = new DrawingInput(objects.controller)))
    return input
  }
  const composition = new Composition()
  return {
    textAroundCaret: max => current().textAroundCaret(max),
    replaceAroundCaret: (...replaced) => composition.replaceAroundCaret(current(), ...replaced),
    endComposition: () => composition.end(current()),
    stepCaret: (isBack, selects) => current().stepCaret?.(isBack, selects) ?? false,
    inputKind: () => (book.areKeysEnabled ? current().inputKind() : 'none'),
    keyDown(event) {
      const flags = dispatchKeyDown(book, event)
      if (flags & KeyFlag.DefaultPrevented) event.preventDefault()
      return (flags & KeyFlag.Taken) !== 0
    },
  }
}

/**
 * Returns a description of the selected drawings, which is used instead of that of the selected cells. Returns
 * undefined if no drawings are selected.
 */
export function drawingSelection(book: BookView): DrawingSelection | undefined {
  const { controller } = drawingObjectsOf(book)
  const drawings = getSelectedDrawings(controller)
  if (drawings.length === 0) return undefined
  return {
    type: selectionTypeOf(controller, drawings),
    isLocked: isObjectProtected(controller),
    findLink: () => getHyperlinkAtCursor(controller)?.address,
  }
}

function selectionTypeOf(controller: GraphicObjectsController, drawings: readonly GraphicObjectBase[]): SelectionType {
  const { RangeImage, RangeShape, RangeShapeText, RangeChart, RangeChartText } = c_oZylSelectionType
  const target = getTextTargetDrawing(controller)
  if (target) return target.kind === 'chart' ? RangeChartText : RangeShapeText
  const areAll = (...kinds: readonly string[]): boolean => drawings.every(({ kind }) => kinds.includes(kind))
  if (areAll('chart')) return RangeChart
  // Only drawings of the type `RangeShape` can have text.
  return areAll('picture', 'embeddedObject', 'connector', 'slicer') ? RangeImage : RangeShape
}

/** Returns the name of the selected drawing for the name box. Undefined unless exactly one is selected. */
export function selectedDrawingName(book: BookView): string | undefined {
  const [drawing, ...others] = getSelectedDrawings(drawingObjectsOf(book).controller)
  return others.length === 0 ? drawing?.props.nonVisual.cNvPr.name : undefined
}

/** Returns the cells under each selected drawing. */
export function selectedDrawingCells(book: BookView): readonly CellRectangle[] {
  return drawingObjectsOf(book).controller.selectedDrawings.map(drawing => {
    const { coords, lastCell } = anchorOf(drawing)
    const { fromCol = lastCell.column, fromRow = lastCell.row } = coords
    return new CellRectangle(fromCol, fromRow, lastCell.column, lastCell.row)
  })
}

/** Called when fonts were loaded, which changes the widths of texts in drawings. */
export function drawingFontsCame(book: BookView): void {
  for (const { drawings } of book.workbook.sheets) {
    for (const drawing of drawings.list) {
      for (const text of leavesOf(drawing).flatMap(leaf => textOf(leaf) ?? [])) {
        for (const element of text.content) text.onElementChanged(element)
      }
    }
  }
  book.requestDraw()
}

// Undo

export function saveDrawingSelection(book: BookView): readonly SelectionEntry[] {
  return takeSelectionSnapshot(drawingObjectsOf(book).controller)
}

export function restoreDrawingSelection(book: BookView, entries: readonly SelectionEntry[]): void {
  const { controller } = drawingObjectsOf(book)
  restoreSelectionSnapshot(controller, entries)
  if (!getTextTargetDrawing(controller)) removeTextCursor(controller)
}

/**
 * Called after an action or an undo. Deselects all drawings if one of them was removed or added to a group. Otherwise
 * moves the text cursor to the new position of its text, and updates the text that the keyboard sees.
 */
export function drawingsChanged(book: BookView): void {
  const objects = drawingObjectsOf(book)
  const { controller } = objects
  if (!objects.hasSelection) return
  if (controller.selectedDrawings.some(({ deleted, group }) => deleted || group)) objects.deselect()
  else if (controller.isIdle) {
    objects.recalculate()
    syncTextCursor(controller, { keepsHidden: true })
    book.textInput?.refresh()
  }
}
