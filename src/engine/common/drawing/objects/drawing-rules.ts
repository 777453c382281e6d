import type { DrawingBounds } from '../geometry/drawing-bounds'
import type { GraphicObjectBase } from './graphic-object-base'
import type { Shape } from './shape'
import type { CShapeGroup } from './shape-group'

/**
 * What slides do with drawings in their own way, and texts when a drawing comes to another page. The editor of the page registers
 * what it needs; where it gives nothing, the common form holds, which each rule gets as `common`.
 */
export interface DrawingRules {
  /** Brings up to date what changes have marked. */
  recalculateShape(shape: Shape, common: () => void): void
  /** The same for a group and its members. */
  recalculateGroup(group: CShapeGroup, common: () => void): void
  /** On the page. Common: around the outline as the transform places it. */
  getBounds(drawing: GraphicObjectBase, common: DrawingBounds): DrawingBounds
  /** The drawing has come to another page. Common: nothing, its text moves along. */
  setPage(drawing: GraphicObjectBase, page: number): void
}

export let drawingRules: Partial<DrawingRules> = {}

/** Adds to what others have registered. */
export function registerDrawingRules(rules: Partial<DrawingRules>): void {
  drawingRules = { ...drawingRules, ...rules }
}
