import type { Point } from '../../graphics/matrix-2d'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { DrawingBounds } from './drawing-bounds'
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
 * nothing, the common form holds, which each member tells.
 */
export interface DrawingRules {
  /** Brings up to date what changes have marked. Common: `recalculateShape`. */
  recalculateShape(shape: Shape): void
  /** The same for a group and its members. Common: `recalculate` of both. */
  recalculateGroup(group: CShapeGroup): void
  /** On the page. Common: around the outline as the transform places it. */
  getBounds(drawing: GraphicObjectBase): DrawingBounds
  /** Common: none beside those of the document's styles. */
  getDefaultTextProps(shape: Shape): DefaultTextProps | undefined
  /** Around what text does not flow over, on the page. Common: the polygons of the outline. */
  getWrapContour(drawing: GraphicObjectBase): readonly (readonly Point[])[]
  /** Common: the shape is marked, and its parent told. */
  onTextChanged(shape: Shape): void
  /** Common: the drawing is marked as selected. */
  select(drawing: GraphicObjectBase, page: number): void
  /** Common: the page is noted. */
  setPage(drawing: GraphicObjectBase, page: number): void
}

export let drawingRules: Partial<DrawingRules> = {}

export function registerDrawingRules(rules: Partial<DrawingRules>): void {
  drawingRules = rules
}
