import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { Point } from '../../graphics/matrix-2d'
import type { DrawingBounds } from '../geometry/drawing-bounds'
import type { GraphicObjectBase } from './graphic-object-base'
import type { Shape } from './shape'
import type { CShapeGroup } from './shape-group'

/** What text in a shape has where neither the text nor its list styles say anything. */
export interface DefaultTextProps {
  readonly ParaPr?: Readonly<CParagraphProps>
  readonly TextPr?: Readonly<CRunProps>
}

/**
 * What the editors do with drawings in their own way. The editor of the page registers what it needs; where it gives
 * nothing, the common form holds, which each rule gets as `common` or tells here.
 */
export interface DrawingRules {
  /** Brings up to date what changes have marked. */
  recalculateShape(shape: Shape, common: () => void): void
  /** The same for a group and its members. */
  recalculateGroup(group: CShapeGroup, common: () => void): void
  /** On the page. Common: around the outline as the transform places it. */
  getBounds(drawing: GraphicObjectBase, common: DrawingBounds): DrawingBounds
  /** Common: none but the size that files mean when they say nothing, and the fonts of the theme. */
  getDefaultTextProps(drawing: GraphicObjectBase): DefaultTextProps | undefined
  /** What text flows around, on the page. Common: the outline. */
  getWrapContour(drawing: GraphicObjectBase): readonly Point[] | undefined
  /** Common: the shape is marked, and its parent told. */
  onTextChanged(shape: Shape): void
  /** Common: the drawing is noted as selected on that page. */
  select(drawing: GraphicObjectBase, page: number): void
  /** The drawing has come to another page. Common: nothing, its text moves along. */
  setPage(drawing: GraphicObjectBase, page: number): void
}

export let drawingRules: Partial<DrawingRules> = {}

export function registerDrawingRules(rules: Partial<DrawingRules>): void {
  drawingRules = rules
}

export function selectDrawing(drawing: GraphicObjectBase, page: number): void {
  if (drawingRules.select) return drawingRules.select(drawing, page)
  drawing.selected = true
  drawing.selectionPage = page
}
