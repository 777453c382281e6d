import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { registerDrawingRules } from '../../common/drawing/objects/drawing-rules'
import { StaleAfter } from '../../common/drawing/objects/drawing-staleness'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { notesColumnOf, recalculateNotesBody } from './notes-body'
import { SlidePage } from './slide-page'

/**
 * Returns the bounds of a drawing. On slides, a group inside another group has the bounds of its members, whatever its
 * own frame says.
 */
function getBounds(drawing: GraphicObjectBase, common: DrawingBounds): DrawingBounds {
  if (!(drawing instanceof CShapeGroup) || !drawing.group || !(drawing.parent instanceof SlidePage)) return common
  const [first, ...others] = drawing.spTree.filter(({ deleted }) => !deleted)
  return first ? others.reduce((bounds, member) => bounds.add(member.bounds), first.bounds.copy()) : common
}

/**
 * Recalculates a shape and reports to its page what looks different, which is only some lines while text is typed.
 * Notes text is laid out for its own view.
 */
function recalculateShape(shape: Shape, common: () => void): void {
  const { parent, staleParts } = shape
  const width = notesColumnOf(shape)
  if (width === undefined) common()
  else recalculateNotesBody(shape, width, common)
  if (!(parent instanceof SlidePage)) return
  const part = shape.shownText?.takeChangedPart()
  parent.onShapeRecalculated(staleParts & ~StaleAfter.Text ? 'all' : part)
}

registerDrawingRules({ getBounds, recalculateShape })
