import type { DrawingBounds } from '../geometry/drawing-bounds'
import type { GraphicObjectBase } from './graphic-object-base'
import type { Shape } from './shape/shape'
import type { CShapeGroup } from './shape/shape-group'

/**
 * Behaviour of drawings that differs in slides and text documents. The editors register only the rules they need. The
 * parameter `common` is the default behaviour or its result.
 */
export interface DrawingRules {
  /** Recalculates the stale parts of a shape. */
  recalculateShape(shape: Shape, common: () => void): void
  /** Recalculates the stale parts of a group and its members. */
  recalculateGroup(group: CShapeGroup, common: () => void): void
  /** Returns the bounding box on the page. By default it surrounds the transformed outline. */
  getBounds(drawing: GraphicObjectBase, common: DrawingBounds): DrawingBounds
  /** Called when a drawing has moved to another page. By default nothing happens, because its text moves along. */
  setPage(drawing: GraphicObjectBase, page: number): void
}

export let drawingRules: Partial<DrawingRules> = {}

/** Adds rules to those that are already registered. */
export function registerDrawingRules(rules: Partial<DrawingRules>): void {
  drawingRules = { ...drawingRules, ...rules }
}
