import { outermostOf } from '../../common/drawing/control/command-protocol'
import { clearSelection, selectDrawing, selectMember } from '../../common/drawing/control/selection'
import { getTextTargetDrawing, selectionLevel } from '../../common/drawing/control/text-target'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape-group'
import type { CBlockContainer } from '../blocks/block-container'
import { outermostText } from '../document/document-texts'
import { moveCursorToPlace } from '../document/field-edits'
import { currentText, makeTextCurrent } from '../document/position-types'
import { DocPosType } from '../text/block-element'
import type { TextPlace } from '../text/cursor/text-walk'
import { holderOf, shapeAround } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'

/** The text that stands in the place of its current element while drawings are selected. */
function textAround(manager: WordDrawingsManager): CBlockContainer {
  const holder = holderOf(manager.selectedDrawings[0])
  return outermostText(holder?.outerContainer) ?? manager.document
}

/** Drawings are selected: commands are about them now. */
export function enterDrawings(manager: WordDrawingsManager): void {
  const { document } = manager
  const text = textAround(manager)
  const before = currentText(document)
  if (before !== text) {
    // What was selected there is not any more.
    if (before.cursor.type === DocPosType.DrawingObjects) before.cursor.type = DocPosType.Content
    makeTextCurrent(document, text)
  }
  text.cursor.type = DocPosType.DrawingObjects
}

/** Where a drawing stands in its text, in front of it. */
function placeInText(graphic: GraphicObjectBase | undefined): TextPlace | undefined {
  const holder = holderOf(graphic)
  const { run } = holder ?? {}
  return holder && run?.paragraph ? { run, position: Math.max(run.elements.indexOf(holder), 0) } : undefined
}

/** Nothing is selected any more; the cursor stands in the text of the document, where the drawing does. */
export function leaveDrawings(manager: WordDrawingsManager): void {
  let [drawing] = manager.selectedDrawings
  for (let around = shapeAround(drawing); around; around = shapeAround(around)) drawing = around
  goBeside(manager, drawing)
}

/**
 * The drawing is not selected any more. The cursor stands in its text, which can be that of a shape: behind it if it stands in the
 * line, else in front.
 */
export function goBeside(
  manager: WordDrawingsManager,
  drawing = manager.selectedDrawings[0],
  isBehind = holderOf(drawing)?.isInline === true,
): void {
  const { document } = manager
  const text = currentText(document)
  const place = placeInText(drawing)
  clearSelection(manager)
  if (text.cursor.type !== DocPosType.DrawingObjects) return
  text.cursor.type = DocPosType.Content
  if (place) moveCursorToPlace(document, { run: place.run, position: place.position + (isBehind ? 1 : 0) })
}

/** The cursor comes into the text of a shape. */
export function enterShape(manager: WordDrawingsManager, shape: Shape): void {
  if (getTextTargetDrawing(manager) === shape) return
  const outermost = outermostOf(shape)
  clearSelection(manager)
  if (outermost instanceof CShapeGroup) selectMember(manager, outermost, shape, outermost.page)
  else selectDrawing(manager, shape, shape.page)
  selectionLevel(manager).activeText = shape
  enterDrawings(manager)
}

/** Only this one is selected. */
export function selectOnly(manager: WordDrawingsManager, graphic: GraphicObjectBase, page = graphic.page): void {
  clearSelection(manager)
  selectDrawing(manager, graphic, page)
  enterDrawings(manager)
}
