import { getCurrentContainer } from '../../../../word/blocks/container-cursor'
import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { removeLeftItem } from '../../../../word/blocks/left-items'
import { Matrix2D } from '../../../graphics/matrix-2d'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { Shape } from '../../objects/shape/shape'
import { CTableFrame } from '../../objects/table-frame'
import { updateCaretDisplay, updateTextRulers } from '../../shape-text/text-cursor-display'
import type { GraphicObjectsController } from '../controller'

/** Returns the drawing whose text is edited, or undefined. */
export function getTextTargetDrawing({
  activeText,
  activeGroup,
  activeChart,
}: GraphicObjectsController): GraphicObjectBase | undefined {
  if (activeText) return activeText
  if (activeGroup?.selection.activeText) return activeGroup.selection.activeText
  const chart = activeGroup ? activeGroup.selection.activeChart : activeChart
  return chart?.innerSelection?.getText() ? chart : undefined
}

/**
 * Returns the whole text of a drawing, or undefined if it has none. For a table, it is a text that contains the table.
 */
export function textOf(drawing: GraphicObjectBase): CBlockContainer | undefined {
  if (drawing instanceof Shape) return drawing.textContent
  if (drawing instanceof CTableFrame) return drawing.table && drawing.content
  return drawing.innerSelection?.getText()
}

/** Returns the whole text that is edited, or undefined. */
export function getEditedText(controller: GraphicObjectsController): CBlockContainer | undefined {
  const target = getTextTargetDrawing(controller)
  return target && textOf(target)
}

/** Returns the text with the cursor, or undefined if no text is edited. In a table, this is the text of the cell. */
export function getTextTargetContent(controller: GraphicObjectsController): CBlockContainer | undefined {
  const text = getEditedText(controller)
  return text && getTextTargetDrawing(controller) instanceof CTableFrame ? getCurrentContainer(text) : text
}

/** Returns the transform from the edited text to the page. */
export function getTextTargetTransform(controller: GraphicObjectsController): Matrix2D {
  return getEditedText(controller)?.transform?.copy() ?? new Matrix2D()
}

/**
 * Displays the caret or selection of the edited text. If no text is edited, the displayed caret is removed, unless
 * `keepsHidden` is set. Outside of text documents, an empty equation that the cursor has left is removed too.
 */
export function syncTextCursor(controller: GraphicObjectsController, { keepsHidden = false } = {}): void {
  const { owner } = controller
  if (!owner.isWordDocument && removeLeftItem(owner, getEditedText(controller), owner)) owner.recalculate()
  const target = getTextTargetDrawing(controller)
  if (target instanceof Shape) {
    updateCaretDisplay(target)
    updateTextRulers(target)
  } else if (target instanceof CTableFrame) target.updateCaretDisplay()
  else if (target) updateCaretDisplay({ viewPort: target.parent?.viewPort, textContent: textOf(target) })
  else if (!keepsHidden) removeTextCursor(controller)
}

/** Removes the displayed caret and text selection. */
export function removeTextCursor({ owner }: GraphicObjectsController): void {
  const { viewPort } = owner.view ?? {}
  viewPort?.clearSelection()
  viewPort?.setCaret(undefined)
}

/** Returns the object that contains the current selection: that of the entered group, or the controller. */
export function selectionLevel(controller: GraphicObjectsController): {
  readonly selectedDrawings: readonly GraphicObjectBase[]
  activeText: GraphicObjectBase | undefined
  readonly activeChart: GraphicObjectBase | undefined
} {
  return controller.activeGroup?.selection ?? controller
}
