/*
 * Grows or shrinks shapes to fit text that has changed, then puts the outermost drawing back where
 * the user saw it. Two entry points collect shapes into a set, one from the selection and one from
 * changed paragraphs, and both follow the chain of enclosing shapes outwards. A shared loop refits
 * the shapes marked as stale, and a size that really changed is passed on to the group and to the
 * placement on the page.
 */
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { withConnectors } from '../../common/drawing/control/tracks/connector'
import { refitGroup } from '../../common/drawing/control/commands/grouping'
import { getTargetTexts } from '../../common/drawing/control/text/text-commands'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { Stale } from '../../common/drawing/objects/drawing-staleness'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { fitToText } from '../../common/drawing/shape-text/text-autofit'
import { textsAround } from '../blocks/text-entry'
import type { CParagraph } from '../text/paragraph/paragraph'
import { holderOf, shapeAround } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'

/**
 * Resizes the selected shapes, and the shapes around them, if their text has changed and their settings say so. Part of
 * the caller's undo step.
 */
export function fitDrawingsToText(manager: WordDrawingsManager): void {
  const shapes = new Set(getTargetTexts(manager).map(({ drawing }) => drawing))
  for (const drawing of manager.selectedDrawings) {
    for (let shape = shapeAround(drawing); shape; shape = shapeAround(shape)) shapes.add(shape)
  }
  fitShapes(manager, shapes)
}

/** Resizes the shapes around changed paragraphs, whether they are selected or not. Part of the caller's undo step. */
export function fitShapesAround(manager: WordDrawingsManager, paragraphs: readonly CParagraph[]): void {
  const shapes = new Set<GraphicObjectBase>()
  for (const paragraph of paragraphs) {
    for (const [{ owner }] of textsAround(paragraph)) {
      // An owner that isn't a shape ends the chain at once. The set keeps a shape with several
      // changed paragraphs from being fitted once per paragraph.
      for (let shape = owner instanceof Shape ? owner : undefined; shape; shape = shapeAround(shape)) shapes.add(shape)
    }
  }
  fitShapes(manager, shapes)
}

function fitShapes(manager: WordDrawingsManager, shapes: ReadonlySet<GraphicObjectBase>): void {
  for (const shape of shapes) {
    // The flag is read when the loop reaches the shape, not when shapes are collected, so
    // staleness caused by fitting an earlier shape still counts.
    if (!(shape instanceof Shape) || (shape.staleParts & Stale.Content) === 0) continue
    const { width, height } = sizeOf(shape)
    withConnectors(manager.owner.getDrawings(outermostOf(shape).page), [shape], () => fitToText(shape))
    const after = sizeOf(shape)
    // Without a change in size, the group and the drawing's offsets stay untouched.
    if (after.width === width && after.height === height) continue
    if (shape.group) refitGroup(shape.group)
    keepOnPage(manager, outermostOf(shape))
  }
}

const sizeOf = ({ extX: width, extY: height }: GraphicObjectBase) => ({ width, height })

/** Keeps a drawing at its paragraph, with its alignment, after its size was changed automatically. */
function keepOnPage({ layout }: WordDrawingsManager, drawing: GraphicObjectBase): void {
  const holder = holderOf(drawing)
  if (!holder) return
  const { offX = 0, offY = 0 } = drawing.props.spPr.xfrm
  // Must be read before the offsets are cleared. With the holder at x = 50 and offX = -5, the
  // drawing is seen at 45, so offX becomes 0 and the holder moves to 45.
  const [x, y] = [holder.x + offX, holder.y + offY]
  if (offX !== 0) transformFields.offX.set(drawing, 0)
  if (offY !== 0) transformFields.offY.set(drawing, 0)
  holder.onDrawingResized()
  const { PositionH, PositionV } = holder.placement
  // An aligned or percentage position is left to the layout, because storing a fixed place would
  // replace that setting.
  const horizontally = offX !== 0 && !PositionH?.Align && !PositionH?.Percent
  const vertically = offY !== 0 && !PositionV?.Align && !PositionV?.Percent
  if (!holder.isInline && (horizontally || vertically)) layout.moveTo(holder, { x, y }, { horizontally, vertically })
}
