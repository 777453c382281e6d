import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { clearSelection, selectDrawing, selectMember } from '../../common/drawing/control/selection/selection'
import { getTextTargetDrawing, selectionLevel } from '../../common/drawing/control/text/text-target'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import type { CBlockContainer } from '../blocks/block-container'
import { isTypedInto } from '../controls/control-locks'
import { controlsAround } from '../controls/form-list'
import { outermostText } from '../document/document-texts'
import { moveCursorToPlace } from '../document/field-edits'
import { currentText, makeTextCurrent } from '../document/position-types'
import { DocPosType } from '../text/block-element'
import { neighbourRun, type TextPlace } from '../text/cursor/text-walk'
import { holderOf, shapeAround } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'

/** Returns the outermost text that contains the selected drawings. */
function textAround(manager: WordDrawingsManager): CBlockContainer {
  const holder = holderOf(manager.selectedDrawings[0])
  return outermostText(holder?.outerContainer) ?? manager.document
}

/** Makes the selected drawings the target of commands. */
export function enterDrawings(manager: WordDrawingsManager): void {
  const { document } = manager
  const text = textAround(manager)
  const before = currentText(document)
  if (before !== text) {
    // Drawings in the previous text are no longer selected.
    if (before.cursor.type === DocPosType.DrawingObjects) before.cursor.type = DocPosType.Content
    makeTextCurrent(document, text)
  }
  text.cursor.type = DocPosType.DrawingObjects
}

/**
 * Returns the text position directly before or after a drawing. The position after a picture in a content control is
 * outside that control, because nothing can be typed in it.
 */
function placeBeside(graphic: GraphicObjectBase | undefined, isBehind: boolean): TextPlace | undefined {
  const holder = holderOf(graphic)
  const { run } = holder ?? {}
  if (!holder || !run?.paragraph) return undefined
  const control = isBehind && controlsAround(run).findLast(({ settings }) => !isTypedInto(settings))
  const next = control && neighbourRun(control, 1)
  if (next) return { run: next, position: 0 }
  return { run, position: Math.max(run.elements.indexOf(holder), 0) + (isBehind ? 1 : 0) }
}

/**
 * Deselects all drawings and puts the cursor into the document text, beside the drawing or the outermost shape around
 * it.
 */
export function leaveDrawings(manager: WordDrawingsManager): void {
  let [drawing] = manager.selectedDrawings
  for (let around = shapeAround(drawing); around; around = shapeAround(around)) drawing = around
  goBeside(manager, drawing)
}

/**
 * Deselects all drawings and puts the cursor beside the given one, which can be in the text of a shape. By default, the
 * cursor is put after an inline drawing and before a floating one.
 */
export function goBeside(
  manager: WordDrawingsManager,
  drawing = manager.selectedDrawings[0],
  isBehind = holderOf(drawing)?.isInline === true,
): void {
  const { document } = manager
  const text = currentText(document)
  const place = placeBeside(drawing, isBehind)
  clearSelection(manager)
  if (text.cursor.type !== DocPosType.DrawingObjects) return
  text.cursor.type = DocPosType.Content
  if (place) moveCursorToPlace(document, place)
}

/** Puts the cursor into the text of a shape. */
export function enterShape(manager: WordDrawingsManager, shape: Shape): void {
  if (getTextTargetDrawing(manager) === shape) return
  const outermost = outermostOf(shape)
  clearSelection(manager)
  if (outermost instanceof CShapeGroup) selectMember(manager, outermost, shape, outermost.page)
  else selectDrawing(manager, shape, shape.page)
  selectionLevel(manager).activeText = shape
  enterDrawings(manager)
}

/** Selects a drawing and deselects all others. */
export function selectOnly(manager: WordDrawingsManager, graphic: GraphicObjectBase, page = graphic.page): void {
  clearSelection(manager)
  selectDrawing(manager, graphic, page)
  enterDrawings(manager)
}
