import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { registerDrawingRules } from '../../common/drawing/objects/drawing-rules'
import { StaleAfter } from '../../common/drawing/objects/drawing-staleness'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape-group'
import { notesColumnOf, recalculateNotesBody } from './notes-body'
import { SlidePage } from './slide-page'

/** On slides, a group in another one reaches as far as its members do, whatever its own frame says. */
function getBounds(drawing: GraphicObjectBase, common: DrawingBounds): DrawingBounds {
  if (!(drawing instanceof CShapeGroup) || !drawing.group || !(drawing.parent instanceof SlidePage)) return common
  const [first, ...others] = drawing.spTree.filter(({ deleted }) => !deleted)
  return first ? others.reduce((bounds, member) => bounds.add(member.bounds), first.bounds.copy()) : common
}

/** The text of notes stands in their view, all else where it says. While somebody types, only lines look different. */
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
